/** Builders with which a host makes the input of `setData`. */
import {
  type DocTypeFieldInput,
  type FieldValueInput,
  MeasurementUnit,
  type OcrCharacterInput,
  type OcrPageInput,
  type PageInput,
  type Rectangle,
  type WidgetDocumentInput,
} from "./input.ts";

/** A document type as the capture service's configuration describes it. */
export interface DocumentTypeDefinition {
  name: string;
  /** The culture in which dates and numbers are printed; by default the browser's. */
  locale?: string;
  fields: FieldDefinition[];
}

export interface FieldDefinition {
  name: string;
  /** Such as "String_v01", "AmountColumn_v01" or "Table_v01". An unknown type holds text. */
  fieldType: string;
  /** "Label", "Tool Tip", "Input Mode" and "Manual Confirmation" are read. */
  properties?: { name: string; value: string }[];
  /** A table's columns. */
  fields?: FieldDefinition[];
}

/** Published as `Morlisk.Widget.DataApi`. */
export class DataApi {
  createDocument(documentType: DocumentTypeDefinition): DataDocument {
    return new DataDocument(documentType);
  }

  convertToTC(documents: DataDocument[]): WidgetDocumentInput[] {
    return documents.map((document) => document.toInput());
  }
}

/** The recognized characters of a page, in the pixels of its image. Published as `Morlisk.Widget.OcrData`. */
export class OcrData implements OcrPageInput {
  resolution = { horizontal: 300, vertical: 300 };
  rectangle: Rectangle = { left: 0, top: 0, width: 0, height: 0 };
  characters: OcrCharacterInput[] = [];

  setImageSize(width: number, height: number, horizontal: number, vertical: number): void {
    this.rectangle = { left: 0, top: 0, width, height };
    this.resolution = { horizontal, vertical };
  }

  /** In reading order. A blank ends a word, a line feed a line. */
  addCharacter(value: string, left: number, top: number, width: number, height: number): void {
    this.characters.push({ value, rectangle: { left, top, width, height } });
  }
}

export class DataDocument {
  readonly #fields = new Map<string, DataField>();
  readonly #tables = new Map<string, DataTable>();
  readonly #pages: PageInput[] = [];

  constructor(private readonly type: DocumentTypeDefinition) {
    for (const field of type.fields) {
      if (isTable(field)) this.#tables.set(field.name, new DataTable(field.fields ?? []));
      else this.#fields.set(field.name, new DataField());
    }
  }

  getField(name: string): DataField | undefined {
    return this.#fields.get(name);
  }

  getTable(name: string): DataTable | undefined {
    return this.#tables.get(name);
  }

  addPage(): PageInput {
    const page = { imageUrl: "", thumbnailUrl: "", ocrData: null };
    this.#pages.push(page);
    return page;
  }

  toInput(): WidgetDocumentInput {
    const { name, locale, fields } = this.type;
    const nodeList = [
      ...[...this.#fields].map(([name, field]) => ({ name, isArray: false, data: [field.toInput(0)] })),
      ...[...this.#tables.values()].flatMap((table) => table.toInput()),
    ];
    return {
      measurementUnit: MeasurementUnit.TenthOfMm,
      uimData: { docType: name, nodeList },
      docType: { name, ...(locale && { locale }), fields: fields.flatMap((field) => toDocTypeFields(field)) },
      pages: this.#pages.map((page) => ({ ...page })),
    };
  }
}

/** A plain field or a table cell. */
export class DataField {
  value: unknown = "";
  #pageId = -1;
  #locationRect: Rectangle | null = null;

  /** The rectangle is in tenths of a millimeter. */
  setLocation(pageIndex: number, left: number, top: number, width: number, height: number): void {
    this.#pageId = pageIndex;
    this.#locationRect = { left, top, width, height };
  }

  toInput(arrayIndex: number): FieldValueInput {
    return { arrayIndex, value: this.value, pageId: this.#pageId, locationRect: this.#locationRect };
  }
}

export class DataTable {
  readonly #columns: Map<string, DataField[]>;

  constructor(columns: FieldDefinition[]) {
    this.#columns = new Map(columns.map(({ name }) => [name, []]));
  }

  addRow(): { getCell(name: string): DataField | undefined } {
    const row = new Map<string, DataField>();
    for (const [name, cells] of this.#columns) {
      const cell = new DataField();
      cells.push(cell);
      row.set(name, cell);
    }
    return { getCell: (name) => row.get(name) };
  }

  toInput() {
    return [...this.#columns].map(([name, cells]) => ({
      name,
      isArray: true,
      data: cells.map((cell, row) => cell.toInput(row)),
    }));
  }
}

const isTable = ({ fieldType }: FieldDefinition) => fieldType.startsWith("Table_");

/** By the field type's name without "Column" and version. */
const valueTypes: Record<string, Partial<DocTypeFieldInput>> = {
  Date: { indexFieldType: "DateTime" },
  DateTime: { indexFieldType: "DateTime" },
  Amount: { indexFieldType: "Number", indexFieldSubtype: "Amount" },
  Integer: { indexFieldType: "Number", indexFieldSubtype: "Integer" },
  Decimal: { indexFieldType: "Number", indexFieldSubtype: "Decimal" },
  Number: { indexFieldType: "Number", indexFieldSubtype: "Decimal" },
  Currency: { indexFieldSubtype: "Currency" },
};

function toDocTypeFields(field: FieldDefinition, sectionName = ""): DocTypeFieldInput[] {
  if (isTable(field)) return (field.fields ?? []).flatMap((column) => toDocTypeFields(column, field.name));
  const property = (name: string) => field.properties?.find((entry) => entry.name === name)?.value;
  const inputMode = property("Input Mode") ?? "Editable";
  return [
    {
      name: field.name,
      indexFieldType: "String",
      ...valueTypes[field.fieldType.replace(/(Column)?_v\d+$/, "")],
      isArray: sectionName !== "",
      sectionName,
      isReadOnly: !inputMode.startsWith("Editable"),
      isRequired: inputMode.endsWith("/ Required"),
      confirmKind: /empty/i.test(property("Manual Confirmation") ?? "") ? "ConfirmOnEmpty" : "NeverConfirm",
      uiControlInfo: { labelText: property("Label") ?? field.name, tooltip: property("Tool Tip") ?? "" },
    },
  ];
}
