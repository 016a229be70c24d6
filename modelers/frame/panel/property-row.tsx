/*
 * Renders one property as a label with either its field or a summary of its value. `PropertyRow`
 * looks up how the type is edited: a panel edit puts its field straight into the row, anything
 * else goes to `Summary`. From there a click leads through `openProperty` to the popup editor or
 * the read-only view. Both paths share the entry built here, which carries the value and the way
 * to write it.
 */
import { useId } from "react";
import { storedValue } from "#base/json";
import type { Property } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import type { AbstractShape } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import { Icon } from "#modelers/kit";
import { displayValue } from "#modelers/values";
import { useModeler } from "../modeler-context.ts";
import { editOf, editorOf, openProperty } from "./open-editor.tsx";
import type { PropertyEditor, PropertyEntry } from "./property-editor.ts";
import { propertyEntry } from "./property-entry.ts";

interface Props {
  readonly editor: Editor;
  readonly shape: AbstractShape;
  readonly property: Property;
}

/** A labeled property. It is read-only if its type has no editor. */
export function PropertyRow({ editor, shape, property }: Props) {
  const modeler = useModeler();
  const id = useId();
  // Built anew on each render, so the row shows the value the shape holds at that moment.
  const entry = propertyEntry(modeler.config, editor, shape, property);
  const propertyEditor = editorOf(modeler, property.type);
  // Can be undefined although `propertyEditor` exists, as for a read-only property. The editor's
  // `display` still formats the summary then.
  const edit = editOf(modeler, entry);
  const isInline = edit?.place === "panel" && edit.isInline;
  const title = textOf(property.title);
  const description = textOf(property.description) || undefined;
  if (property.type === "mandatoryinfo") {
    // The text is cut at its asterisk so that this can be set in bold: "Fields with * are
    // required" gives "Fields with " and " are required". Without a text of the modeler kind, the
    // row reads as an asterisk followed by the title.
    const [before, after] = modeler.kind.editorVariant.mandatoryInfo?.split("*") ?? ["", ` ${title}`];
    return (
      <p className="mandatory-info mandatoryInfo" data-tooltip={description}>
        {before}
        <b>*</b>
        {after}
      </p>
    );
  }
  // The note at the end explains a single locked property. It is left out when the whole editor is
  // read-only, where it would repeat under every row.
  return (
    <div className={isInline ? "property-row inline-row" : "property-row"} data-property={property.id}>
      <label
        htmlFor={id}
        className={property.required ? "title required" : "title"}
        data-tooltip={description}
      >
        {title}
      </label>
      {edit?.place === "panel" ? (
        <edit.Field entry={entry} id={id} />
      ) : (
        <Summary entry={entry} id={id} propertyEditor={propertyEditor} isEditable={edit !== undefined} />
      )}
      {!edit && !editor.isReadOnly && <p className="field-note">{readOnlyReason(property)}</p>}
    </div>
  );
}

const readOnlyReason = ({ readonly, type }: Property): string =>
  readonly
    ? "Read-only: the palette doesn't allow changes."
    : `Read-only: there is no editor for the type "${type}".`;

interface SummaryProps {
  readonly entry: PropertyEntry;
  readonly id: string;
  readonly propertyEditor: PropertyEditor | undefined;
  readonly isEditable: boolean;
}

/** The value's summary. A click opens the popup editor, or the whole value read-only. */
function Summary({ entry, id, propertyEditor, isEditable }: SummaryProps) {
  const modeler = useModeler();
  // An editor's own `display` has the last word: if it returns `undefined`, the value counts as
  // empty and `displayValue` isn't tried.
  const text = propertyEditor?.display
    ? propertyEditor.display(entry.value, entry)
    : displayValue(entry.value);
  const isStructured = typeof storedValue(entry.value) === "object";
  // A read-only value gets a button only if it is structured and has a summary, since the dialog
  // can then show more than the row. A plain read-only text such as "abc" is complete as it stands
  // and becomes an `output`.
  if (!isEditable && !(text && isStructured)) {
    return (
      <output id={id} className={text ? "value" : "value empty"}>
        {text ?? "No value"}
      </output>
    );
  }
  return (
    <button
      id={id}
      type="button"
      className={text ? "properties-value-fmt" : "qv-add-content"}
      data-tooltip={isEditable ? text : "Show the value"}
      onClick={() => openProperty(modeler, entry)}
    >
      {!text && <Icon name="config_add" />}
      {text ?? <span className="config_title">Add</span>}
    </button>
  );
}
