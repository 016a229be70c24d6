import { ArrowsOutSimpleIcon } from "@phosphor-icons/react";
import { textOf } from "#diagram/stencilsets";
import {
  type FieldProps,
  type FormProps,
  inPopup,
  openPopup,
  type PropertyEditor,
  useModeler,
} from "#modelers/frame";
import { TextField, TextInput } from "#modelers/kit";
import { stripTags } from "./strip-tags.ts";

/** While a text is typed that the diagram shows, the diagram shows it already. */
function preview({ editor, shape, property }: FieldProps["entry"], text: string | undefined): void {
  if (property.refToView.length === 0) return;
  if (text === undefined) editor.diagram.cancelPreview();
  else editor.diagram.preview("Type", (edit) => edit.setProperty(shape, property.key, text));
}

const textOfValue = (value: unknown): string =>
  typeof value === "string" ? value : value === undefined || value === null ? "" : JSON.stringify(value);

const inOneLine = (text: string) => stripTags(text.replace(/\s*\n\s*/g, " "));

interface PlainTextProps extends FieldProps {
  tidy(text: string): string;
}

/** A text without markup. */
const PlainText = ({ entry, id, tidy }: PlainTextProps) => (
  <TextField
    id={id}
    value={textOfValue(entry.value)}
    placeholder={entry.property.id === "overrideid" ? entry.shape.resourceId : "No value"}
    isRequired={entry.property.required}
    tidy={tidy}
    onType={(text) => preview(entry, text)}
    onKeep={(text) => entry.write(text)}
  />
);

export const StringField = (props: FieldProps) => <PlainText {...props} tidy={inOneLine} />;

const TextAreaField = (props: FieldProps) => <PlainText {...props} tidy={stripTags} />;

const codes = new Set(["script", "mailtaskhtml", "httptaskrequestheaders", "httptaskrequestbody"]);

/** Scripts, messages and other texts of several lines, kept to the letter. */
function LinesField({ entry, id }: FieldProps) {
  const modeler = useModeler();
  return (
    <div className="field-with-tool">
      <TextField
        id={id}
        hasLines
        isCode={codes.has(entry.property.id)}
        value={textOfValue(entry.value)}
        placeholder="No value"
        onKeep={(text) => entry.write(text)}
      />
      <button
        type="button"
        aria-label={`Edit ${textOf(entry.property.title).toLowerCase()} in a larger field`}
        data-hint="Edit in a larger field"
        onClick={() => openPopup(modeler, largeField, entry)}
      >
        <ArrowsOutSimpleIcon size={14} />
      </button>
    </div>
  );
}

const LargeForm = ({ draft, entry, onChange }: FormProps<string>) => (
  <TextInput
    label={textOf(entry.property.description) || "Text"}
    lines={20}
    isCode={codes.has(entry.property.id)}
    value={draft}
    onChange={onChange}
  />
);

const largeField = inPopup<string>({
  size: "large",
  read: textOfValue,
  write: (value) => ({ value }),
  Form: LargeForm,
});

export const textEditors: readonly PropertyEditor[] = [
  { type: "string", edit: { place: "panel", Field: StringField } },
  { type: "complexstring", edit: { place: "panel", Field: StringField } },
  { type: "textarea", edit: { place: "panel", Field: TextAreaField } },
  { type: "text", edit: { place: "panel", Field: LinesField } },
];
