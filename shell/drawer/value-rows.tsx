import { styled } from "@mui/material";
import { useState } from "react";
import { keysOf } from "#base/keys";
import { tokens } from "#shell/theme";
import type { Parameter } from "./draft.ts";

const Rows = styled("div")(({ theme }) => ({
  fontFamily: tokens.font.code,
  fontSize: tokens.type.code.size,
  "& .pair": {
    display: "grid",
    gridTemplateColumns: "30% minmax(0, 1fr) minmax(0, 20%)",
    columnGap: 8,
    alignItems: "center",
    padding: "2px 12px 2px 13px",
    ...tokens.unmarkedEdge,
  },
  "& .pair[data-changed=true]": {
    background: theme.vars.palette.carriedSoft,
    borderColor: theme.vars.palette.carried,
  },
  "& .pair input": {
    minWidth: 0,
    height: tokens.height.control - 2,
    padding: "0 8px",
    border: "1px solid transparent",
    borderRadius: tokens.radius.tag,
    font: "inherit",
    color: theme.vars.palette.ink,
    background: "none",
    textOverflow: "ellipsis",
  },
  "& .pair:hover input, & .pair:last-child input": { borderColor: theme.vars.palette.line },
  "& .pair input:focus": {
    outline: `2px solid ${theme.vars.palette.here}`,
    outlineOffset: -1,
    background: theme.vars.palette.surface,
  },
  "& .note": {
    textAlign: "right",
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
    fontFamily: tokens.font.text,
    color: theme.vars.palette.soft,
  },
}));

interface ValueRowsProps {
  /** "header" or "parameter", for the names of the fields. */
  noun: string;
  rows: readonly Parameter[];
  original: readonly Parameter[];
  /** A new row needs a value, not just a name. */
  needsValue?: boolean;
  /** An index equal to the list's length adds a row; an empty name removes one. */
  onChange(index: number, row: Parameter): void;
}

/** Editable names and values, with an empty last row for adding one. Edits are committed on blur. */
export function ValueRows({ noun, rows, original, needsValue = false, onChange }: ValueRowsProps) {
  return (
    <Rows>
      {rows.map((row, index) => {
        const note = noteOn(row, original);
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: names repeat and change; a row is its place
          <div key={index} className="pair" data-changed={note !== ""}>
            <Field
              label={`Name of ${noun} ${index + 1}`}
              value={row.name}
              onLeave={(name) => onChange(index, { ...row, name })}
            />
            <Field
              label={row.name}
              value={row.value}
              onLeave={(value) => onChange(index, { ...row, value })}
            />
            <span className="note" title={note}>
              {note}
            </span>
          </div>
        );
      })}
      <NewRow noun={noun} needsValue={needsValue} onAdd={(row) => onChange(rows.length, row)} />
    </Rows>
  );
}

interface NewRowProps {
  noun: string;
  needsValue: boolean;
  onAdd(row: Parameter): void;
}

function NewRow({ noun, needsValue, onAdd }: NewRowProps) {
  const empty = { name: "", value: "" };
  const [row, setRow] = useState(empty);
  const add = () => {
    if (!row.name || (needsValue && !row.value)) return;
    onAdd(row);
    setRow(empty);
  };
  const field = (key: keyof Parameter, placeholder: string) => (
    <input
      aria-label={`New ${noun}: ${key}`}
      placeholder={placeholder}
      value={row[key]}
      spellCheck={false}
      autoComplete="off"
      onChange={(event) => setRow({ ...row, [key]: event.target.value })}
      onKeyDown={(event) => event.key === "Enter" && !event.ctrlKey && add()}
    />
  );
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only notes that both fields were left
    <div className="pair" onBlur={(event) => !event.currentTarget.contains(event.relatedTarget) && add()}>
      {field("name", `New ${noun}`)}
      {field("value", "Value")}
    </div>
  );
}

function noteOn({ name, value }: Parameter, original: readonly Parameter[]): string {
  const was = original.filter((row) => row.name === name);
  if (was.length === 0) return "new";
  return was.some((row) => row.value === value) ? "" : `was ${was[0]?.value || "empty"}`;
}

interface FieldProps {
  label: string;
  value: string;
  onLeave(value: string): void;
}

function Field({ label, value, onLeave }: FieldProps) {
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <input
      aria-label={label}
      value={typed ?? value}
      spellCheck={false}
      autoComplete="off"
      onChange={(event) => setTyped(event.target.value)}
      onBlur={() => {
        if (typed !== null && typed !== value) onLeave(typed);
        setTyped(null);
      }}
      onKeyDown={(event) => {
        if (event.key === "Enter" && !event.ctrlKey) event.currentTarget.blur();
        // Uncommitted text is undone by the field itself, not by the drawer's history.
        if (typed === null || keysOf(event) !== "mod+Z") return;
        setTyped(null);
        event.preventDefault();
        event.stopPropagation();
      }}
    />
  );
}
