/** A captured document as the scripts of its type see it. */
import { ZRConfig } from "../base/config.ts";
import { DateParser } from "../base/date-parser.ts";
import { ZRError } from "../base/zr-error.ts";
import type { CaptureDocument } from "./capture-document.ts";
import type { DocumentField, DocumentFieldValue } from "./document-field.ts";
import { FieldValidation } from "./field-validation.ts";
import { PageRectangle } from "./page-rectangle.ts";
import { ScriptEngine } from "./script-engine.ts";

/** One value. It stays with its row when rows are inserted or deleted around it. */
export class FieldContext {
  readonly #document: CaptureDocument;
  readonly #field: DocumentField;
  readonly #row: DocumentFieldValue;

  constructor(document: CaptureDocument, field: DocumentField, rowIndex: number) {
    const row = field.data.get(rowIndex);
    if (!row) throw new ZRError("Invalid field value");
    this.#document = document;
    this.#field = field;
    this.#row = row;
  }

  get name(): string {
    return this.#field.name;
  }

  get isArray(): boolean {
    return this.#field.isArray;
  }

  /** A number, date or boolean where the stored text reads as one. */
  get value(): unknown {
    const { value } = this.#row;
    const definition = this.#field.docTypeField;
    return typeof value === "string" && definition ? definition.parseValue(value, true) : value;
  }

  setValue(value: unknown, clearLocation = false): void {
    const row = this.#row;
    const definition = this.#field.docTypeField;
    // A script may keep a context after its row was deleted. The write then fails here instead of
    // changing a row that the field no longer holds.
    if (!this.#field.data.getByValue(row)) throw new ZRError("Invalid row");
    // The place is cleared before the value is written, so a listener to the row's "value" no
    // longer finds the old place.
    if (clearLocation) Object.assign(row, { pageId: 0, locationRect: new PageRectangle() });
    const plain = value instanceof Date ? DateParser.roundTrip.format(value) : value;
    if (definition) {
      // Only text is parsed, and strictly, unlike in the getter: without a `viewFormat`, text for
      // a number or date leaves this step unchanged. A `Date` goes on as round-trip text.
      const parsed = typeof value === "string" ? definition.parseValue(value) : plain;
      FieldValidation.parseAndValidate(parsed, definition, this.#field, row.arrayIndex);
    } else {
      row.value = plain;
    }
    this.#document.scriptChanged.next({ documentField: this.#field, index: row.arrayIndex });
  }
}

let nextContextId = 1;
/**
 * Shared by all document contexts, so a row gives the same context object however often it is
 * read. The context refers back to its row, but a weak map doesn't let that keep the row in
 * memory.
 */
const contextsByRow = new WeakMap<DocumentFieldValue, FieldContext>();

export class DocumentContext {
  /** One property for each field that holds values; a table column gives one context a row. */
  readonly fields: Readonly<Record<string, FieldContext | FieldContext[]>> = {};
  readonly #document: CaptureDocument;

  constructor(
    document: CaptureDocument,
    readonly id = nextContextId++,
  ) {
    this.#document = document;
    const valueFields = document.nodeList.filter(({ indexFieldType }) => indexFieldType !== "Control");
    // The set of names is fixed here, while each read looks up the rows anew, so inserted and
    // deleted rows show. The `Set` matters: defining the same property a second time would throw,
    // as it isn't configurable.
    for (const name of new Set(valueFields.map(({ name }) => name)))
      Object.defineProperty(this.fields, name, { enumerable: true, get: () => this.#read(name) });
  }

  get name(): string {
    return this.#document.docTypeName;
  }

  /** The text of each page. Empty when the document isn't in the active batch. */
  get ocrText(): string[] {
    // Pages are reached through the document's node in the active batch; if any link on the way is
    // missing, `node` is undefined and the list comes out empty.
    const node = ZRConfig.model?.activeSession.batch?.firstFolder?.children.getByProp(
      "document",
      this.#document,
    );
    return [...(node?.children ?? [])].map(
      ({ classifyResults }) => classifyResults?.fullPageOcrData?.text ?? "",
    );
  }

  callback<Args extends unknown[], Result>(callback: (...args: Args) => Result) {
    return ScriptEngine.createWrappedCallback(callback, this.#document, "DocumentContext.callback");
  }

  #read(name: string): FieldContext | FieldContext[] {
    const field = this.#document.getField(name);
    if (!field) return [];
    const contextOf = (row: DocumentFieldValue | undefined) => {
      if (!row) throw new ZRError("Invalid row");
      const context = contextsByRow.get(row) ?? new FieldContext(this.#document, field, row.arrayIndex);
      contextsByRow.set(row, context);
      return context;
    };
    // A column without rows gives an empty list, but a plain field without a first row throws
    // "Invalid row".
    return field.isArray ? [...field.data].map(contextOf) : contextOf(field.value);
  }
}
