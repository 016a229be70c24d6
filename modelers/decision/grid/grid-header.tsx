import { classNames } from "#base/class-names";
import type { ColumnDefinition, Input, Output } from "../model/columns.ts";
import { coversColumn, headerColumn, headerRow, type Selection } from "./selection.ts";

interface Props {
  readonly definitions: readonly ColumnDefinition[];
  readonly selection: Selection | undefined;
}

const lowerHeaders = {
  "input-operator": { title: "Operator", className: "input-expression-operator" },
  "input-expression": { title: "Value", className: "input-expression-value" },
  "output-expression": { title: "Value", className: "output-expression-value" },
};

/** The upper row has a header for each input and output, the lower row one for each grid column. */
export function GridHeader({ definitions, selection }: Props) {
  const isSelected = (col: number) => selection?.ranges.some((range) => coversColumn(range, col));
  const isActive = (col: number) => selection?.origin === "columns" && isSelected(col);
  return (
    <thead>
      <tr aria-rowindex={1}>
        <th scope="col" className="add-action-menu" data-row={headerRow} data-col={headerColumn}>
          <MenuButton className="qv-icon-action-add" title="Add Action" />
        </th>
        {definitions.map(({ ref, key, expressionType }, col) => {
          if (expressionType === "input-expression") return null;
          const spanned = ref.getColumnDefinition();
          return (
            <th
              key={key}
              scope="col"
              colSpan={spanned.length}
              className={classNames(
                `${ref.columnType}-expression`,
                isActive(col) && "dg-highlight dg-active-highlight",
              )}
              style={{ width: spanned.reduce((sum, { width }) => sum + width, 0) }}
              data-row={headerRow}
              data-col={col}
            >
              <ColumnHeader column={ref} />
            </th>
          );
        })}
      </tr>
      <tr aria-rowindex={2}>
        <th scope="col" className="rules">
          Rules
        </th>
        {definitions.map(({ key, expressionType, width }, col) => (
          <th
            key={key}
            scope="col"
            className={classNames(
              lowerHeaders[expressionType].className,
              isSelected(col) && "dg-highlight",
              isActive(col) && "dg-active-highlight",
            )}
            style={{ width }}
          >
            {lowerHeaders[expressionType].title}
          </th>
        ))}
      </tr>
    </thead>
  );
}

function ColumnHeader({
  column: { columnType, label, variableId, type, entries },
}: {
  readonly column: Input | Output;
}) {
  const kind = columnType === "input" ? "Input" : "Output";
  const details = [
    ` - ${variableId || "none"}`,
    variableId === null ? "" : `  |  ${type ?? ""}`,
    type === "dateTime" ? "(UTCFormat)" : "",
    entries?.length ? `  |  ${displayentries(entries)}` : "",
  ].join("");
  return (
    <div className="main-header">
      <span className="col-label">{label || `New ${kind}`}</span>
      <MenuButton className="qv-icon-caret header-menu" title="Edit Action" />
      <span className="col-details" title={kind + details}>
        <b>{kind} </b>
        {details}
      </span>
    </div>
  );
}

const displayentries = (entries: readonly string[]): string =>
  `${entries.length > 3 ? `${entries.length} values configured ` : ""}[${entries.join(",")}]`;

const MenuButton = ({ className, title }: { readonly className: string; readonly title: string }) => (
  <button
    type="button"
    className={`qv-icons ${className}`}
    title={title}
    aria-label={title}
    aria-haspopup="menu"
  />
);
