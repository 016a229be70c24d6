/*
 * Gathers the four choice controls and pairs each class with its element tag and the control type
 * that form definitions use. A new choice control needs its entry in the list as well as its
 * export.
 */
import type { ControlRegistration } from "../core/index.ts";
import { CheckBox } from "./check-box.ts";
import { RadioGroup } from "./radio-group.ts";
import { ToggleControl } from "./toggle-control.ts";
import { ToggleSwitch } from "./toggle-switch.ts";

export { CheckBox, RadioGroup, ToggleControl, ToggleSwitch };

export const choiceControls: ControlRegistration[] = [
  { tag: "qz5mc-check-box", element: CheckBox, type: "check-box" },
  { tag: "qz5mc-radio-group", element: RadioGroup, type: "radio-group" },
  { tag: "qz5mc-toggle-control", element: ToggleControl, type: "toggle-control" },
  { tag: "qz5mc-toggle-switch", element: ToggleSwitch, type: "toggle-switch" },
];
