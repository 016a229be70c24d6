import { type ReactNode, useId } from "react";

interface Props {
  readonly label: string;
  /** Gets the id that the field needs for its label. */
  children(id: string): ReactNode;
}

/** Something to fill in with its label above, as popups have it. */
export function FormField({ label, children }: Props) {
  const id = useId();
  return (
    <div className="form-group">
      <label className="control-label" htmlFor={id}>
        {label}
      </label>
      {children(id)}
    </div>
  );
}
