/** Converts a design, a flat list of control models, into the tree of records that the form controls render. */
import { type ControlDefinition, DELETE_ACTION, joinPath } from "#forms/protocol";
import { isDeleteColumn } from "../palette/table-columns.ts";
import type { DesignControl } from "../record/design-control.ts";
import { findRootModel } from "../record/design-tree.ts";
import type { ControlModel } from "../record/form-definition.ts";
import { type ExportConfiguration, getJsonForControl } from "./control-record.ts";

export { getBuildUploadConfig, getJsonForControl, getUrlData } from "./control-record.ts";
export { getRuntimeBorderStyles, processLabelStyle } from "./styles.ts";

type Models = readonly ControlModel[];

/** The first model is the canvas. The result shares nothing with the models. */
export function convertControlsToRuntime(
  models: Models,
  configuration?: ExportConfiguration,
): ControlDefinition {
  const [canvas] = models;
  if (!canvas) throw new Error("Design is invalid");
  const record = getJsonForControl(canvas.data, configuration);
  buildJsonTree(canvas, models, record, configuration);
  // The canvas's form is rendered as the root, and only a root rearranges.
  const { rearrangeControlsForSmallScreens } = canvas.data.runtime;
  if (typeof rearrangeControlsForSmallScreens === "boolean")
    for (const form of record.controls ?? []) Object.assign(form, { rearrangeControlsForSmallScreens });
  return record;
}

/** Fills `record` with the records of everything below the container. */
export function buildJsonTree(
  { data: container }: ControlModel,
  models: Models,
  record: ControlDefinition,
  configuration?: ExportConfiguration,
): void {
  const { type, grid } = container.runtime;
  if (!container.designer.isContainer || type === "iframe") return;
  // Without the container, so that the walk ends in a damaged design that links containers in a cycle.
  const others = models.filter(({ data }) => data !== container);
  const children = findChildrenOfContainer(container, others).map((child) => {
    const childRecord = getJsonForControl(child.data, configuration);
    buildJsonTree(child, others, childRecord, configuration);
    return { control: child.data, childRecord };
  });
  if (type === "table") {
    record.columns = children
      .filter(({ control }) => control.runtime.type !== "pagination")
      .map(({ control, childRecord }) => toColumn(container, control, childRecord));
    return;
  }
  const isFlexBox = type === "h-flex" || type === "v-flex";
  record.controls = children.map(({ control, childRecord }) =>
    isFlexBox ? { ...childRecord, ...getFlexSize(control) } : childRecord,
  );
  const gridTemplateRows = buildGridTemplateRows(container, others);
  if (gridTemplateRows) record.grid = { ...grid, gridTemplateRows };
}

/** The control two levels up: for a control on a container's grid, that container. */
export function getContainer(control: DesignControl, models: Models): DesignControl | null {
  const parentOf = (child?: DesignControl) => child && findRootModel(models, child.runtime.parentId)?.data;
  return parentOf(parentOf(control)) ?? null;
}

/** Rows of one-row controls shrink to their content; all others keep the height of a canvas row. */
export function buildGridTemplateRows(grid: DesignControl, models: Models): string | null {
  if (grid.runtime.type !== "responsive-form-grid") return null;
  const compactRows = new Set<number>();
  const spannedRows = new Set<number>();
  let rowCount = 0;
  for (const { data } of findChildrenOfContainer(grid, models)) {
    const { gridRowStart = 0, gridRowEnd: span = 0 } = data.runtime.gridChild ?? {};
    const lastRow = Math.min(gridRowStart + span - 1, maxRowCount);
    rowCount = Math.max(rowCount, lastRow);
    if (span === 1 && !data.designer.isContainer) compactRows.add(gridRowStart);
    if (span > 1) for (let row = Math.max(1, gridRowStart); row <= lastRow; row++) spannedRows.add(row);
  }
  const tracks = Array.from({ length: rowCount }, (_, index) =>
    compactRows.has(index + 1) && !spannedRows.has(index + 1) ? "auto " : "minmax(52px, auto) ",
  );
  return tracks.join("") || "auto ";
}

/** The most rows that browsers give a grid. */
const maxRowCount = 10_000;

/** Columns and panes in the order of their `panelIndex`; other children in the order of the list. */
function findChildrenOfContainer(container: DesignControl, models: Models): ControlModel[] {
  const positionOf = ({ data }: ControlModel) => Number(data.runtime.panelIndex) || 0;
  return models
    .filter(({ data }) => data?.runtime?.parentId === container.id)
    .sort((a, b) => positionOf(a) - positionOf(b));
}

function toColumn(table: DesignControl, column: DesignControl, record: ControlDefinition) {
  const deletePath = joinPath(table.runtime.propertyPath, DELETE_ACTION);
  return {
    width: Number(column.runtime.width?.value),
    controlData: { ...record, isInGrid: true, ...(isDeleteColumn(column) && { propertyPath: deletePath }) },
  };
}

/** New controls have nominal widths such as 300 under the unit "%", which are no widths to apply. */
export function getFlexSize({ runtime: { width, height }, designer }: DesignControl): ControlDefinition {
  return {
    ...(width && (width.unit !== "%" || Number(width.value) <= 100) && { width: { ...width } }),
    ...(height && designer.allowHeightToBeResized && { height: { ...height } }),
  };
}
