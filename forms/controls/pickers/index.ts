/*
 * Lists the picker elements in one table, each with its tag and, for those that a control
 * definition can name, its type. The record pickers ask for their child controls by such type
 * names, so `color-select` here must match the text that the font picker passes.
 */
import type { ControlRegistration } from "../core/index.ts";
import { ActionBar, ActionBarButton } from "./action-bar.ts";
import { AlignmentPicker } from "./alignment-picker.ts";
import { BorderLinePicker } from "./border-line-picker.ts";
import { ColorPicker, RgbaPicker } from "./color-picker.ts";
import { ColorSelect } from "./color-select.ts";
import { BorderPicker, FontPicker } from "./record-pickers.ts";

/**
 * The rgba picker has a tag but no type, so this table offers no type name for it.
 */
export const pickerControls: ControlRegistration[] = [
  { tag: "qz5mc-action-bar-button", element: ActionBarButton, type: "action-bar-button" },
  { tag: "qz5mc-action-bar", element: ActionBar, type: "action-bar" },
  { tag: "qz5mc-color-select", element: ColorSelect, type: "color-select" },
  { tag: "qz5mc-rgba-picker", element: RgbaPicker },
  { tag: "qz5mc-color-picker", element: ColorPicker, type: "color-picker" },
  { tag: "qz5mc-border-line-picker", element: BorderLinePicker, type: "border-line-picker" },
  { tag: "qz5mc-border-picker", element: BorderPicker, type: "border-picker" },
  { tag: "qz5mc-font", element: FontPicker, type: "font" },
  { tag: "qz5mc-omni-alignment", element: AlignmentPicker, type: "omni-alignment" },
];
