import { textOrJson } from "#base/json";
import { textOf } from "#diagram/stencilsets";
import {
  type FieldProps,
  type FormProps,
  openPopup,
  type PropertyEditor,
  popupEditor,
  useModeler,
} from "#modelers/frame";
import { Icon, TextField, TextInput } from "#modelers/kit";
import { stripTags } from "./strip-tags.ts";

/** Updates a label in the diagram while its text is being typed. */
function preview({ editor, shape, property }: FieldProps["entry"], text: string | undefined): void {
  if (property.refToView.length === 0) return;
  if (text === undefined) editor.diagram.cancelPreview();
  else editor.diagram.preview("Type", (edit) => edit.setProperty(shape, property.key, text));
}

/** What was copied in a spreadsheet ends with a line break, of which no blank is to stay. */
const toSingleLine = (text: string) => text.replace(/\s*\n\s*$/, "").replace(/\s*\n\s*/g, " ");

const addressProperties = ["mailtaskto", "mailtaskcc", "mailtaskbcc"];

/** Addresses that were copied from lines or cells below each other. */
const separateLines = (text: string) => text.replace(/([^\s,;])\s*\n(?=\s*\S)/g, "$1,\n");

/** Not names: addresses are written as "Anna <anna@nw.example>", and a note may say "< 100 or > 500". */
const verbatimProperties = new Set([
  "text",
  "mailtaskto",
  "mailtaskfrom",
  "mailtaskcc",
  "mailtaskbcc",
  "mailtasksubject",
  // Of a signature request
  "subject",
  "message",
]);

/** How a text is stored that was edited in a field of one line. The canvas lets users type names of several lines. */
const normalizeString = ({ value, property }: FieldProps["entry"]) => {
  const keepsLines = textOrJson(value).includes("\n");
  const hasAddresses = addressProperties.includes(property.id);
  return (text: string) => {
    const lines = keepsLines ? text : toSingleLine(hasAddresses ? separateLines(text) : text);
    return verbatimProperties.has(property.id) ? lines : stripTags(lines);
  };
};

interface PlainTextProps extends FieldProps {
  normalize(text: string): string;
}

/** A text without markup. */
const PlainText = ({ entry, id, normalize }: PlainTextProps) => (
  <TextField
    id={id}
    value={textOrJson(entry.value)}
    placeholder={entry.property.id === "overrideid" ? entry.shape.resourceId : "Enter value"}
    isRequired={entry.property.required}
    normalize={normalize}
    onInput={(text) => preview(entry, text)}
    onCommit={(text) => entry.write(text)}
  />
);

export const StringField = (props: FieldProps) => (
  <PlainText {...props} normalize={normalizeString(props.entry)} />
);

const TextAreaField = (props: FieldProps) => <PlainText {...props} normalize={stripTags} />;

const codeProperties = new Set([
  "script",
  "mailtaskheaders",
  "mailtaskhtml",
  "httptaskrequestheaders",
  "httptaskrequestbody",
  "filecontent",
]);

/** Scripts and messages: stored verbatim, without stripping tags. */
function MultilineField({ entry, id }: FieldProps) {
  const modeler = useModeler();
  return (
    <div className="field-with-button">
      <TextField
        id={id}
        isMultiline
        isCode={codeProperties.has(entry.property.id)}
        value={textOrJson(entry.value)}
        placeholder="Enter value"
        onCommit={(text) => entry.write(text)}
      />
      <button
        type="button"
        aria-label={`Edit ${textOf(entry.property.title).toLowerCase()} in a larger field`}
        data-tooltip="Edit in a larger field"
        onClick={() => openPopup(modeler, textPopup, entry)}
      >
        <Icon name="expand" />
      </button>
    </div>
  );
}

const TextPopupForm = ({ draft, entry, onChange }: FormProps<string>) => (
  <TextInput
    label={textOf(entry.property.description) || "Text"}
    lines={20}
    isCode={codeProperties.has(entry.property.id)}
    value={draft}
    onChange={onChange}
  />
);

const textPopup = popupEditor<string>({
  size: "large",
  read: textOrJson,
  write: (value) => ({ value }),
  Form: TextPopupForm,
});

export const textEditors: readonly PropertyEditor[] = [
  { type: "string", edit: { place: "panel", Field: StringField } },
  { type: "complexstring", edit: { place: "panel", Field: StringField } },
  { type: "textarea", edit: { place: "panel", Field: TextAreaField } },
  { type: "text", edit: { place: "panel", Field: MultilineField } },
];
