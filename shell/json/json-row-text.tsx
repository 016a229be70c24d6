import { childCount, isContainer, type Row } from "./outline.ts";

const counted = (count: number, noun: string) =>
  `${count.toLocaleString("en-US")} ${noun}${count === 1 ? "" : "s"}`;

const brackets = (value: unknown) => (Array.isArray(value) ? ["[", "]"] : ["{", "}"]);

/** What a row of the tree says: the name and the value of a node, or the end of a list. */
export function RowText({ row, maxWidth, showSize }: { row: Row; maxWidth: number; showSize: boolean }) {
  const [before, after] = brackets(row.value);
  if (row.kind === "close") return <span className="mark">{after}</span>;
  if (row.kind === "more")
    return (
      <button type="button" className="more" tabIndex={-1}>
        {counted(Number(row.value), "more item")}
      </button>
    );
  return (
    <>
      {row.key !== null && (
        <span>
          {row.key}
          <span className="mark">: </span>
        </span>
      )}
      {row.kind !== "value" ? (
        <span className="container">
          <span className="mark">{row.kind === "open" ? before : `${before} … ${after}`}</span>
          {showSize && (
            <span className="size">
              {"  "}
              {counted(childCount(row.value as object), Array.isArray(row.value) ? "item" : "key")}
            </span>
          )}
        </span>
      ) : (
        <span className={`value ${valueClass(row.value)}`}>{valueText(row.value, maxWidth)}</span>
      )}
    </>
  );
}

const valueClass = (value: unknown) => (value === null ? "null" : isContainer(value) ? "mark" : typeof value);

const valueText = (value: unknown, maxWidth: number) => {
  if (isContainer(value)) return brackets(value).join("");
  if (typeof value !== "string") return String(value);
  return value.length > maxWidth
    ? `${JSON.stringify(value.slice(0, maxWidth)).slice(0, -1)}…"`
    : JSON.stringify(value);
};
