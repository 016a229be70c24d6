import type { ControlRegistration } from "../core/index.ts";
import { ComboBox } from "./combo-box.ts";
import { SelectBox } from "./select-box.ts";
import { TypeAhead } from "./type-ahead.ts";
import { UserControl } from "./user-control.ts";

export { DropdownBase, doesKeySupportOpeningPopup } from "./dropdown-base.ts";
export { ComboBox, SelectBox, TypeAhead, UserControl };

export const optionControls: ControlRegistration[] = [
  { tag: "qz5mc-select-box", element: SelectBox, type: "select-box" },
  { tag: "qz5mc-type-ahead", element: TypeAhead, type: "type-ahead" },
  { tag: "qz5mc-combo-box", element: ComboBox, type: "combo-box" },
  { tag: "qz5mc-user-control", element: UserControl, type: "user-control" },
];
