import { useRef, useState } from "react";
import { IconButton } from "#modelers/kit";
import { FieldPopover } from "./field-popover.tsx";
import type { FormElement } from "./form-element.ts";

interface Props {
  readonly formElement: FormElement;
  /** All fields of the form; a read-only field can display any of the others. */
  readonly formItems: readonly FormElement[];
  /** "read" hides the buttons. */
  readonly formMode?: "edit" | "read";
  onChange(formElement: FormElement): void;
  removeFormElement(formElement: FormElement): void;
}

/**
 * One field on a form builder's canvas, with the popover that edits it. If a read-only field displays another type
 * after editing, `readonly-field-referenced-field-changed` bubbles with `{ formElement, originalDisplayFieldType }`.
 */
export function FormBuilderElement({
  formElement,
  formItems,
  formMode = "edit",
  onChange,
  removeFormElement,
}: Props) {
  const element = useRef<HTMLDivElement>(null);
  /** The field as it was when the popover opened; `undefined` while it is closed. */
  const [original, setOriginal] = useState<FormElement>();
  const label = formElement.name || "Unnamed field";
  const doneEditing = () => {
    setOriginal(undefined);
    const originalDisplayFieldType = original?.params?.field?.type;
    const displayType = formElement.params?.field?.type;
    if (formElement.type !== "readonly" || !displayType || displayType === originalDisplayFieldType) return;
    const detail = { formElement, originalDisplayFieldType };
    element.current?.dispatchEvent(
      new CustomEvent("readonly-field-referenced-field-changed", { bubbles: true, detail }),
    );
  };
  return (
    <div ref={element} className="list-row">
      <span>{label}</span>
      {formMode === "edit" && (
        <>
          <IconButton label={`Edit ${label}`} icon="edit" onClick={() => setOriginal(formElement)} />
          <IconButton
            label={`Remove ${label}`}
            icon="delete"
            onClick={() => removeFormElement(formElement)}
          />
        </>
      )}
      {original && (
        <FieldPopover
          field={formElement}
          otherFields={formItems.filter((other) => other !== formElement)}
          onChange={onChange}
          onClose={doneEditing}
        />
      )}
    </div>
  );
}
