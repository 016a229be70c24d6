/*
 * Draws the window in which a cell's value and its type are edited. The form lives in React state,
 * starting from `initial`, and each edit is also reported through `onEdit`, so the popup element
 * can apply or reopen it without asking this component. "Apply" hands over the current form and
 * "Cancel" null; closing the window is left to the owner.
 */
import { useState } from "react";
import { takeEscape, trapTab } from "#base/layers";
import { FormField, Select } from "#modelers/kit";

/**
 * Both texts serve as stored `inputType` values, so they have to match the offered types exactly.
 */
export const fixedValueType = "Fixed value";
export const expressionType = "Expression";

export interface ExpressionForm {
  readonly inputType: string;
  readonly expressionVal: string;
}

interface Props {
  /**
   * Read on the first render only; later renders, such as after a resize, keep what was typed.
   */
  readonly initial: ExpressionForm;
  readonly types: readonly string[];
  readonly isExpanded: boolean;
  readonly expressionTitle: string;
  onEdit(form: ExpressionForm): void;
  onResize(): void;
  /** @param form null after "Cancel" */
  onClose(form: ExpressionForm | null): void;
}

/** The content of the expression popup's window. */
export function ExpressionEditorComponent(props: Props) {
  const { types, isExpanded, expressionTitle, onEdit, onResize, onClose } = props;
  const [form, setForm] = useState(props.initial);
  // Both calls need the merged form, as `form` itself changes only with the next render.
  const edit = (fields: Partial<ExpressionForm>) => {
    setForm({ ...form, ...fields });
    onEdit({ ...form, ...fields });
  };
  return (
    <section
      className="qv-modeler expression-window"
      role="dialog"
      aria-label="Expression editor"
      onKeyDown={(event) => {
        // Escape leaves this window open, and so the host's dialog below it.
        takeEscape(event);
        // The window stands at the end of the page.
        trapTab(event.currentTarget, event.nativeEvent);
      }}
    >
      <button
        type="button"
        className={`expressionExpand qv-icons ${isExpanded ? "qv-icon-collapse" : "qv-icon-expand"}`}
        title={expressionTitle}
        aria-label={expressionTitle}
        onClick={onResize}
      />
      <FormField label="Type">
        {(id) => (
          <Select
            id={id}
            value={form.inputType}
            options={types.map((type) => ({ value: type, label: type }))}
            onChange={(inputType) => edit({ inputType })}
          />
        )}
      </FormField>
      <FormField label="Value">
        {(id) => (
          <textarea
            ref={focusAtEnd}
            id={id}
            className="form-control code expression-text-area"
            placeholder="Enter here"
            spellCheck={false}
            value={form.expressionVal}
            onChange={({ target }) => edit({ expressionVal: target.value })}
          />
        )}
      </FormField>
      <footer>
        <button type="button" className="btn btn-primary" onClick={() => onClose(form)}>
          Apply
        </button>
        <button type="button" className="btn btn-secondary" onClick={() => onClose(null)}>
          Cancel
        </button>
      </footer>
    </section>
  );
}

/**
 * Being declared outside the component, this ref stays the same function between renders, so React
 * calls it on mounting and, with null, on removal. An inline function would run after each
 * keystroke and throw the caret to the end.
 */
function focusAtEnd(field: HTMLTextAreaElement | null): void {
  field?.focus({ preventScroll: true });
  field?.setSelectionRange(field.value.length, field.value.length);
}
