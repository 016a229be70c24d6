import { type ReactNode, useId } from "react";
import { classNames } from "#base/class-names";
import { modelerClass } from "../class-names.ts";

interface Props {
  /** For a control whose id hosts rely on. Others get a generated one. */
  readonly id?: string | undefined;
  readonly label: string;
  readonly isRequired?: boolean | undefined;
  /** Receives the id that the label refers to. */
  children(id: string): ReactNode;
}

/** A control in a dialog, with its label above. */
export function FormField({ id: fixedId, label, isRequired, children }: Props) {
  const generatedId = useId();
  const id = fixedId ?? generatedId;
  return (
    <div className={classNames("form-group", isRequired && "required")}>
      <label className="control-label" htmlFor={id}>
        {label}
      </label>
      {children(id)}
    </div>
  );
}

/** The error line under a control. Hidden while it has no content. */
export const FieldError = ({ children }: { readonly children?: ReactNode }) => (
  <p
    className={classNames(
      modelerClass("error"),
      modelerClass("error-text"),
      Boolean(children) && "displayClass",
    )}
    role="alert"
  >
    {children}
  </p>
);

/** Lays fields out in `count` equal columns, row by row. */
export const FieldColumns = ({
  count = 2,
  children,
}: {
  readonly count?: number;
  readonly children: ReactNode;
}) => (
  <div className="field-columns" style={{ gridTemplateColumns: `repeat(${count}, minmax(0, 1fr))` }}>
    {children}
  </div>
);
