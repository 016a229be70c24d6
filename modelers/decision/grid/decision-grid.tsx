import {
  type CSSProperties,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from "react";
import { classNames } from "#base/class-names";
import type { DecisionChange } from "../changes.ts";
import type { DecisionModelerConfig } from "../configuration.ts";
import { EditHeaderComponent } from "../dialogs/column-dialog.tsx";
import { ExpressionPopupElement } from "../expression-popup/element.ts";
import type { Model } from "../model/model.ts";
import { connectGridEvents } from "./grid-events.ts";
import { GridHeader } from "./grid-header.tsx";
import { GridStore } from "./grid-store.ts";
import { RuleRow } from "./rule-row.tsx";
import { coversRow, type Position } from "./selection.ts";
import { rowHeight, useDrawnRows } from "./visible-rows.ts";

interface Props {
  /** Another model needs another React key. */
  readonly model: Model;
  readonly configuration: DecisionModelerConfig;
  onChange(change: DecisionChange): void;
}

/** The table as a spreadsheet. Only the rules near the view are drawn, and an edit redraws only its own rule. */
export function DecisionGridComponent({ model, configuration, onChange }: Props) {
  const [grid] = useState(() => new GridStore(model, onChange));
  const { selection, draft, dialog, focus, structure } = useSyncExternalStore(
    grid.subscribe,
    () => grid.state,
  );
  const area = useRef<HTMLDivElement>(null);
  const latestConfiguration = useRef(configuration);
  // Tab moves the focus between the rule numbers without the store.
  const [focusedRow, setFocusedRow] = useState<number>();
  // What is typed in an expression popup goes with its row.
  const [typedRow, setTypedRow] = useState<number>();
  const rules = model.getTableRowData();
  const rows = useDrawnRows(area, rules.length, [focus?.row, focusedRow, typedRow, selection?.anchor.row]);

  useEffect(() => {
    latestConfiguration.current = configuration;
  });
  useLayoutEffect(
    () =>
      area.current ? connectGridEvents(area.current, grid, () => latestConfiguration.current) : undefined,
    [grid],
  );
  useLayoutEffect(() => {
    // An open editor keeps the focus.
    if (focus && area.current && !grid.state.draft) focusCell(area.current, focus);
  }, [grid, focus]);
  const isEditing = draft !== undefined;
  useLayoutEffect(() => {
    // An editor that was removed while it had the focus leaves it to its cell.
    const cell = grid.state.selection?.anchor;
    if (!isEditing && cell && area.current && document.activeElement === document.body)
      focusCell(area.current, cell);
  }, [grid, isEditing]);

  const style = {
    "--row-height": `${rowHeight}px`,
    "--rows": rules.length,
    "--columns": model.columnDefinitions.length,
  } as CSSProperties;
  return (
    <div className="decision-grid-container">
      <div ref={area} className="decision-grid" style={style}>
        <table
          // biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: a table with this role is the standard form of a data grid
          role="grid"
          className={classNames(selection?.origin === "rows" && "dg-selection-rows")}
          aria-label="Decision table"
          aria-description="Alt+Enter edits a cell as value or expression"
          aria-rowcount={rules.length + 2}
          aria-multiselectable
        >
          <GridHeader definitions={model.columnDefinitions} selection={selection} />
          <tbody
            onFocus={({ target }) => target.dataset.row && setFocusedRow(Number(target.dataset.row))}
            onInput={({ target }) =>
              target instanceof ExpressionPopupElement &&
              setTypedRow(Number(target.closest("td")?.dataset.row))
            }
          >
            {rows.map((row) => {
              const rule = rules[row];
              const ranges = selection?.ranges.filter((range) => coversRow(range, row));
              return (
                rule && (
                  <RuleRow
                    key={row}
                    grid={grid}
                    row={row}
                    rule={rule}
                    definitions={model.columnDefinitions}
                    structure={structure}
                    ranges={ranges?.length ? ranges : undefined}
                    currentColumn={
                      selection?.origin === "cells" && selection.anchor.row === row
                        ? selection.anchor.col
                        : undefined
                    }
                    draft={draft?.row === row ? draft : undefined}
                    popoverConfig={configuration.expressionPopoverConfig}
                  />
                )
              );
            })}
          </tbody>
        </table>
      </div>
      {dialog && <EditHeaderComponent {...dialog} />}
    </div>
  );
}

function focusCell(area: HTMLElement, { row, col }: Position): void {
  const cell = area.querySelector<HTMLElement>(`[data-row="${row}"][data-col="${col}"]`);
  if (!cell) return;
  ((row < 0 && cell.querySelector("button")) || cell).focus({ preventScroll: true });
  // The headers stick, and would drag the view along their sticky axis.
  const { scrollTop, scrollLeft } = area;
  cell.scrollIntoView({ block: "nearest", inline: "nearest" });
  if (row < 0) area.scrollTop = scrollTop;
  if (col < 0) area.scrollLeft = scrollLeft;
}
