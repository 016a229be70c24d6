import { PlusCircleIcon } from "@phosphor-icons/react";
import { useId } from "react";
import type { Property } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import type { AbstractShape } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import { displayValue, storedValue } from "#modelers/values";
import { useModeler } from "../view/modeler-context.ts";
import { editorOf, openProperty } from "./open-editor.tsx";
import type { PropertyEditor, PropertyEntry } from "./property-editor.ts";
import { propertyEntry } from "./property-entry.ts";

interface Props {
  readonly editor: Editor;
  readonly shape: AbstractShape;
  readonly property: Property;
}

/** A property with its label. One whose type has no editor shows its value, and keeps it. */
export function PropertyRow({ editor, shape, property }: Props) {
  const modeler = useModeler();
  const id = useId();
  const entry = propertyEntry(modeler.config, editor, shape, property);
  const own = editorOf(modeler, property.type);
  const edit = property.readonly ? undefined : own?.edit;
  const isBeside = edit?.place === "panel" && edit.besideLabel;
  const title = textOf(property.title);
  const description = textOf(property.description) || undefined;
  if (property.type === "mandatoryinfo") {
    return (
      <p className="mandatory-info" data-hint={description}>
        <b>*</b> {title}
      </p>
    );
  }
  return (
    <div className={isBeside ? "property-row beside" : "property-row"} data-property={property.id}>
      <label htmlFor={id} className={property.required ? "title required" : "title"} data-hint={description}>
        {title}
      </label>
      {edit?.place === "panel" ? (
        <edit.Field entry={entry} id={id} />
      ) : (
        <Summary entry={entry} id={id} own={own} isEditable={edit !== undefined} />
      )}
    </div>
  );
}

interface SummaryProps {
  readonly entry: PropertyEntry;
  readonly id: string;
  readonly own: PropertyEditor | undefined;
  readonly isEditable: boolean;
}

/** The value in a few words. They open its editor, or the whole value if it has none. */
function Summary({ entry, id, own, isEditable }: SummaryProps) {
  const modeler = useModeler();
  const text = own?.display ? own.display(entry.value, entry) : displayValue(entry.value);
  const isStructured = typeof storedValue(entry.value) === "object";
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
      data-hint={isEditable ? undefined : "Show the value"}
      onClick={() => openProperty(modeler, entry)}
    >
      {!text && <PlusCircleIcon size={14} />}
      {text ?? "Add"}
    </button>
  );
}
