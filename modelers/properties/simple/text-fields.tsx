import { type FieldProps, type PropertyEditor, TextField } from "#modelers/frame";
import { stripTags } from "./strip-tags.ts";

/** While a text is typed that the diagram shows, the diagram shows it already. */
function preview({ editor, shape, property }: FieldProps["entry"], text: string | undefined): void {
  if (property.refToView.length === 0) return;
  if (text === undefined) editor.diagram.cancelPreview();
  else editor.diagram.preview("Type", (edit) => edit.setProperty(shape, property.key, text));
}

const textOfValue = (value: unknown): string =>
  typeof value === "string" ? value : value === undefined || value === null ? "" : JSON.stringify(value);

const StringField = ({ entry, id }: FieldProps) => (
  <TextField
    id={id}
    value={textOfValue(entry.value)}
    placeholder={entry.property.id === "overrideid" ? entry.shape.resourceId : "No value"}
    onType={(text) => preview(entry, text)}
    onKeep={(text) => entry.write(stripTags(text))}
  />
);

/** Scripts, messages and other texts of several lines, kept to the letter. */
const LinesField = ({ entry, id }: FieldProps) => (
  <TextField
    id={id}
    hasLines
    value={textOfValue(entry.value)}
    placeholder="No value"
    onKeep={(text) => entry.write(text)}
  />
);

export const textEditors: readonly PropertyEditor[] = [
  { type: "string", edit: { place: "panel", Field: StringField } },
  { type: "complexstring", edit: { place: "panel", Field: StringField } },
  { type: "text", edit: { place: "panel", Field: LinesField } },
  { type: "textarea", edit: { place: "panel", Field: LinesField } },
];
