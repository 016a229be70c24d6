import { toLanguageTag } from "#base/intl";
import { isRecord, type JsonRecord, readList, readRecord } from "#base/json";
import { assignFromJson, asText, copyToJson, JsonTarget } from "../base/json.ts";
import { NotifyingObject } from "../base/notifications.ts";
import { Stream, type Subscribable } from "../base/stream.ts";
import { ZRError } from "../base/zr-error.ts";
import { DocType, type DocTypeSection } from "./doc-type.ts";
import { DocumentContext } from "./document-context.ts";
import { DocumentField } from "./document-field.ts";
import { ExtractDataInfo } from "./extract-data-info.ts";
import { type FieldSelection, selectionChanged } from "./field-validation.ts";
import { ScriptEngine } from "./script-engine.ts";
import { TableSection } from "./table-section.ts";

/** Both JSON forms hold these as they are. */
const plainKeys = ["locale", "extractionId", "needsValidation", "alternativeChoices", "userReviewed"];

/** Documents of which at most one has a selection. */
export interface SelectionGroup {
  selected?: CaptureDocument;
}

/** The values of one captured document, which the service knows as UimData. It notifies "selectedField". */
export class CaptureDocument extends NotifyingObject {
  static readonly selectionChanged = selectionChanged;
  static readonly #pageGroup: SelectionGroup = {};

  /** The values of visible fields that have an issue. */
  errorCount = 0;
  locale = "";
  extractionId: string | null = null;
  needsValidation = false;
  nodeList: DocumentField[] = [];
  batchExtractDataInfo: ExtractDataInfo[] = [];
  alternativeChoices: unknown[] = [];
  /** Filled when the type is assigned. */
  visibleNodeList: DocumentField[] = [];
  wasShownInForm = false;
  userReviewed = false;
  docTypeName = "";
  flaggedReason = "";
  scriptId = 0;
  /** The values that a script has set. */
  readonly #scriptChanged = new Stream<FieldSelection>();
  #docType: DocType | undefined;
  #selectedField: FieldSelection | undefined;
  #selectionGroup = CaptureDocument.#pageGroup;
  readonly #sections = new Map<string, TableSection>();
  readonly #triggerChanged = new Stream<FieldSelection>();
  #triggerSubscriptions: (() => void)[] = [];

  /** `source` is JSON in the form of `target`, another document, or the type of a new, empty document. */
  constructor(source?: unknown, target?: JsonTarget) {
    super();
    if (source instanceof DocType) {
      const nodeList = source.fields.map(({ name, isArray, indexFieldType }) => ({
        name,
        isArray,
        indexFieldType,
      }));
      this.fromJson({ nodeList, locale: source.locale }).docType = source;
    } else {
      this.fromJson(source, target);
    }
  }

  /** The values of population-trigger fields as they change. */
  get triggerChanged(): Subscribable<FieldSelection> {
    return this.#triggerChanged;
  }

  get scriptChanged(): Stream<FieldSelection> {
    return this.#scriptChanged;
  }

  get selectedField(): FieldSelection | undefined {
    return this.#selectedField;
  }

  set selectedField(selection: FieldSelection | undefined) {
    this.select(selection);
  }

  get docType(): DocType | undefined {
    return this.#docType;
  }

  /** Links the fields to their definitions. A document that has a type name takes only a type of that name. */
  set docType(type: DocType | undefined) {
    if (type && this.docTypeName && !this.#isSameName(type.name, this.docTypeName))
      throw new ZRError("Cannot assign different document type name.");
    if (type && this.#docType && this.#isSameName(type.name, this.#docType.name)) return;
    this.#docType = type;
    this.#sections.clear();
    this.docTypeName = type?.name ?? this.docTypeName;
    for (const field of this.nodeList) field.docTypeField = type?.fieldsByName.get(field.name);
    this.visibleNodeList = this.nodeList.filter(({ docTypeField }) => docTypeField?.control.visible);
    if (type) this.countErrors();
    const triggers = type?.fields.filter(({ isPopulationTrigger }) => isPopulationTrigger) ?? [];
    this._subscribeToTriggerFields(triggers.map(({ name }) => name));
    if (type) this.#scheduleScript();
  }

  /** By default all documents of the page are one group. Each batch that is edited on its own needs another. */
  joinSelectionGroup(group: SelectionGroup): void {
    this.selectedField = undefined;
    this.#selectionGroup = group;
  }

  /**
   * Another document of the group loses its selection without a notification. `force` notifies also when field and row stay,
   * for a row that has been replaced.
   */
  select(selection: FieldSelection | undefined, force = false): void {
    const old = this.#selectedField;
    if (!force && !selectionChanged(old, selection)) return;
    if (this.#selectionGroup.selected) this.#selectionGroup.selected.#selectedField = undefined;
    this.#selectionGroup.selected = this;
    this.#selectedField = selection;
    this.notify("selectedField", old, selection);
  }

  getField(name: string): DocumentField | undefined {
    return this.nodeList.find((field) => field.name === name);
  }

  /** The document's part of a section, which is given by its definition, its name, or a selection in it. */
  getSection(section: DocTypeSection | FieldSelection | string): TableSection | undefined {
    const name =
      typeof section === "string"
        ? section
        : "documentField" in section
          ? section.documentField.docTypeField?.sectionName
          : section.name;
    const definition = name === undefined ? undefined : this.#docType?.sections.get(name);
    if (!definition) return undefined;
    const found = this.#sections.get(definition.name) ?? new TableSection(definition, this);
    this.#sections.set(definition.name, found);
    return found;
  }

  /** The table of a column; nothing for a plain field. */
  getTableSection(documentField: DocumentField): TableSection | undefined {
    return documentField.isArray ? this.getSection({ documentField, index: 0 }) : undefined;
  }

  /** Brings `errorCount` up to date and returns it. */
  countErrors(): number {
    this.errorCount = this.visibleNodeList
      .flatMap(({ data }) => [...data])
      .filter((row) => row.hasIssue).length;
    return this.errorCount;
  }

  /** Validates the visible values. An error that is there already keeps its message. */
  validateValues(): void {
    for (const { docTypeField, data } of this.visibleNodeList) {
      for (const row of data) {
        const error = docTypeField?.validateValue(row);
        if (!error) continue;
        if (!row.fieldError?.message) row.fieldError = error;
        else if (docTypeField?.indexFieldType === "DateTime" || docTypeField?.indexFieldType === "Number")
          row.fieldError.isOutOfRange = error.isOutOfRange;
      }
    }
  }

  /**
   * Takes over the values of another document of the same type. `keepFilled` spares the tables, and the filled
   * fields that extract their first value; with `appendRows` the tables keep their own rows.
   */
  merge(other: CaptureDocument | undefined, keepFilled = false, appendRows = false): void {
    if (!other) return;
    const isKept = (field: DocumentField) =>
      keepFilled && (field.isArray || (field.docTypeField?.extractFirstValue && !field.isDefaultOrEmpty));
    for (const name of this.#docType?.sections.keys() ?? []) {
      const section = this.getSection(name);
      for (const field of section?.fields.filter((field) => !isKept(field)) ?? []) {
        const match = other.nodeList.find(
          ({ name, indexFieldType, isArray }) =>
            this.#isSameName(name, field.name) &&
            indexFieldType === field.indexFieldType &&
            isArray === field.isArray,
        );
        if (match) field.mergeField(match, appendRows);
      }
      if (!keepFilled) section?.padColumns();
    }
  }

  /** `RestService` and `Storage` give the service form, which only names the type; all else the page form. */
  override toJson(target?: JsonTarget, asBatchValue = false): JsonRecord {
    const { docType, docTypeName, errorCount, wasShownInForm, selectedField, scriptId } = this;
    const json = copyToJson(this, {}, target, [...plainKeys, "batchExtractDataInfo", "flaggedReason"]);
    json.nodeList = this.nodeList
      .filter(({ docTypeField }) => docTypeField?.indexFieldType !== "Control")
      .map((field) => field.toJson(target));
    if (target !== JsonTarget.RestService && target !== JsonTarget.Storage)
      return copyToJson(
        { docType, docTypeName, errorCount, wasShownInForm, selectedField, scriptId },
        json,
        target,
      );
    return {
      ...json,
      docType: docTypeName,
      userReviewed: this.userReviewed || (asBatchValue && wasShownInForm),
    };
  }

  /** `CrossWindow` and `CreateCopy` read the page form. After the service form, the owner assigns the type. */
  override fromJson(json: unknown, target?: JsonTarget): this {
    const isPageForm = target === JsonTarget.CrossWindow || target === JsonTarget.CreateCopy;
    const source =
      json instanceof CaptureDocument
        ? json.toJson(isPageForm ? target : JsonTarget.Storage)
        : readRecord(json);
    assignFromJson(source, this, target, [...plainKeys, "wasShownInForm"]);
    this.nodeList = readList(source.nodeList).map((entry) => new DocumentField(entry, target));
    for (const field of this.nodeList) field.document = this;
    this.batchExtractDataInfo = readList(source.batchExtractDataInfo).map(
      (entry) => new ExtractDataInfo(entry, target),
    );
    this.#selectedField = undefined;
    this.docType = undefined;
    this.docTypeName = asText(isPageForm ? source.docTypeName : source.docType);
    if (isPageForm) this.#readPageForm(source, target);
    this.scriptId = ScriptEngine.attachScript(this, source.scriptId);
    this.flaggedReason = asText(source.flaggedReason);
    return this;
  }

  /** Reports changes of these fields' values on `triggerChanged`, also in rows that are added later. */
  _subscribeToTriggerFields(names: readonly string[]): void {
    for (const unsubscribe of this.#triggerSubscriptions) unsubscribe();
    const fields = names.flatMap((name) => this.getField(name) ?? []);
    this.#triggerSubscriptions = fields.flatMap((documentField) => [
      documentField.data.changed.subscribe(() => this._subscribeToTriggerFields(names)),
      ...[...documentField.data].map((row, index) =>
        row.observable.subscribe(({ notifications }) => {
          if (!notifications.some(({ property }) => property === "value")) return;
          this.#triggerChanged.next({ documentField, index });
          this.#scheduleScript();
        }),
      ),
    ]);
  }

  #scheduleScript(): void {
    ScriptEngine.schedule(this, () => new DocumentContext(this, this.scriptId));
  }

  #readPageForm({ errorCount, docType, selectedField }: JsonRecord, target: JsonTarget): void {
    this.errorCount = Number(errorCount ?? 0);
    if (isRecord(docType)) this.docType = new DocType(docType, target);
    if (!isRecord(selectedField)) return;
    const documentField = this.getField(asText(readRecord(selectedField.documentField).name));
    if (documentField) this.selectedField = { documentField, index: Number(selectedField.index ?? 0) };
  }

  #isSameName(a: string, b: string): boolean {
    const locale = this.locale ? toLanguageTag(this.locale) : undefined;
    return a.toLocaleUpperCase(locale) === b.toLocaleUpperCase(locale);
  }
}
