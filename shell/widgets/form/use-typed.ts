import { useState } from "react";

interface Entry {
  text: string;
  /** The field's value since the text was typed. The field's owner may have made another one of the text. */
  value?: unknown;
}

/**
 * What is being typed in a field that shows its value in another form. It ends when the value changes in another way: by
 * "Discard", which leaves the focus in the field, or by a reload.
 */
export function useTyped(value: unknown): [string | undefined, (text: string | undefined) => void] {
  const [entry, setEntry] = useState<Entry>();
  if (entry && !("value" in entry)) setEntry({ ...entry, value });
  const isCurrent = entry && (!("value" in entry) || entry.value === value);
  return [isCurrent ? entry.text : undefined, (text) => setEntry(text === undefined ? undefined : { text })];
}
