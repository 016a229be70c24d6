/** Reads and records where controls stand on their grids, and how many columns the grids have. */
import { ControlConfigBuilder, type DesignControl, FormsConfig } from "#forms/definition";
import {
  arrange,
  countRows,
  type GridLayout,
  keepControlWithinBoundariesOfParent,
  type Placement,
  rearrangeControls,
  stack,
} from "../../layout/index.ts";
import type { ItemManagerHelper } from "../../services/index.ts";

/** The height of a row of the canvas in pixels. */
export const { rowHeight } = ControlConfigBuilder;

const maxColumnCount = 12;
const members = ["gridRowStart", "gridColumnStart", "gridRowEnd", "gridColumnEnd"] as const;

export const isGrid = (config: DesignControl | undefined): boolean =>
  config?.runtime.type === "responsive-form-grid";

/** The properties window also stores the values that it marks as wrong. */
export function toCount(value: unknown, maximum = maxColumnCount): number | undefined {
  const count = Number(value);
  return Number.isInteger(count) && count >= 1 && count <= maximum ? count : undefined;
}

export function getGridSettings({ runtime }: DesignControl) {
  const defaults = FormsConfig.getGridConfig();
  const { gap, padding, numberOfColumns } = { ...defaults, ...runtime.grid };
  return {
    gap: Math.max(0, Number(gap) || 0),
    padding: runtime.noMargin ? 0 : Math.max(0, Number(padding) || 0),
    columns: toCount(numberOfColumns) ?? defaults.numberOfColumns,
  };
}

export function getPlacement({ id, runtime }: DesignControl): Placement {
  const stored = { id, ...FormsConfig.getGridChildConfig(), ...runtime.gridChild };
  return keepControlWithinBoundariesOfParent(stored, Number.POSITIVE_INFINITY);
}

export function getLayout(helper: ItemManagerHelper, grid: DesignControl): GridLayout {
  const placements = helper.getConfigsByParentId(grid.id).map(getPlacement);
  return { columns: getGridSettings(grid).columns, placements };
}

/**
 * For a design that is being loaded: whole numbers in each cell, a row of its own for a control without one, and in
 * each grid the columns that its container gives it.
 */
export function completePlacements(controls: readonly DesignControl[]): void {
  const toNumber = (value: unknown) => Math.max(0, Math.trunc(Number(value)) || 0);
  for (const grid of controls.filter(isGrid)) {
    const children = controls.filter(({ runtime }) => runtime.parentId === grid.id);
    for (const { gridChild } of children.map(({ runtime }) => runtime))
      if (gridChild) for (const name of members) gridChild[name] = toNumber(gridChild[name]);
    const hasCell = ({ runtime }: DesignControl) => Boolean(runtime.gridChild?.gridRowStart);
    const firstFreeRow = countRows(children.filter(hasCell).map(getPlacement)) + 1;
    const others = children.filter((child) => !hasCell(child));
    for (const [index, { id: _, ...gridChild }] of stack(others.map(getPlacement), firstFreeRow).entries())
      Object.assign(others[index]?.runtime ?? {}, { gridChild });

    const columns = getColumnOverrideFromParent(controls, grid);
    if (!columns || columns === getGridSettings(grid).columns) continue;
    grid.runtime.grid = { ...FormsConfig.getGridConfig(), ...grid.runtime.grid, numberOfColumns: columns };
    for (const { id, ...gridChild } of rearrangeControls({
      columns,
      placements: children.map(getPlacement),
    }))
      Object.assign(children.find((child) => child.id === id)?.runtime ?? {}, { gridChild });
  }
}

/** The count of a grid's pane, or else of the container around that, unless they match their parents. */
function getColumnOverrideFromParent(controls: readonly DesignControl[], grid: DesignControl) {
  const parentOf = (child?: DesignControl) => controls.find(({ id }) => id === child?.runtime.parentId);
  const pane = parentOf(grid);
  if (pane?.runtime.type !== "form-container") return undefined;
  const container = [pane, parentOf(pane)].find(
    (candidate) => candidate?.designer.grid?.inheritParentColumnCount === false,
  );
  return toCount(container?.designer.grid?.numberOfColumns);
}

/** Stores all places at once. Containers whose width has changed then follow with their column counts. */
export async function recordPlacements(
  helper: ItemManagerHelper,
  placements: readonly Placement[],
  transactionId: string,
): Promise<void> {
  const changes = placements.flatMap((placement) => {
    const config = helper.getConfig(placement.id);
    const changed = config
      ? members.filter((name) => config.runtime.gridChild?.[name] !== placement[name])
      : [];
    const recorded = changed.map((name) =>
      helper.change(`runtime.gridChild.${name}`, placement[name], placement.id, transactionId),
    );
    if (config && changed.includes("gridColumnEnd"))
      recorded.push(followParentColumns(helper, config, transactionId));
    return recorded;
  });
  await Promise.all(changes);
}

/** Gives a control on a grid other spans; its neighbors make room. */
export async function resizeControl(
  helper: ItemManagerHelper,
  config: DesignControl,
  spans: Partial<Pick<Placement, "gridRowEnd" | "gridColumnEnd">>,
  transactionId: string,
): Promise<void> {
  const grid = helper.getParentConfig(config);
  if (!grid || !isGrid(grid)) return;
  const layout = getLayout(helper, grid);
  const target = keepControlWithinBoundariesOfParent({ ...getPlacement(config), ...spans }, layout.columns);
  await recordPlacements(helper, arrange(layout, { targets: [target] }), transactionId);
}

/** A container that matches its parent has as many columns as it spans, or as the container around it has. */
export async function followParentColumns(
  helper: ItemManagerHelper,
  config: DesignControl,
  transactionId: string,
): Promise<void> {
  if (!config.designer.grid?.inheritParentColumnCount) return;
  const parent = helper.getParentConfig(config);
  const count = isGrid(parent)
    ? config.runtime.gridChild?.gridColumnEnd
    : parent?.designer.grid?.numberOfColumns;
  await setNumberOfColumns(helper, config, count, transactionId);
}

/** Hands a container's column count down to its panes, or a pane's to its grid. */
export async function numberOfColumnsPropertyChanged(
  helper: ItemManagerHelper,
  config: DesignControl,
  transactionId: string,
): Promise<void> {
  const { numberOfColumns, inheritParentColumnCount } = config.designer.grid ?? {};
  const count = toCount(numberOfColumns);
  if (!count) return;
  const handDown = async (child: DesignControl) => {
    if (isGrid(child)) {
      await helper.change("runtime.grid.numberOfColumns", count, child.id, transactionId);
      return fitChildren(helper, child, transactionId);
    }
    // Panes have the flag of their container, unless the user gave one a count of its own.
    const hasOwnCount = inheritParentColumnCount && child.designer.grid?.inheritParentColumnCount === false;
    if (child.runtime.type === "form-container" && !hasOwnCount) {
      await setNumberOfColumns(helper, child, count, transactionId);
    }
  };
  await Promise.all(helper.getConfigsByParentId(config.id).map(handDown));
}

export async function inheritParentColumnCountPropertyChanged(
  helper: ItemManagerHelper,
  config: DesignControl,
  transactionId: string,
): Promise<void> {
  const inherits = config.designer.grid?.inheritParentColumnCount === true;
  await followParentColumns(helper, config, transactionId);
  for (const { id, runtime } of helper.getConfigsByParentId(config.id)) {
    if (runtime.type === "form-container") {
      await helper.change("designer.grid.inheritParentColumnCount", inherits, id, transactionId);
    }
  }
}

/** Rearranges a grid's children when one of them lies beyond its last column. */
export async function fitChildren(helper: ItemManagerHelper, grid: DesignControl, transactionId: string) {
  if (!toCount(grid.runtime.grid?.numberOfColumns)) return;
  await recordPlacements(helper, rearrangeControls(getLayout(helper, grid)), transactionId);
}

async function setNumberOfColumns(
  helper: ItemManagerHelper,
  config: DesignControl,
  count: unknown,
  transactionId: string,
): Promise<void> {
  if (!toCount(count)) return;
  await helper.change("designer.grid.numberOfColumns", Number(count), config.id, transactionId);
  // A control that is just being dropped has no element yet to react.
  await numberOfColumnsPropertyChanged(helper, config, transactionId);
}
