import type { ControlRegistration } from "../core/index.ts";
import { TextArea } from "./text-area.ts";
import { TextBox } from "./text-box.ts";

export { TextEntry, type TextEntryConfig } from "./text-entry.ts";
export { TextArea, TextBox };

export const textControls: ControlRegistration[] = [
  { tag: "qz5mc-text-box", element: TextBox, type: "text-box" },
  { tag: "qz5mc-text-area", element: TextArea, type: "text-area" },
];
