/** The fields of a document type, and the changes of them that keep a document's values in step. */
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { type FieldList, type Place, withColumns } from "./field-list.ts";
import type { CaptureFieldDef } from "./payloads.ts";

export interface Definitions {
  scalarFields: readonly CaptureFieldDef[];
  /** The columns of the type's table. */
  arrayFields: readonly CaptureFieldDef[];
}

export interface DefinedValues extends Definitions {
  nodes: FieldList;
  /** The type's further tables, as the service gave them. They aren't shown, and are saved unchanged. */
  otherTables: readonly JsonRecord[];
}

export const defaultTableName = "new_table_1";

const textType = "String_v01";
const textColumnType = "StringColumn_v01";

const textField = (name: string, indexFieldId: string): CaptureFieldDef => ({
  name,
  indexFieldType: "String",
  indexFieldId,
  labelText: name,
  highlightSuggestions: true,
  viewFormat: "",
  validationExpression: "",
  formattingExpression: "",
});

export const defaultField = (name = "new_field_1"): CaptureFieldDef => textField(name, textType);

export const defaultColumn = (tableName: string, name = "new_column_1"): CaptureFieldDef => ({
  ...textField(name, textColumnType),
  tableName,
});

/** "" without a table. */
export const tableNameOf = ({ arrayFields }: Definitions): string => arrayFields[0]?.tableName ?? "";

/** "Number" for "NumberColumn_v01". */
export const valueTypeOf = (fieldType: string): string => fieldType.replace(/(Column)?_v\d+$/, "");

export const isNumberField = ({ indexFieldType }: CaptureFieldDef): boolean =>
  ["Amount", "Integer", "Decimal", "Number"].includes(indexFieldType);

/** The names of a table and its columns. */
const namesIn = (table: JsonRecord): string[] =>
  [table, ...readList(table.fields).map(readRecord)].map(({ name }) => readText(name));

/** The names that a new field, column or table can't have. */
export const takenNames = (values: Omit<DefinedValues, "nodes">): string[] => [
  ...[...values.scalarFields, ...values.arrayFields].map(({ name }) => name),
  tableNameOf(values),
  ...values.otherTables.flatMap(namesIn),
];

/** The first name like `stem_1` that is free. */
export function freeName(stem: string, values: DefinedValues): string {
  const taken = new Set(takenNames(values));
  let number = 1;
  while (taken.has(`${stem}_${number}`)) number++;
  return `${stem}_${number}`;
}

/** The definitions in a document type of the service. Of several tables, the first is shown. */
function readDefinitions(documentType: JsonRecord): Omit<DefinedValues, "nodes"> {
  const fields = readList(documentType.fields).map(readRecord);
  const isTable = ({ fieldType }: JsonRecord) => readText(fieldType).startsWith("Table_");
  const [table = {}, ...otherTables] = fields.filter(isTable);
  return {
    otherTables,
    scalarFields: fields.filter((field) => !isTable(field)).map((field) => readDefinition(field, textType)),
    arrayFields: readList(table.fields).map((column) => ({
      ...readDefinition(readRecord(column), textColumnType),
      tableName: readText(table.name),
    })),
  };
}

/** The labels of a type's fields and columns by name; none for a type that the service doesn't have. */
export function readFieldLabels(types: readonly JsonRecord[], typeName: string): Record<string, string> {
  const { scalarFields, arrayFields } = readDefinitions(types.find(({ name }) => name === typeName) ?? {});
  return Object.fromEntries(
    [...scalarFields, ...arrayFields].map(({ name, labelText }) => [name, labelText]),
  );
}

function readDefinition({ name, fieldType, properties }: JsonRecord, defaultType: string): CaptureFieldDef {
  const field = textField(readText(name), readText(fieldType) || defaultType);
  const settings = readList(properties).map(readRecord);
  const setting = (wanted: string) => readText(settings.find((property) => property.name === wanted)?.value);
  return {
    ...field,
    indexFieldType: valueTypeOf(field.indexFieldId),
    labelText: setting("Label") || field.name,
    isRequired: setting("Input Mode").endsWith("/ Required"),
  };
}

/** The definitions of a document's type, and text fields for the values that the type doesn't describe. */
export function definitionsFor(nodes: FieldList, type: JsonRecord = {}): Omit<DefinedValues, "nodes"> {
  const { scalarFields, arrayFields, otherTables } = readDefinitions(type);
  const fields = readList(type.fields).map(readRecord);
  const columns = fields.flatMap((table) => readList(table.fields).map(readRecord));
  const described = new Set([...fields, ...columns].map(({ name }) => name));
  const others = nodes.filter(({ name }) => !described.has(name));
  const tableName = arrayFields[0]?.tableName ?? defaultTableName;
  return {
    otherTables,
    scalarFields: [
      ...scalarFields,
      ...others.filter(({ isArray }) => !isArray).map(({ name }) => defaultField(name)),
    ],
    arrayFields: [
      ...arrayFields,
      ...others.filter(({ isArray }) => isArray).map(({ name }) => defaultColumn(tableName, name)),
    ],
  };
}

/** Changes the definition at `index`, or removes it when there are no `changes`. A negative index appends one. */
export function changeDefinition(
  values: DefinedValues,
  list: keyof Definitions,
  index: number,
  changes?: Partial<CaptureFieldDef>,
): DefinedValues {
  const definitions = values[list];
  const before = definitions[index];
  if (!before) {
    const isColumn = list === "arrayFields";
    const blank = isColumn ? defaultColumn(tableNameOf(values) || defaultTableName) : defaultField();
    const added = { ...blank, ...changes };
    const nodes = isColumn ? withColumns(values.nodes, [added.name]) : values.nodes;
    return { ...values, [list]: [...definitions, added], nodes };
  }
  const after = changes ? [{ ...before, ...changes }] : [];
  return {
    ...values,
    [list]: definitions.toSpliced(index, 1, ...after),
    nodes: values.nodes.flatMap((node) =>
      node.name === before.name ? after.map(({ name }) => ({ ...node, name })) : [node],
    ),
  };
}

/** The filled values of the fields and columns whose type has changed, but not their number. */
export function retypedPlaces(before: Definitions, after: DefinedValues): Place[] {
  const isRetyped = (list: keyof Definitions) => (definition: CaptureFieldDef, index: number) =>
    before[list].length === after[list].length &&
    before[list][index]?.indexFieldId !== definition.indexFieldId;
  const names = [
    ...after.scalarFields.filter(isRetyped("scalarFields")),
    ...after.arrayFields.filter(isRetyped("arrayFields")),
  ].map(({ name }) => name);
  return after.nodes
    .filter(({ name }) => names.includes(name))
    .flatMap(({ name, isArray, data }) =>
      data.flatMap(({ value }, row) => (value ? [{ name, row: isArray ? row : -1 }] : [])),
    );
}

/** Names the table; a type without one gets a table with one column. */
export function nameTable(values: DefinedValues, tableName: string): DefinedValues {
  if (values.arrayFields.length > 0)
    return { ...values, arrayFields: values.arrayFields.map((column) => ({ ...column, tableName })) };
  return changeDefinition(
    values,
    "arrayFields",
    -1,
    defaultColumn(tableName, freeName("new_column", values)),
  );
}

export const removeTable = (values: DefinedValues): DefinedValues => ({
  ...values,
  arrayFields: [],
  nodes: values.nodes.filter(({ isArray }) => !isArray),
});
