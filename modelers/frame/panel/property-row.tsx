import { PlusCircleIcon } from "@phosphor-icons/react";
import { useId } from "react";
import type { Property } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import type { AbstractShape } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import { useModeler } from "../view/modeler-context.ts";
import { displayValue } from "./display-value.ts";
import type { PropertyEditor, PropertyEntry } from "./property-editor.ts";

interface Props {
  readonly editor: Editor;
  readonly shape: AbstractShape;
  readonly property: Property;
}

/** A property with its label. One whose type has no editor shows its value, and keeps it. */
export function PropertyRow({ editor, shape, property }: Props) {
  const modeler = useModeler();
  const id = useId();
  const entry = entryOf(editor, shape, property);
  const own = modeler.kind.propertyEditors.find(({ type }) => type === property.type);
  const edit = property.readonly ? undefined : own?.edit;
  const isBeside = edit?.place === "panel" && edit.besideLabel;
  const description = textOf(property.description);
  return (
    <div className={isBeside ? "property-row beside" : "property-row"} data-property={property.id}>
      <label
        htmlFor={id}
        className={property.required ? "title required" : "title"}
        data-hint={description || undefined}
      >
        {textOf(property.title)}
      </label>
      {edit?.place === "panel" ? (
        <edit.Field entry={entry} id={id} />
      ) : (
        <Summary
          entry={entry}
          id={id}
          own={own}
          onOpen={
            edit && (() => modeler.openDialog(edit.popup({ entry, onClose: () => modeler.closeDialog() })))
          }
        />
      )}
    </div>
  );
}

interface SummaryProps {
  readonly entry: PropertyEntry;
  readonly id: string;
  readonly own: PropertyEditor | undefined;
  readonly onOpen: (() => void) | undefined;
}

function Summary({ entry, id, own, onOpen }: SummaryProps) {
  const text = own?.display ? own.display(entry.value, entry) : displayValue(entry.value);
  if (!onOpen) {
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
      onClick={onOpen}
    >
      {!text && <PlusCircleIcon size={14} />}
      {text ?? "Add"}
    </button>
  );
}

function entryOf(editor: Editor, shape: AbstractShape, property: Property): PropertyEntry {
  const value = shape.properties.get(property.key);
  return {
    editor,
    shape,
    property,
    value,
    write(next, also) {
      // What is typed may show in the diagram already.
      editor.diagram.cancelPreview();
      const isEqual = JSON.stringify(next) === JSON.stringify(shape.properties.get(property.key));
      if (isEqual && !also) return;
      editor.apply(`Change ${textOf(property.title).toLowerCase()}`, (edit) => {
        if (!isEqual) edit.setProperty(shape, property.key, next);
        also?.(edit);
      });
    },
  };
}
