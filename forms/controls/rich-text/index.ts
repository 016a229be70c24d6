/*
 * Ties the rich-text element to its tag and to its control type.
 */
import type { ControlRegistration } from "../core/index.ts";
import { RichTextEditor } from "./rich-text-editor.ts";

export { RichTextEditor };

export const richTextControls: ControlRegistration[] = [
  { tag: "qz5mc-richtext-editor", element: RichTextEditor, type: "richtext-editor" },
];
