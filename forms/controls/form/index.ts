/*
 * Lists three element classes with the tags that belong to them; two entries also carry a type,
 * while the base class InputControlElement has only its tag.
 */
import { type ControlRegistration, InputControlElement } from "../core/index.ts";
import { FormControl } from "./form-control.ts";
import { ResponsiveFormGrid } from "./responsive-form-grid.ts";

export { FormControl, ResponsiveFormGrid };

export const formControls: ControlRegistration[] = [
  { tag: "qz5mc-form-control", element: FormControl, type: "form-container" },
  { tag: "qz5mc-responsive-grid", element: ResponsiveFormGrid, type: "responsive-form-grid" },
  { tag: "qz5mc-base-element-input", element: InputControlElement },
];
