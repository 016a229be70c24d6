/*
 * Pairs the date control and its popup with their tags. Only the date control has a definition
 * type; the popup is registered by tag alone.
 */
import type { ControlRegistration } from "../core/index.ts";
import { DateControl, POPUP_TAG } from "./date-control.ts";
import { DatePickerPopupControl } from "./date-picker-popup.ts";

export { readStoredDate, toStoredDate } from "./date-values.ts";
export { DateControl, DatePickerPopupControl };

export const dateControls: ControlRegistration[] = [
  { tag: "qz5mc-date", element: DateControl, type: "datetime" },
  { tag: POPUP_TAG, element: DatePickerPopupControl },
];
