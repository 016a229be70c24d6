/*
 * Turns the configs of a design into custom elements. Registration gives each tag of the component
 * mapping a class, with `SimpleControl` for types that have none of their own; creation then finds
 * the tag by the config's type and fills the element in. Registration has to run first, since an
 * unknown tag yields a plain element without the class's behaviour. The new element is returned
 * unattached, so placing it is up to the caller. The helpers exported again here give other code a
 * single place to import from.
 */
import { defineFormControls } from "#forms/controls";
import type { DesignControl } from "#forms/definition";
import type { DesignerContext } from "../services/index.ts";
import { componentMapping, fallbackTag, getTagName } from "./base/component-mapper.ts";
import type { DesignTimeElement } from "./base/design-time-element.ts";
import { DesignTimeAccordion } from "./containers/accordion.ts";
import { FlexBox } from "./containers/flex-box.ts";
import { ControlContainer, MultiPaneContainer } from "./containers/pane-container.ts";
import { DesignTimeSection } from "./containers/section.ts";
import { DesignTimeTabControl } from "./containers/tab-control.ts";
import { DesignerCanvas, FormContainer } from "./grid/form-container.ts";
import { ResponsiveGrid } from "./grid/responsive-grid.ts";
import { FileUpload, SimpleControl } from "./simple/simple-control.ts";
import { DesignTimeDataGrid } from "./table/data-grid.ts";

export { DesignTimeContainer, type DropTarget } from "./base/design-time-container.ts";
export { DesignTimeElement } from "./base/design-time-element.ts";
export { DropContainer } from "./base/drop-container.ts";
export { DesignTimeDataGrid, MultiPaneContainer, ResponsiveGrid };

/** Every other type is a `SimpleControl`. */
const elementClasses: Record<string, (new () => HTMLElement) | undefined> = {
  accordion: DesignTimeAccordion,
  "action-bar": FlexBox,
  canvas: DesignerCanvas,
  "control-container": ControlContainer,
  "form-container": FormContainer,
  "h-flex": FlexBox,
  "responsive-form-grid": ResponsiveGrid,
  section: DesignTimeSection,
  table: DesignTimeDataGrid,
  tabs: DesignTimeTabControl,
  upload: FileUpload,
  "v-flex": FlexBox,
};

/** Registers the tags that are still free, and the runtime controls that the elements show. */
export function defineDesignTimeControls(): void {
  // The entry added last has no tag, so it takes `fallbackTag`, and no class, so it takes
  // `SimpleControl`. Where types share a tag, the first one decides its class. `FlexBox` is listed
  // for three types, and a subclass for each tag keeps `define` from throwing on a repeated
  // constructor.
  defineFormControls();
  for (const [type, tag = fallbackTag] of [...Object.entries(componentMapping), [""] as const]) {
    // A constructor can serve only one tag.
    if (!customElements.get(tag))
      customElements.define(tag, class extends (elementClasses[type] ?? SimpleControl) {});
  }
}

/** The element of the canvas, or with `isVirtual` the ghost copy of a control, whose model needn't be stored. */
export function createDesignTimeElement(
  context: DesignerContext,
  config: DesignControl,
  { theme, isVirtual = false }: { theme: string; isVirtual?: boolean },
): DesignTimeElement {
  const element = document.createElement(getTagName(config.runtime.type)) as DesignTimeElement;
  // The prefix keeps a ghost's element id apart from that of the control it copies: for the config
  // id `a1` the ghost is `gc-a1`. The config itself keeps its id.
  Object.assign(element, { context, config, id: isVirtual ? `gc-${config.id}` : config.id });
  // Dataset values are strings, hence "true" and "false" in quotes. A ghost gets neither flag, but
  // carries the id of its control, which leads back from the copy to the original.
  Object.assign(element.dataset, {
    theme,
    currentFormLocale: context.formClientAPIService.getCurrentFormLocale(),
    ...(isVirtual ? { virtualControlId: config.id } : { isSelectable: "true", isResizable: "false" }),
  });
  element.className = "kzrd-form-control";
  return element;
}
export { addColumns, getTableParts } from "./edits/columns.ts";
export { completeContainer } from "./edits/panes.ts";
export { completePlacements, getGridSettings, getPlacement, rowHeight } from "./edits/placements.ts";
export { type GestureOptions, getBlock } from "./grid/grid-gesture.ts";
export { toGridArea } from "./grid/responsive-grid.ts";
