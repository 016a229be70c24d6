import type { Modeler } from "../modeler.ts";
import type { PopupEdit, PropertyEditor, PropertyEntry } from "./property-editor.ts";
import { ValueDialog } from "./value-dialog.tsx";

export const editorOf = ({ kind }: Modeler, type: string): PropertyEditor | undefined =>
  kind.propertyEditors.find((editor) => editor.type === type);

export const openPopup = (modeler: Modeler, { popup }: PopupEdit, entry: PropertyEntry): void =>
  modeler.openDialog(popup({ entry, onClose: () => modeler.closeDialog() }));

/** Opens the property's popup editor, or a read-only view if its type has none. */
export function openProperty(modeler: Modeler, entry: PropertyEntry): void {
  const edit = entry.property.readonly ? undefined : editorOf(modeler, entry.property.type)?.edit;
  openPopup(modeler, edit?.place === "popup" ? edit : { place: "popup", popup: ValueDialog }, entry);
}
