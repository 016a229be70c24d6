import type { Modeler } from "../modeler.ts";
import type { PopupEdit, PropertyEditor, PropertyEntry } from "./property-editor.ts";
import { ValueDialog } from "./value-dialog.tsx";

export const editorOf = ({ kind }: Modeler, type: string): PropertyEditor | undefined =>
  kind.propertyEditors.find((editor) => editor.type === type);

/** How the entry is edited; `undefined` if it is read-only. */
export const editOf = (
  modeler: Modeler,
  { editor, property }: PropertyEntry,
): PropertyEditor["edit"] | undefined =>
  property.readonly || editor.isReadOnly ? undefined : editorOf(modeler, property.type)?.edit;

export const openPopup = (modeler: Modeler, { popup: Popup }: PopupEdit, entry: PropertyEntry): void =>
  modeler.openDialog(<Popup entry={entry} onClose={() => modeler.closeDialog()} />);

/** Opens the property's popup editor, or a read-only view if its type has none. */
export function openProperty(modeler: Modeler, entry: PropertyEntry): void {
  const edit = editOf(modeler, entry);
  openPopup(modeler, edit?.place === "popup" ? edit : { place: "popup", popup: ValueDialog }, entry);
}
