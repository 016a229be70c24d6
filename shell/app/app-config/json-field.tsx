/*
 * Edits a setting's value as JSON text. The parent holds the parsed value, while the component
 * remembers the text as typed, so that spacing and half-finished input survive the round trip
 * through the form.
 */
import { styled } from "@mui/material";
import { useState } from "react";
import { CodeEditor } from "#shell/json";
import { tokens } from "#shell/theme";
import { InvalidJson } from "./invalid-json.ts";

const Frame = styled("div")(({ theme }) => ({
  maxHeight: 260,
  minHeight: tokens.height.controlInForm,
  overflow: "auto",
  border: `1px solid ${theme.vars.palette.edge}`,
  borderRadius: tokens.radius.control,
  "&:focus-within": {
    borderColor: theme.vars.palette.here,
    boxShadow: `0 0 0 3px ${theme.vars.palette.hereSoft}`,
  },
}));

/**
 * Text that doesn't parse becomes a value too, so the form can hold it and write can give it back
 * unaltered.
 */
function read(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return new InvalidJson(text);
  }
}

const write = (value: unknown) =>
  value instanceof InvalidJson ? value.text : JSON.stringify(value, null, 2);

interface JsonTextProps {
  label: string;
  value: unknown;
  original: unknown;
  onChange(value: unknown): void;
}

/** A value as JSON text. What the developer typed stays as typed. */
export function JsonText({ label, value, original, onChange }: JsonTextProps) {
  const [typed, setTyped] = useState(() => write(value));
  // Both sides are compared in normalized form. With {"a":1} typed and the value { a: 1 }, they
  // match and the typed spacing stays. When the value changes from outside, such as by a reset,
  // they differ and the value's own text takes over.
  const text = write(read(typed)) === write(value) ? typed : write(value);
  // When the values match, the editor gets the shown text as its original too, so formatting alone
  // doesn't count as a difference.
  const isSame = write(value) === write(original);
  return (
    <CodeEditor
      isJson
      label={label}
      value={text}
      original={isSame ? text : write(original)}
      onChange={(changed) => {
        setTyped(changed);
        onChange(read(changed));
      }}
    />
  );
}

export const JsonField = (props: JsonTextProps) => (
  <Frame>
    <JsonText {...props} />
  </Frame>
);
