import { type ClipboardEvent, useCallback, useState } from "react";

interface LinesOptions {
  value: string;
  onChange(value: string): void;
}

/**
 * Whether a field needs several lines: a field with one would drop the line breaks of its text with the first change.
 * Once it has them, it stays so, since another element would lose the focus.
 */
export function useLines({ value, onChange }: LinesOptions) {
  const needsLines = value.includes("\n");
  const [hasLines, setHasLines] = useState(needsLines);
  if (needsLines && !hasLines) setHasLines(true);
  const [caret, setCaret] = useState<number>();
  const placeCaret = useCallback(
    (field: HTMLInputElement | null) => {
      if (caret === undefined) return;
      field?.focus();
      field?.setSelectionRange(caret, caret);
    },
    [caret],
  );
  /** Takes a pasted text with its lines, which the browser would join. */
  const pasteLines = (event: ClipboardEvent<HTMLInputElement>) => {
    const pasted = event.clipboardData.getData("text/plain").replace(/\r\n?/g, "\n").trimEnd();
    if (hasLines || !pasted.includes("\n")) return;
    event.preventDefault();
    const { selectionStart, selectionEnd } = event.target as HTMLInputElement;
    const before = value.slice(0, selectionStart ?? value.length) + pasted;
    setCaret(before.length);
    onChange(before + value.slice(selectionEnd ?? value.length));
  };
  return { hasLines, placeCaret: caret === undefined ? undefined : placeCaret, pasteLines };
}
