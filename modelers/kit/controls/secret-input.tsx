import { useState } from "react";
import { FormField } from "./form-field.tsx";
import { IconButton } from "./icon-button.tsx";

interface Props {
  readonly label: string;
  readonly value: string;
  onChange(value: string): void;
}

/** A labeled input for dialogs that is masked until the user reveals it. */
export function SecretInput({ label, value, onChange }: Props) {
  const [isRevealed, setRevealed] = useState(false);
  return (
    <FormField label={label}>
      {(id) => (
        <div className="secret-input">
          <input
            id={id}
            className="form-control"
            type={isRevealed ? "text" : "password"}
            // Keeps the browser from filling in the user's own password.
            autoComplete="new-password"
            spellCheck={false}
            value={value}
            onChange={(event) => onChange(event.target.value)}
          />
          <IconButton
            label={`${isRevealed ? "Hide" : "Show"} ${label.toLowerCase()}`}
            icon={isRevealed ? "password_show" : "password_hide"}
            onClick={() => setRevealed(!isRevealed)}
          />
        </div>
      )}
    </FormField>
  );
}
