import { styled } from "@mui/material";
import { isRecord, readRecord, readText } from "#base/json";
import { writeDigits } from "#base/number";
import { JsonViewer } from "#shell/json";
import { copyMarkedRows, TextView } from "#shell/widgets";

const Table = styled("table")(({ theme }) => ({
  width: "100%",
  borderCollapse: "collapse",
  "& caption": { padding: "0 8px 4px", textAlign: "left", color: theme.vars.palette.soft },
  "& th, & td": {
    padding: "4px 8px",
    textAlign: "left",
    borderBottom: `1px solid ${theme.vars.palette.line}`,
  },
  "& th": { fontWeight: 500, color: theme.vars.palette.soft },
  "& .number": { textAlign: "right", fontVariantNumeric: "tabular-nums" },
}));

/** More would block the window for seconds. The API Drawer has the whole answer. */
const maxRows = 5000;

/** Without the digits that only come from the rounding of a calculation. */
const rounded = (value: number): number =>
  Number(Math.abs(value) < 1 ? value.toPrecision(6) : value.toFixed(6));

/** With the user's decimal sign, since a spreadsheet takes copied cells so. Without groups: a number may be an ID. */
const cellText = (value: unknown): string =>
  typeof value === "number"
    ? writeDigits(String(rounded(value)), { useGrouping: false })
    : String(value ?? "");

/** The answer to a query: a table if it has `columns` and their values row by row, else its text or JSON. */
export function QueryResult({ answer }: { answer: unknown }) {
  if (typeof answer === "string")
    return answer.trim() ? (
      <TextView text={answer} />
    ) : (
      <p className="hint">The service's answer is empty.</p>
    );
  const { columns, data } = readRecord(answer);
  const isTable = Array.isArray(columns) && Array.isArray(data) && data.every(Array.isArray);
  if (!isTable || !columns.every(isRecord)) return <JsonViewer jsonValue={answer} />;
  const rows: unknown[][] = data.slice(0, maxRows);
  const headings = columns.map(({ displayName, columnName }, position) => ({
    position,
    label: readText(displayName ?? columnName),
    className: rows.some((row) => typeof row[position] === "number") ? "number" : undefined,
  }));
  return (
    <Table onCopy={copyMarkedRows}>
      <caption>
        {rows.length < data.length && `The first ${maxRows} of `}
        {data.length === 1 ? "1 row" : `${data.length} rows`}
      </caption>
      <thead>
        <tr>
          {headings.map(({ position, label, className }) => (
            <th key={position} className={className}>
              {label}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map((row, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: rows have no id, and never move.
          <tr key={index}>
            {headings.map(({ position, className }) => (
              <td key={position} className={className}>
                {cellText(row[position])}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
      {rows.length < data.length && (
        // Goes along with a copy, which would otherwise pass for the whole table.
        <tfoot>
          <tr>
            <td colSpan={headings.length}>The API Drawer has {data.length - rows.length} more.</td>
          </tr>
        </tfoot>
      )}
    </Table>
  );
}
