import { styled } from "@mui/material";
import type { ReactNode } from "react";
import { tokens } from "#shell/theme";
import { FieldNotes } from "./field-notes.tsx";
import { describedBy, type FieldProps, labelIdOf } from "./field-props.ts";
import { type NameOf, originalText } from "./form-state.ts";
import type { Form } from "./use-form.ts";

const { width, radius } = tokens;

/** The least width of the "was" hint beside its field. */
const hint = 120;

const Row = styled("div")(({ theme }) => ({
  containerType: "inline-size",
  padding: "5px 8px 5px 5px",
  margin: "0 -8px 1px",
  ...tokens.unmarkedEdge,
  borderRadius: `0 ${radius.control}px ${radius.control}px 0`,
  "&[data-changed=true]": {
    borderColor: theme.vars.palette.carried,
    background: `color-mix(in srgb, ${theme.vars.palette.carriedSoft} 50%, ${theme.vars.palette.surface})`,
  },
  "& > .columns": {
    display: "grid",
    gridTemplateColumns: `${width.label}px minmax(0, ${width.field}px) minmax(0, 1fr)`,
    columnGap: 16,
    alignItems: "start",
  },
  "& .name": { margin: "-2px 0", overflowWrap: "anywhere" },
  // In the style, since the label names the field.
  "& .required::after": { content: '" *" / ""', color: theme.vars.palette.failed },
  "& .system": { display: "block", lineHeight: "16px", color: theme.vars.palette.faint },
  "& .was": {
    ...theme.typography.caption,
    paddingTop: 8,
    color: theme.vars.palette.faint,
    overflowWrap: "anywhere",
  },
  "& .columns p": {
    ...theme.typography.caption,
    display: "flex",
    gap: 4,
    margin: "3px 0 0",
    color: theme.vars.palette.faint,
  },
  "& .columns p[role=alert]": { color: theme.vars.palette.failed },
  [`@container (width < ${width.label + width.field + hint}px)`]: {
    "& > .columns": { gridTemplateColumns: `${width.label}px minmax(0, ${width.field}px)` },
    "& .was": { gridColumn: 2, paddingTop: 3 },
  },
  [`@container (width < ${width.field}px)`]: {
    "& > .columns": { gridTemplateColumns: "minmax(0, 1fr)" },
    "& .name": { margin: "0 0 2px" },
    "& .was": { gridColumn: 1 },
  },
}));

interface FormRowProps<Values extends object, Name extends NameOf<Values>> {
  form: Form<Values>;
  name: Name;
  /** The name that the service knows, below the label. */
  systemName?: string;
  help?: string;
  /** Formats the stored value for the "was" hint. */
  format?(value: Values[Name]): string;
  /** Renders the field, which must receive the given props. */
  children(field: FieldProps<Values[Name]>): ReactNode;
}

/** A field with its label at the left. A changed one turns yellow and says what it was. */
export function FormRow<Values extends object, Name extends NameOf<Values>>({
  form,
  name,
  systemName,
  help,
  format = originalText,
  children,
}: FormRowProps<Values, Name>) {
  const id = form.idOf(name);
  const error = form.errors.get(name);
  const changed = form.changed.includes(name);
  const required = form.fields[name]?.required;
  return (
    <Row data-changed={changed}>
      <div className="columns">
        <label className="name" id={labelIdOf(id)} htmlFor={id}>
          <span className={required ? "required" : undefined}>{form.fields[name]?.label}</span>
          {systemName && <code className="system">{systemName}</code>}
        </label>
        <div>
          {children({
            id,
            value: form.values[name],
            onChange: (value) => form.set(name, value),
            onBlur: () => form.leave(name),
            error: error !== undefined,
            "aria-describedby": describedBy(id, (error ?? help) !== undefined, required),
          })}
          <FieldNotes id={id} required={required} error={error} hint={help} />
        </div>
        {changed && <span className="was">was {format(form.original[name])}</span>}
      </div>
    </Row>
  );
}
