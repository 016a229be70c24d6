import type { Icon } from "@phosphor-icons/react";
import { tokens } from "#shell/theme";

interface ListActionBase {
  id: string;
  label: string;
  icon: Icon;
  /** main: the one filled button of the bar; danger: deletes or ends something; success: brings something in. */
  tone?: "main" | "danger" | "success";
}

/** A button above the list. */
export interface ToolbarAction extends ListActionBase {
  place: "toolbar";
  show?(): boolean;
  /** Why the action can't run now; undefined while it can. */
  off?(): string | undefined;
  /** The button is busy until the promise settles. */
  run(): unknown;
  /** What else the same button does, in a menu at its side. */
  choices?: readonly ToolbarAction[];
}

/** An action on one row, which becomes the selected row first. */
export interface RowAction<Row> extends ListActionBase {
  /** row: in the strip over the row as long as there is room; menu: under "More" alone. */
  place: "row" | "menu";
  show?(row: Row): boolean;
  off?(row: Row): string | undefined;
  run(row: Row): unknown;
  /** Called by a second click while the action runs. Without it the button is disabled meanwhile. */
  stop?(row: Row): void;
  /** Runs on a double click and on Enter; of several the first that the row shows. */
  opens?: boolean;
  /** A key that runs it on the focused row, such as "Delete". */
  key?: string;
  /** Draws a divider before it. */
  divider?: boolean;
}

export type ListAction<Row> = ToolbarAction | RowAction<Row>;

const isRowAction = <Row>(action: ListAction<Row>): action is RowAction<Row> => action.place !== "toolbar";

export const isToolbarAction = <Row>(action: ListAction<Row>): action is ToolbarAction =>
  action.place === "toolbar";

export const toolbarActions = <Row>(actions: readonly ListAction<Row>[]): ToolbarAction[] =>
  actions.filter(isToolbarAction).filter((action) => action.show?.() ?? true);

export interface RowActions<Row> {
  all: RowAction<Row>[];
  strip: RowAction<Row>[];
  more: RowAction<Row>[];
}

const maxStripActions = 5;

/**
 * The actions that a row offers: at most five in its strip, the others under "More".
 * @param free pixels of the row that the strip may cover
 */
export function rowActions<Row>(
  actions: readonly ListAction<Row>[],
  row: Row,
  free = Number.POSITIVE_INFINITY,
): RowActions<Row> {
  const room = Math.floor(free / tokens.height.iconButton) - 1;
  // The divider of an action that the row lacks stands before the next one.
  let hasDivider = false;
  const shown = actions.filter(isRowAction).flatMap((action) => {
    hasDivider ||= action.divider === true;
    if (action.show?.(row) === false) return [];
    const divider = hasDivider;
    hasDivider = false;
    return [{ ...action, divider }];
  });
  const strip = shown
    .filter((action) => action.place === "row")
    .slice(0, Math.max(Math.min(room, maxStripActions), 0));
  const more = shown.filter((action) => !strip.includes(action));
  return { all: [...strip, ...more], strip, more };
}
