/** The columns of a table: which controls can become one, and how the columns share the width. */
import { ControlConfigBuilder, ControlTypeMapper, type DesignControl } from "#forms/definition";
import { joinPath, parentPath } from "#forms/protocol";
import { type ColumnWidth, calculateColumnWidths, removeColumn } from "../../layout/index.ts";
import type { ContextWith, ItemManagerHelper } from "../../services/index.ts";
import { recordOrder } from "./panes.ts";

const { getDeleteColumnId, isDeleteColumn } = ControlConfigBuilder;

const unsupportedChildControls = [
  ...["action-bar", "separator", "button", "table", "accordion", "control-container", "section", "iframe"],
  ...["tabs", "h-flex", "v-flex", "upload", "responsive-form-grid"],
];
/**
 * `addColumns` gives columns of these types neither a property path nor the read-only state of the
 * table.
 */
const typesWithoutProperty = ["label", "link", "image-button", "image"];

/**
 * Widths are stored as text; a missing or non-numeric one counts as 0.
 */
export const toColumnWidth = ({ id, runtime }: DesignControl): ColumnWidth => ({
  id,
  width: Number(runtime.width?.value) || 0,
});

export const isShown = ({ runtime }: DesignControl): boolean => runtime.isHidden !== true;

/** A table's children by their role. `columns` includes the hidden ones. */
export function getTableParts(helper: ItemManagerHelper, table: DesignControl) {
  const children = helper
    .getConfigsByParentId(table.id)
    .filter(({ runtime }) => runtime.type !== "pagination");
  return {
    columns: children.filter((child) => child.runtime.type !== "table" && !isDeleteColumn(child)),
    deleteColumn: children.find(isDeleteColumn),
    nestedTable: children.find(({ runtime }) => runtime.type === "table"),
  };
}

/** Only a control that isn't placed yet, and whose property, if the model has it, belongs to the table's rows. */
export function canBeColumn(
  context: ContextWith<"itemManagerHelper" | "formClientAPIService">,
  table: DesignControl,
  control: DesignControl,
): boolean {
  const { type, schemaId, propertyPath } = control.runtime;
  // An empty parent id counts as not placed.
  const isPlaced = Boolean(context.itemManagerHelper.getConfig(control.id)?.runtime.parentId);
  if (isPlaced || unsupportedChildControls.includes(type)) return false;
  // A bound control must lie directly in the rows: for a table at "orders", "orders.a" passes and
  // "orders.x.a" doesn't.
  if (schemaId) return parentPath(propertyPath) === table.runtime.propertyPath;
  // An unbound control is refused when the model already has a row property of its name; one
  // without a path is accepted.
  const rowProperty = joinPath(table.runtime.propertyPath, propertyPath);
  return !propertyPath || !context.formClientAPIService.getSchemaPropertyObject(rowProperty);
}

/** Appends the controls. One that only the form knows gets a property of the table's rows. */
export async function addColumns(
  context: ContextWith<"itemManagerHelper" | "formSchemaManager">,
  table: DesignControl,
  controls: readonly DesignControl[],
  transactionId: string,
): Promise<void> {
  const helper = context.itemManagerHelper;
  // One control after the other: the next round reads the columns again and must find the previous
  // one among them, or two controls could get the same path and index.
  for (const control of controls) {
    const { id, runtime } = control;
    const change = (path: string, value: unknown) => helper.change(path, value, id, transactionId);
    const { columns } = getTableParts(helper, table);
    if (!runtime.schemaId && !typesWithoutProperty.includes(runtime.type)) {
      const name = ControlTypeMapper.getPropertyNameFromPropertyPath(runtime.propertyPath) || "column_1";
      const propertyPath = ensureUniquePropertyPathForUnboundColumn(context, table, columns, name);
      // A pasted control keeps its options and constraints.
      const column = { ...control, runtime: { ...runtime, propertyPath } };
      // Has to run before the path changes, while `control` still names the property to copy from.
      context.formSchemaManager.copyProperty(control, column);
      await change("runtime.propertyPath", propertyPath);
      await change("runtime.readOnly", table.runtime.readOnly);
    }
    // The new control goes last, and has its index before it becomes a child of the table.
    await recordOrder(helper, [...columns, control], 0, transactionId);
    await helper.setParentId(id, table.id, transactionId);
  }
}

/** Brings widths, order and the delete column into line, after a column has come or gone. */
export async function layOutColumns(
  context: ContextWith<"itemManagerHelper" | "availableComponents">,
  table: DesignControl,
  transactionId: string,
  { added = [], removed = [] }: { added?: readonly DesignControl[]; removed?: readonly DesignControl[] } = {},
): Promise<void> {
  const helper = context.itemManagerHelper;
  const { columns, deleteColumn = addModelsForDeleteColumn(context, table) } = getTableParts(helper, table);
  const showsDeleteColumn = columns.length > 0 && table.runtime.table?.allowAdd === true;
  // Leaves room for the delete column: at a width of 10 the others share 90.
  const total = 100 - (showsDeleteColumn ? toColumnWidth(deleteColumn).width : 0);
  const position = ({ runtime }: DesignControl) => Number(runtime.panelIndex) || 0;
  // A removed column is no longer a child, so it is put back at its old index for the calculation.
  // `removeColumn` needs it between its neighbors to share out its width: with 50, 30 and 20,
  // removing the middle one gives 65 and 35.
  const before = [...columns.filter(isShown), ...removed].sort((a, b) => position(a) - position(b));
  const remaining = removed.reduce((widths, { id }) => removeColumn(widths, id), before.map(toColumnWidth));
  const newIds = added.map(({ id }) => id);
  // Hidden columns get an index as well, and the delete column comes last. Its visibility is
  // written just when it differs, so an unchanged one adds nothing to the transaction.
  await Promise.all([
    recordColumnWidths(helper, calculateColumnWidths(remaining, newIds, total), transactionId),
    recordOrder(helper, [...columns, deleteColumn], 0, transactionId),
    isShown(deleteColumn) !== showsDeleteColumn &&
      helper.change("runtime.isHidden", !showsDeleteColumn, deleteColumn.id, transactionId),
  ]);
}

export async function recordColumnWidths(
  helper: ItemManagerHelper,
  columns: readonly ColumnWidth[],
  transactionId: string,
): Promise<void> {
  // Four decimals at most, without trailing zeros: 100 / 3 becomes "33.3333" and 37.5 stays
  // "37.5".
  const toText = (width: number) => String(Number(width.toFixed(4)));
  await Promise.all(
    columns.map(({ id, width }) => helper.change("runtime.width.value", toText(width), id, transactionId)),
  );
}

/** Hidden at first, and outside the history. */
function addModelsForDeleteColumn(
  { availableComponents }: ContextWith<"availableComponents">,
  table: DesignControl,
): DesignControl {
  const column = availableComponents.getConfigForDeleteColumn(getDeleteColumnId(table.id), table.id);
  column.runtime.isHidden = true;
  availableComponents.setConfig(column).addModelToItemState();
  // Not awaited, so the column may be returned before its texts have arrived.
  void availableComponents.setLocalizationsForDeleteColumn(column.id);
  return column;
}

function ensureUniquePropertyPathForUnboundColumn(
  context: ContextWith<"formSchemaManager">,
  table: DesignControl,
  columns: DesignControl[],
  name: string,
) {
  const isTaken = (path: string) =>
    columns.some(({ runtime }) => runtime.propertyPath === path) ||
    context.formSchemaManager.isPropertyNameInUse(path);
  let path = joinPath(table.runtime.propertyPath, name);
  // Replaces an earlier number instead of adding a second one: "orders.a" becomes "orders.a_1",
  // then "orders.a_2". The fallback "column_1" comes out unchanged in the first round and turns
  // into "column_2" in the next.
  for (let number = 1; isTaken(path); number++) path = `${path.replace(/_\d+$/, "")}_${number}`;
  return path;
}
