import { memo } from "react";
import { classNames } from "#base/class-names";
import type { ExpressionPopoverConfig } from "../configuration.ts";
import type { PopupResult } from "../expression-popup/element.ts";
import { expressionType, fixedValueType } from "../expression-popup/expression-form.tsx";
import { cellText, isEditable, isExpression, isValidCell, operatorOf } from "../model/cells.ts";
import type { ColumnDefinition } from "../model/columns.ts";
import type { RuleRecord } from "../model/decision-table-json.ts";
import { isListOperator } from "../model/value-rules.ts";
import type { CellDraft } from "./cell-draft.ts";
import { CellEditor } from "./cell-editor.tsx";
import type { GridStore } from "./grid-store.ts";
import { coversColumn, headerColumn, type NormalizedRange } from "./selection.ts";
import { rowHeight } from "./visible-rows.ts";

interface Props {
  readonly grid: GridStore;
  readonly row: number;
  readonly rule: RuleRecord;
  readonly definitions: readonly ColumnDefinition[];
  /** A new value closes the popups, whose cells may belong to another rule by then. */
  readonly structure: number;
  /** The selected ranges that cover this row. */
  readonly ranges: readonly NormalizedRange[] | undefined;
  readonly currentColumn: number | undefined;
  readonly draft: CellDraft | undefined;
  readonly popoverConfig: ExpressionPopoverConfig | undefined;
}

interface CellProps extends Props {
  readonly col: number;
  readonly definition: ColumnDefinition;
}

/** This many characters fit into every cell. */
const shortText = 8;

const popupTypes = JSON.stringify([fixedValueType, expressionType]);

export const RuleRow = memo(function RuleRow(props: Props) {
  const { row, definitions, ranges, currentColumn } = props;
  return (
    <tr
      className={classNames(currentColumn !== undefined && "dg-highlight")}
      style={{ top: row * rowHeight }}
      aria-rowindex={row + 3}
    >
      <th
        scope="row"
        className={classNames(ranges && "dg-highlight")}
        tabIndex={0}
        aria-haspopup="menu"
        data-row={row}
        data-col={headerColumn}
      >
        {row + 1}
      </th>
      {definitions.map((definition, col) => (
        <Cell key={definition.key} {...props} col={col} definition={definition} />
      ))}
    </tr>
  );
});

function Cell(props: CellProps) {
  const { grid, row, col, rule, definition, ranges, currentColumn, draft } = props;
  const { key, choices, dateFormat, width, ref } = definition;
  const text = cellText(rule, key);
  const isOperator = definition.expressionType === "input-operator";
  const isLocked = !isEditable(rule, definition);
  const isInvalid = !isValidCell(rule, definition);
  const hasPicker = dateFormat !== undefined && !isListOperator(operatorOf(rule, ref));
  return (
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: in a grid, this is a gridcell
    <td
      className={classNames(
        isOperator ? "input-operator-cell" : definition.expressionType,
        !isOperator && (choices ? "custom-dropdown" : "main-expression-div"),
        dateFormat && "date-cell",
        isLocked && "custom-expression-operator",
        col === currentColumn && "current",
      )}
      style={{ width }}
      title={
        isInvalid
          ? `${text}\n${choices ? "This isn't one of the choices." : `This is no value of the type ${ref.type}.${ref.type === "duration" ? " Write 4 hours as PT4H, and 2 days as P2D." : ""} For a range or a formula, press Alt+Enter and choose Expression.`}`
          : text || undefined
      }
      tabIndex={-1}
      aria-selected={ranges?.some((range) => coversColumn(range, col)) ?? false}
      aria-invalid={isInvalid}
      aria-readonly={isLocked}
      data-row={row}
      data-col={col}
    >
      {choices ? (
        <>
          <CellText text={text} />
          {!isLocked && <i className="custom-autocomplete-arrow qv-icons qv-icon-caret" />}
        </>
      ) : (
        <ExpressionCell {...props} text={text} hasPicker={hasPicker} />
      )}
      {draft?.col === col && (
        <CellEditor grid={grid} draft={draft} definition={definition} hasPicker={hasPicker} />
      )}
    </td>
  );
}

function ExpressionCell(props: CellProps & { readonly text: string; readonly hasPicker: boolean }) {
  const { grid, row, col, rule, definition, text, hasPicker, structure } = props;
  const type = isExpression(rule, definition.ref) ? expressionType : fixedValueType;
  const listen = (popup: HTMLElement) => {
    const onClose = (event: Event) => {
      const form = (event as CustomEvent<PopupResult | null>).detail?.value;
      grid.select({ row, col });
      if (form)
        grid.updateExpressionLang({ row, col }, form.expressionVal, form.inputType === expressionType);
    };
    popup.addEventListener("onClose", onClose);
    return () => popup.removeEventListener("onClose", onClose);
  };
  return (
    <>
      {text !== "" && type === expressionType && <span className="function-sup">Expression</span>}
      <span className="function-div">
        <CellText text={text} />
        {hasPicker && (
          <i className="custom-autocomplete-arrow qv-icons qv-icon-action_calendar date-picker-icon" />
        )}
      </span>
      {/* biome-ignore lint/a11y/noAriaHiddenOnFocusable: Tab skips its button, which a reader would add to each cell's text */}
      <expression-popup
        key={`${structure} ${type} ${text}`}
        aria-hidden="true"
        ref={listen}
        id={`${definition.key}${row}${col}`}
        expression={text}
        _input-options={popupTypes}
        selected-input={type}
        popoverConfig={props.popoverConfig}
      />
    </>
  );
}

/** Each clipped text adds to the cost of every frame, so short ones aren't clipped. */
const CellText = ({ text }: { readonly text: string }) => (
  <span className={classNames("cell-text", text.length > shortText && "clipped")}>{text}</span>
);
