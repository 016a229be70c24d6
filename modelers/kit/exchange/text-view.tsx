import { useMemo } from "react";

/** A browser needs minutes to lay out the text of a large model at once, so it gets parts that wait until they show. */
const partLength = 200;

/** Shows a text of any length, line by line. */
export function TextView({ id, text }: { readonly id: string; readonly text: string }) {
  const parts = useMemo(() => {
    const lines = text.split("\n");
    return Array.from({ length: Math.ceil(lines.length / partLength) }, (_, index) =>
      lines.slice(index * partLength, (index + 1) * partLength),
    );
  }, [text]);
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: keys scroll it
    <pre id={id} className="code exportData" tabIndex={0}>
      {parts.map((lines, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a text has no other parts than these
        <div key={index} style={{ containIntrinsicHeight: `${lines.length}lh` }}>
          {`${lines.join("\n")}\n`}
        </div>
      ))}
    </pre>
  );
}
