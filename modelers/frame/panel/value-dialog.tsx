/*
 * Shows a property's value in a dialog as read-only JSON, which stays hidden behind a checkbox
 * while an editor for that property type declares secrets.
 */
import { useState } from "react";
import { storedValue } from "#base/json";
import { textOf } from "#diagram/stencilsets";
import { CheckboxField, Dialog } from "#modelers/kit";
import { useModeler } from "../modeler-context.ts";
import type { PopupProps } from "./property-editor.ts";

/** Shows a value that can't be edited here. */
export function ValueDialog({ entry, onClose }: PopupProps) {
  const { propertyEditors } = useModeler().kind;
  // One flagged editor for the type is enough, even if other editors of the same type have no
  // flag.
  const hasSecrets = propertyEditors.some(
    (editor) => editor.type === entry.property.type && editor.hasSecrets,
  );
  // Without secrets there is no checkbox, so the state has to start as true or the value could
  // never appear.
  const [isShown, setShown] = useState(!hasSecrets);
  return (
    <Dialog title={textOf(entry.property.title)} onClose={onClose}>
      <p className="value-note">This value can't be edited here. It stays in the model unchanged.</p>
      {hasSecrets && (
        <CheckboxField
          label="Show the value, which may contain secrets"
          isChecked={isShown}
          onChange={setShown}
        />
      )}
      {isShown && (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: keys scroll it
        <pre className="value-code" tabIndex={0}>
          {JSON.stringify(storedValue(entry.value), null, 2)}
        </pre>
      )}
    </Dialog>
  );
}
