import { type JsonRecord, readList, readRecord } from "#base/json";
import { assignFromJson, copyToJson, JsonTarget } from "../base/json.ts";
import { NotifyingObject } from "../base/notifications.ts";
import { ObservableList } from "../base/observable-list.ts";
import type { CaptureDocument } from "./capture-document.ts";
import type { DocTypeField } from "./doc-type-field.ts";
import { type FieldChoice, readChoices } from "./field-control-info.ts";
import { type BusinessEntityKind, FieldError, IndexFieldType, isEmptyValue } from "./field-kinds.ts";
import { PageRectangle } from "./page-rectangle.ts";

/** One row of a field. It notifies "value" and "mustConfirm". */
export class DocumentFieldValue extends NotifyingObject {
  arrayIndex = 0;
  /** The id of the page node; -1 for none. */
  pageId = -1;
  /** In page coordinates; empty for none. */
  locationRect = new PageRectangle();
  fieldError: FieldError | null = null;
  choices: FieldChoice[] = [];
  /** Further places that belong to the value, such as the other boxes of a check box list. */
  associatedFields: DocumentFieldValue[] = [];
  #value: unknown = "";
  #mustConfirm = false;

  /** Reads JSON, or copies another row. */
  constructor(source?: unknown, target?: JsonTarget) {
    super();
    if (source) this.fromJson(source instanceof DocumentFieldValue ? source.toJson(target) : source, target);
  }

  get value(): unknown {
    return this.#value;
  }

  /** Notifies also when the value stays: the same text may have been picked in another place. */
  set value(value: unknown) {
    const old = this.#value;
    this.#value = value;
    this.notify("value", old, value);
  }

  get mustConfirm(): boolean {
    return this.#mustConfirm;
  }

  set mustConfirm(mustConfirm: boolean) {
    if (Boolean(mustConfirm) === this.#mustConfirm) return;
    this.#mustConfirm = !this.#mustConfirm;
    this.notify("mustConfirm", !this.#mustConfirm, this.#mustConfirm);
  }

  get hasError(): boolean {
    return Boolean(this.fieldError?.message || this.fieldError?.errorCode);
  }

  get hasIssue(): boolean {
    return this.hasError || this.mustConfirm;
  }

  override toJson(target?: JsonTarget): JsonRecord {
    return {
      ...super.toJson(target),
      locationRect: this.locationRect.isEmpty ? null : this.locationRect.toJson(),
    };
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    const { pageId, locationRect, fieldError, choices, associatedFields } = readRecord(json);
    this.pageId = Number(pageId ?? -1);
    this.locationRect = new PageRectangle(locationRect);
    this.fieldError = fieldError ? new FieldError(fieldError) : null;
    this.choices = readChoices(choices);
    this.associatedFields = readList(associatedFields).map((entry) => new DocumentFieldValue(entry, target));
    return assignFromJson(json, this, target, ["arrayIndex", "mustConfirm", "value"]);
  }
}

const fieldKeys = ["name", "isArray", "indexFieldType", "subtype", "data"];

/** One field of a document: a plain field has one row, a table column any number. It notifies "data". */
export class DocumentField extends NotifyingObject {
  name = "";
  isArray = false;
  indexFieldType: IndexFieldType = IndexFieldType.String;
  /** Set for a field that is filled from a business entity. */
  subtype: BusinessEntityKind | undefined;
  readonly data = new ObservableList(DocumentFieldValue);
  docTypeField: DocTypeField | undefined;
  document: CaptureDocument | undefined;
  /** The service sends more keys than the model knows, such as labels; they are written back as they came. */
  #otherKeys: JsonRecord = {};

  constructor(json?: unknown, target?: JsonTarget) {
    super();
    this.data.changed.subscribe(() => {
      for (const [index, row] of [...this.data].entries()) row.arrayIndex = index;
      this.notify("data", this.data, this.data);
    });
    this.fromJson(json, target);
  }

  /** The first row. */
  get value(): DocumentFieldValue | undefined {
    return this.data.get(0);
  }

  get isDefaultOrEmpty(): boolean {
    return [...this.data].every(({ value }) => isEmptyValue(value) || value === false);
  }

  get isCheckboxField(): boolean {
    return this.subtype === "RuoCheckboxList" || this.subtype === "RuoCheckboxSingle";
  }

  get isBusinessEntityField(): boolean {
    return this.isCheckboxField || this.subtype === "RuoAddressBlock";
  }

  /** "Vendor" for the address field "Vendor_City"; "" for a field that is no part of an address block. */
  get addressBlockName(): string {
    return this.subtype === "RuoAddressBlock" ? this.name.replace(/_[^_]*$/, "") : "";
  }

  /** Appends empty rows until there are `count`. */
  padRows(count: number): void {
    this.data.addRange(Array.from({ length: count - this.data.length }, () => new DocumentFieldValue()));
  }

  /** Takes copies of the other field's rows, unless it is empty. With `append`, a column keeps its own rows. */
  mergeField(other: DocumentField, append = false): void {
    if (this.isArray ? other.data.length === 0 : isEmptyValue(other.value?.value)) return;
    const rows = [...other.data].map((row) => new DocumentFieldValue(row, JsonTarget.CreateCopy));
    if (!(append && this.isArray)) this.data.clear();
    this.data.addRange(rows);
  }

  override toJson(target?: JsonTarget): JsonRecord {
    return copyToJson(this, copyToJson(this.#otherKeys, {}), target, fieldKeys);
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    const { data, ...others } = readRecord(json);
    this.#otherKeys = others;
    assignFromJson({ ...others, data: readList(data) }, this, target, fieldKeys);
    if (!this.isArray) this.padRows(1);
    return this;
  }
}
