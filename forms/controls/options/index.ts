/*
 * Gathers the option-based controls for import from one place and pairs their classes with the
 * custom-element tags and control types they are registered under. It has no logic of its own, so
 * a new control here needs its import, its export and its registration.
 */
import type { ControlRegistration } from "../core/index.ts";
import { ChipMenu } from "./chip-menu.ts";
import { ComboBox } from "./combo-box.ts";
import { ComponentsList } from "./components-list.ts";
import { MultiSelect } from "./multi-select.ts";
import { SelectBox } from "./select-box.ts";
import { SimpleList } from "./simple-list.ts";
import { TypeAhead } from "./type-ahead.ts";
import { UserControl } from "./user-control.ts";

export { chipStyles } from "./chip-menu.ts";
export { DropdownBase, doesKeySupportOpeningPopup, getPopupClasses } from "./dropdown-base.ts";
export { RowWindow } from "./row-window.ts";
export { ChipMenu, ComboBox, ComponentsList, MultiSelect, SelectBox, SimpleList, TypeAhead, UserControl };

/**
 * The chip menu is the one entry without a `type`. The multi-select draws it by its tag inside its
 * own popup, so that tag has to match the one used there.
 */
export const optionControls: ControlRegistration[] = [
  { tag: "qz5mc-select-box", element: SelectBox, type: "select-box" },
  { tag: "qz5mc-type-ahead", element: TypeAhead, type: "type-ahead" },
  { tag: "qz5mc-combo-box", element: ComboBox, type: "combo-box" },
  { tag: "qz5mc-user-control", element: UserControl, type: "user-control" },
  { tag: "qz5mc-chip-menu", element: ChipMenu },
  { tag: "qz5mc-multi-select", element: MultiSelect, type: "multi-select" },
  { tag: "qz5mc-simple-list", element: SimpleList, type: "simple-list" },
  { tag: "qz5mc-components-list", element: ComponentsList, type: "components-list" },
];
