/** Chooses which properties of a table's rows are its columns. */
import {
  ControlConfigBuilder,
  type DesignControl,
  FormsCommon,
  findSchemaOfProperty,
  getSchemaProperties,
  isBindableName,
  isDataGrid,
  isRequired,
} from "#forms/definition";
import { type ControlDefinition, joinPath, lastSegment, parentPath, ROW_ID } from "#forms/protocol";
import { addColumns, getTableParts } from "../controls/index.ts";
import { schemaIdOf } from "../schema/index.ts";
import type { DesignerContext } from "../services/index.ts";
import { resolveStaleConstraints } from "./constraints-dialogs.ts";
import { createButton, createDraftDialog, secondary } from "./draft-dialog.ts";

/**
 * All rows have the same shape, so each entry of the draft refers to this one schema.
 */
const rowSchemaId = schemaIdOf("designer/1.0.0", "DesignerAddColumn");

/**
 * One property that can be chosen. With `id` it is a column now, with `removedId` it was one
 * before, and with neither it is known only from the schema. The form edits these objects
 * themselves, so after ok they hold the user's choices.
 */
interface ColumnRow {
  isSelected: boolean;
  name: string;
  fullPropertyPath: string;
  isHidden: boolean;
  isGrid: boolean;
  /** Of the column's control, if the table has one. */
  id?: string;
  /** Of the control that a removed column has left, which alone knows what the column was. */
  removedId?: string;
}

/** Stores the choice as one undoable change, and resolves when that is done. */
export async function openAddColumnsDialog(context: DesignerContext, table: DesignControl): Promise<void> {
  const texts = context.strings.getLocalisationsForControl("addColumnsGrid");
  const rows = getAddColumnsModel(context, table);
  // The keys are numbered, column0, column1 and so on, so a check box binds to a path such as
  // column0.isSelected, whatever characters the property's own path contains.
  const draft = Object.fromEntries(rows.map((row, index) => [`column${index}`, row]));
  const checkBox = (key: string, name: string, text: string): ControlDefinition => ({
    type: "check-box",
    id: `${key}-${name}`,
    propertyPath: `${key}.${name}`,
    label: { text, position: "row-reverse" },
  });
  // Two boxes for each row fill the two grid columns in turn, so 3 rows give 6 controls in 3 grid
  // rows. Leaving out one box would shift all that follow.
  const list = Object.entries(draft).flatMap(([key, { name }]) => [
    checkBox(key, "isSelected", name),
    checkBox(key, "isHidden", texts.isHidden),
  ]);
  // Only the two flags are bound to check boxes; the other fields of a row travel along in the
  // data.
  const flags = { isSelected: { type: "boolean" }, isHidden: { type: "boolean" } };
  const form = await createDraftDialog(context, {
    itemId: "add-columns",
    cssClass: "kzrd-add-columns-window",
    data: draft,
    schema: {
      $id: schemaIdOf("designer/1.0.0", "DesignerAddColumns"),
      type: "object",
      properties: Object.fromEntries(Object.keys(draft).map((key) => [key, { $ref: rowSchemaId }])),
    },
    additionalSchemas: [{ $id: rowSchemaId, type: "object", properties: flags }],
    controls: [
      { type: "label", label: { text: rows.length > 0 ? texts.includeInDataGrid : texts.noRecordsFound } },
      {
        type: "responsive-form-grid",
        numberOfColumns: 2,
        grid: { gap: 4, padding: 0, gridTemplateRows: `repeat(${rows.length}, auto)` },
        controls: list,
      },
    ],
    buttons: [
      createButton("ok", context.strings.getLocalisationsForControl("designerToolbox").ok),
      createButton("cancel", context.strings.getLocalisationsForControl("general").cancel, secondary),
    ],
    beforeClose(buttonId) {
      // The limit applies only to ok, so cancelling works even with several grids selected. A
      // table has room for one nested table.
      const grids = rows.filter((row) => row.isSelected && row.isGrid);
      if (buttonId === "ok" && grids.length > 1) throw new Error(texts.onlyOneGrid);
    },
  });
  // Any other way of closing leaves the design as it was, because up to here only the draft has
  // changed.
  if ((await form.open(texts.addGridColumnsTitle, "width: 520px;")) === "ok")
    await applyColumns(context, table, rows);
}

/** The table's columns in their order, then the properties of its rows that have none, then its removed columns. */
function getAddColumnsModel(context: DesignerContext, table: DesignControl): ColumnRow[] {
  const { columns, nestedTable } = getTableParts(context.itemManagerHelper, table);
  // The nested table is listed after the columns and can be deselected like them.
  const present = [...columns, ...(nestedTable ? [nestedTable] : [])].map(({ id, runtime }) => ({
    isSelected: true,
    id,
    name: getColumnName(runtime),
    fullPropertyPath: runtime.propertyPath,
    isHidden: runtime.isHidden === true,
    isGrid: runtime.type === "table",
  }));
  // Starts from the schema of a row and leaves out names that cannot be bound, the row's own id,
  // and properties that already have a column.
  const absent = getSchemaProperties(getRowSchema(context, table))
    .filter(([name]) => isBindableName(name) && name !== ROW_ID)
    .map(([name, property]) => ({
      isSelected: false,
      name: property.title ?? name,
      fullPropertyPath: joinPath(table.runtime.propertyPath, name),
      isHidden: false,
      isGrid: isDataGrid(property),
    }))
    .filter((row) => !present.some(({ fullPropertyPath }) => fullPropertyPath === row.fullPropertyPath));
  // A removed column is offered only if its property is not listed yet. Otherwise the same
  // property would appear twice, and choosing both would add two columns for it.
  const known = new Set([...present, ...absent].map(({ fullPropertyPath }) => fullPropertyPath));
  const removed = getRemovedColumns(context, table).map(
    ({ id, runtime }): ColumnRow => ({
      isSelected: false,
      removedId: id,
      name: getColumnName(runtime),
      fullPropertyPath: runtime.propertyPath,
      isHidden: runtime.isHidden === true,
      isGrid: runtime.type === "table",
    }),
  );
  return [...present, ...absent, ...removed.filter(({ fullPropertyPath }) => !known.has(fullPropertyPath))];
}

/**
 * A label counts even if its text is missing. The name then comes from the property path, not from
 * the title, and last from the display name.
 */
const getColumnName = (runtime: DesignControl["runtime"]): string =>
  (runtime.label ?? runtime.title)?.text || runtime.propertyPath || runtime.displayName;

/** Columns of properties that only the form has. Of those that had the same property, the newest counts. */
function getRemovedColumns({ itemManagerHelper: helper }: DesignerContext, table: DesignControl) {
  const gridPath = table.runtime.propertyPath;
  // Removing a column leaves its model behind without a parent. Those without a schema id cannot
  // be derived from a schema again, so their model is the only source. The parent path ties each
  // one to this table.
  const removed = FormsCommon.getAllControlModels(helper.getModels())
    .map(({ data }) => data)
    .filter(({ runtime }) => !runtime.parentId && !runtime.schemaId && runtime.propertyPath)
    .filter((column) => parentPath(column.runtime.propertyPath) === gridPath)
    .filter((column) => !ControlConfigBuilder.isDeleteColumn(column));
  // A later model replaces an earlier one with the same path, because a map keeps the last value
  // set for a key.
  return [...new Map(removed.map((column) => [column.runtime.propertyPath, column])).values()];
}

async function applyColumns(
  context: DesignerContext,
  table: DesignControl,
  rows: ColumnRow[],
): Promise<void> {
  const helper = context.itemManagerHelper;
  // Every step below shares this transaction, including the removal of constraints that refer to
  // removed columns.
  const transactionId = helper.beginTransaction();
  // Deselected rows without an id never were columns of the table, so there is nothing to remove
  // for them.
  const removed = rows.flatMap(({ id, isSelected }) => (id && !isSelected ? [id] : []));
  // Asked before the first removal, so that a refusal leaves all columns in place.
  if (!(await resolveStaleConstraints(context, removed, transactionId))) return;
  for (const id of removed) await helper.removeControl(id, transactionId);
  for (const row of rows.filter((row) => row.isSelected)) {
    // Takes the current column, else the model that a removed one left, and creates a column only
    // when there is neither. Creating one regardless would lose the settings of a removed column.
    const column =
      helper.getConfig(row.id ?? row.removedId ?? "") ?? createColumn(context, table, row.fullPropertyPath);
    // Only rows without an id need a place in the table. They are added one after another in the
    // order of the list.
    if (!row.id) await addColumns(context, table, [column], transactionId);
    // A missing setting counts as not hidden, so a row that was left alone causes no change.
    if (row.isHidden !== (column.runtime.isHidden === true))
      await helper.change("runtime.isHidden", row.isHidden, column.id, transactionId);
  }
}

/** Adds the model of a new column, which has no parent yet. A nested grid brings its own columns. */
function createColumn(context: DesignerContext, table: DesignControl, path: string): DesignControl {
  const { availableComponents: catalogue, formClientAPIService } = context;
  const row = getRowSchema(context, table);
  // A property that the schema does not know gives an empty description, so the catalogue still
  // gets an object to work from.
  const property = formClientAPIService.getSchemaPropertyObject(path) ?? {};
  const column = catalogue.getControlFromSchemaProperty(
    path,
    property,
    isRequired(row, lastSegment(path)),
    row?.$id,
  );
  // The children of a nested grid need models as well as the grid itself. Placing the column in
  // the table is left to `addColumns`.
  for (const control of [column, ...catalogue.extractChildControls(column)])
    catalogue.setConfig(control).addModelToItemState();
  return column;
}

/**
 * Finds the schema that describes one row, looking among the additional schemas too. It may find
 * none, which is why `createColumn` reads its id with a question mark.
 */
function getRowSchema({ formClientAPIService: service }: DesignerContext, { runtime }: DesignControl) {
  return findSchemaOfProperty(
    service.getSchemaPropertyObject(runtime.propertyPath),
    service.additionalSchemas,
  );
}
