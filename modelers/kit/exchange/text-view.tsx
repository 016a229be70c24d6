import { useMemo } from "react";

/** Laying out a large model's text at once takes minutes, so chunks are laid out as they scroll into view. */
const linesPerChunk = 200;

/** Shows a text of any length, line by line. */
export function TextView({ id, text }: { readonly id: string; readonly text: string }) {
  const chunks = useMemo(() => {
    const lines = text.split("\n");
    return Array.from({ length: Math.ceil(lines.length / linesPerChunk) }, (_, index) =>
      lines.slice(index * linesPerChunk, (index + 1) * linesPerChunk),
    );
  }, [text]);
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: keys scroll it
    <pre id={id} className="code exportData" tabIndex={0}>
      {chunks.map((lines, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: chunks are never reordered
        <div key={index} style={{ containIntrinsicHeight: `${lines.length}lh` }}>
          {`${lines.join("\n")}\n`}
        </div>
      ))}
    </pre>
  );
}
