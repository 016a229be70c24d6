/*
 * Registers the two text fields that offer the host's variables, each with its element tag and the
 * type name by which a form definition asks for it.
 */
import type { ControlRegistration } from "../core/index.ts";
import { TextAreaWithIntellisense, TextBoxWithIntellisense } from "./completion-inputs.ts";

export { TextAreaWithIntellisense, TextBoxWithIntellisense };

export const completionControls: ControlRegistration[] = [
  {
    tag: "qz5mc-text-box-with-intellisense",
    element: TextBoxWithIntellisense,
    type: "text-box-with-intellisense",
  },
  {
    tag: "qz5mc-text-area-with-intellisense",
    element: TextAreaWithIntellisense,
    type: "text-area-with-intellisense",
  },
];
