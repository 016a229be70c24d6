/*
 * Keeps the document types of one contract, with what was learned about each, and turns a type
 * into the flat field definitions that extraction works with. A request body passes through
 * `readField`, which checks field types against the known ids, and is stored only once its names
 * and tables have been checked too. Built-in types have the same structure as saved ones, so
 * `definitionsOf` treats both alike. Types and lessons lie in two collections keyed by the type's
 * name, so saving a type again leaves its lessons in place.
 */
import {
  asFields,
  type Collection,
  type Fields,
  malformed,
  optionalList,
  requireText,
  type Store,
} from "#sandbox/kernel";
import type { FieldDefinition, Learned, ValueType } from "./extraction/model.ts";

export interface DocumentType {
  name: string;
  fields: TypeField[];
}

interface TypeField {
  name: string;
  fieldType: string;
  properties: { name: string; value: unknown }[];
  /** The columns of a table. */
  fields?: TypeField[];
}

const TABLE = "Table_v01";

/** An amount is a number that may be printed with its currency. */
const valueTypes: Record<string, ValueType> = {
  String: "String",
  Number: "Number",
  Amount: "Number",
  DateTime: "DateTime",
};

/**
 * Each value type gives a plain id and a column id: `Amount` becomes `Amount_v01` and
 * `AmountColumn_v01`, both indexed as `Number`.
 */
export const fieldTypes = [
  ...Object.entries(valueTypes).flatMap(([name, indexFieldType]) => [
    { id: `${name}_v01`, name, indexFieldType, isColumn: false },
    { id: `${name}Column_v01`, name: `${name} column`, indexFieldType, isColumn: true },
  ]),
  { id: TABLE, name: "Table", indexFieldType: "Control" as const, isColumn: false },
];

/**
 * The calls to `field` work here because function declarations are hoisted; `TABLE` is a constant
 * and has to stand above.
 */
const builtInTypes: DocumentType[] = [
  {
    name: "Invoice",
    fields: [
      field("Supplier", "String_v01"),
      field("InvoiceNumber", "String_v01", true),
      field("InvoiceDate", "DateTime_v01", true),
      field("Currency", "String_v01"),
      field("NetAmount", "Amount_v01"),
      field("TaxAmount", "Amount_v01"),
      field("TotalAmount", "Amount_v01", true),
      {
        ...field("LineItems", TABLE),
        fields: [
          field("Description", "StringColumn_v01"),
          field("Quantity", "NumberColumn_v01"),
          field("UnitPrice", "AmountColumn_v01"),
          field("Amount", "AmountColumn_v01"),
        ],
      },
    ],
  },
  {
    name: "Policy",
    fields: [
      field("PolicyNumber", "String_v01", true),
      field("Holder", "String_v01"),
      field("Premium", "Amount_v01"),
      field("Starts", "DateTime_v01"),
      field("Ends", "DateTime_v01"),
    ],
  },
];

/** A subscription's document types, and what has been learned about each. A saved type replaces a built-in one. */
export class DocumentTypes {
  readonly #saved: Collection<DocumentType>;
  readonly #learned: Collection<Learned>;

  constructor(store: Store, contractId: string) {
    this.#saved = store.collection(`capture/${contractId}/document-types`);
    this.#learned = store.collection(`capture/${contractId}/lessons`);
  }

  list(): DocumentType[] {
    // Built-in types come first, without those whose exact name has been saved.
    return [...builtInTypes.filter(({ name }) => !this.#saved.get(name)), ...this.#saved.values()];
  }

  save(body: Fields): DocumentType {
    const type = { name: requireText(body, "name"), fields: optionalList(body, "fields").map(readField) };
    // Plain fields and columns share one set of names, because extraction returns its values by
    // name alone. A plain `Amount` beside a column `Amount` is therefore refused, while the
    // table's own name is not compared.
    const names = definitionsOf(type).map(({ name }) => name);
    const repeated = names.find((name, index) => names.indexOf(name) !== index);
    if (repeated) throw malformed(`Two fields have the name ${repeated}`);
    // An empty column list is still truthy, so a table without columns counts as a table here.
    if (type.fields.filter(({ fields }) => fields).length > 1)
      throw malformed("The sandbox supports one table for each type");
    this.#saved.put(type.name, type);
    return type;
  }

  learned({ name }: DocumentType): Learned {
    return this.#learned.get(name) ?? { examples: [] };
  }

  keepLearned({ name }: DocumentType, learned: Learned): void {
    this.#learned.put(name, learned);
  }
}

/** The type's plain fields and columns. */
export function definitionsOf({ fields }: DocumentType): FieldDefinition[] {
  // The cast holds because a table carries a `fields` list and is replaced by its columns, so its
  // `Control` type never gets here. A table with an empty list yields no definitions.
  const define = ({ name, fieldType, properties }: TypeField, isColumn: boolean): FieldDefinition => {
    const property = (wanted: string) => properties.find(({ name }) => name === wanted)?.value;
    return {
      name,
      label: String(property("Label") || name),
      valueType: fieldTypes.find(({ id }) => id === fieldType)?.indexFieldType as ValueType,
      isColumn,
      isRequired: property("Input Mode") === "Editable / Required",
    };
  };
  return fields.flatMap(
    (field) => field.fields?.map((column) => define(column, true)) ?? define(field, false),
  );
}

function field(name: string, fieldType: string, isRequired = false): TypeField {
  // The label splits the name at capitals that follow a small letter: `InvoiceNumber` becomes
  // "Invoice number".
  const properties = [
    { name: "Label", value: name.replace(/(?<=[a-z])[A-Z]/g, (initial) => ` ${initial.toLowerCase()}`) },
    { name: "Input Mode", value: isRequired ? "Editable / Required" : "Editable / Not Required" },
  ];
  return { name, fieldType, properties };
}

function readField(given: unknown): TypeField {
  const fields = asFields(given, "A field");
  const fieldType = requireText(fields, "fieldType");
  if (!fieldTypes.some(({ id }) => id === fieldType)) throw malformed(`There is no field type ${fieldType}`);
  // Columns are read by this same function, so they meet the same checks. Just a table gets a
  // `fields` list, which is how the next line recognises a nested one, even if it is empty.
  const columns = fieldType === TABLE ? optionalList(fields, "fields").map(readField) : undefined;
  if (columns?.some((column) => column.fields)) throw malformed("A table can't hold a table");
  return {
    name: requireText(fields, "name"),
    fieldType,
    properties: optionalList(fields, "properties").map((entry) => {
      const property = asFields(entry, "A property");
      return { name: requireText(property, "name"), value: property.value };
    }),
    ...(columns && { fields: columns }),
  };
}
