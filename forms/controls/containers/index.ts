/*
 * Gathers the container controls for the rest of the program: it passes their classes on and lists
 * which element class stands behind which tag and control type.
 */
import type { ControlRegistration } from "../core/index.ts";
import { Accordion } from "./accordion.ts";
import { ComponentWithIcon } from "./component-with-icon.ts";
import { ComponentsContainer } from "./components-container.ts";
import { Container } from "./container.ts";
import { HFlex, VFlex } from "./flex-box.ts";
import { IFrameControl } from "./iframe-control.ts";
import { Repeater } from "./repeater.ts";
import { ResponsiveContainer, TestWrapper } from "./responsive-container.ts";
import { Section } from "./section.ts";
import { TabControl } from "./tab-control.ts";

export { GridColumn, GridRow } from "./components-container.ts";
export { TabScroller } from "./tab-scroller.ts";
/**
 * Exported from local imports because the list below needs the classes as well.
 * `ResponsiveContainer` and `ComponentWithIcon` leave this module only through that list.
 */
export {
  Accordion,
  ComponentsContainer,
  Container,
  HFlex,
  IFrameControl,
  Repeater,
  Section,
  TabControl,
  TestWrapper,
  VFlex,
};

/**
 * `type` is the word a control definition uses, such as "tabs" or "h-flex" in the sample form,
 * while `tag` names the custom element. `TestWrapper` has an entry of its own although it adds
 * nothing to its base class, since a custom element class can be defined under one tag only.
 */
export const containerControls: ControlRegistration[] = [
  { tag: "qz5mc-container", element: Container, type: "control-container" },
  { tag: "qz5mc-iframe-control", element: IFrameControl, type: "iframe" },
  { tag: "qz5mc-section", element: Section, type: "section" },
  { tag: "qz5mc-accordion", element: Accordion, type: "accordion" },
  { tag: "qz5mc-tab-control", element: TabControl, type: "tabs" },
  { tag: "qz5mc-h-flex", element: HFlex, type: "h-flex" },
  { tag: "qz5mc-v-flex", element: VFlex, type: "v-flex" },
  { tag: "qz5mc-components-container", element: ComponentsContainer, type: "components-container" },
  { tag: "qz5mc-responsive-container", element: ResponsiveContainer, type: "responsive-container" },
  { tag: "qz5mc-test-wrapper", element: TestWrapper, type: "test-wrapper" },
  { tag: "qz5mc-repeater-control", element: Repeater, type: "repeater" },
  { tag: "qz5mc-component-with-icon", element: ComponentWithIcon, type: "with-icon" },
];
