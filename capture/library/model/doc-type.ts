/*
 * Describes a document type: its settings, its fields, and two lookups derived from them, by field
 * name and by section. Reading JSON takes the plain settings first, then builds the fields, hands
 * the locale and the question mark setting down to them, and derives the lookups last. The lookups
 * are built only while reading, so a later change to `fields` doesn't reach them, and they are
 * left out of the JSON.
 */
import { type JsonRecord, readList, readRecord } from "#base/json";
import { CultureResolver } from "../base/culture-resolver.ts";
import { assignFromJson, copyToJson, JsonObject, type JsonTarget, withoutNulls } from "../base/json.ts";
import { DocTypeField } from "./doc-type-field.ts";
import { ControlType } from "./field-control-info.ts";

/** The fields that share a `sectionName`. Those without one form the section "". */
export class DocTypeSection {
  readonly fields: readonly DocTypeField[];

  constructor(
    readonly name: string,
    typeFields: readonly DocTypeField[],
  ) {
    this.fields = typeFields.filter(({ sectionName }) => sectionName === name);
  }

  /** The section is a table. */
  get isArray(): boolean {
    return this.fields.some(({ isArray }) => isArray);
  }
}

const derivedKeys = ["fieldsByName", "sections"];

export class DocType extends JsonObject {
  id = "";
  name = "";
  project = "";
  env = "";
  description = "";
  fields: DocTypeField[] = [];
  fieldsByName = new Map<string, DocTypeField>();
  /** In the order of their first fields. */
  sections = new Map<string, DocTypeSection>();
  #locale = "";
  #allowQuestionMarks = false;

  constructor(json?: unknown, target?: JsonTarget) {
    super();
    if (json) this.fromJson(json, target);
  }

  /** Applies to all fields. */
  get locale(): string {
    return this.#locale;
  }

  set locale(locale: string) {
    this.#locale = locale;
    for (const field of this.fields) field.locale = locale;
  }

  /** Applies to all fields. */
  get allowQuestionMarks(): boolean {
    return this.#allowQuestionMarks;
  }

  set allowQuestionMarks(allowed: boolean) {
    this.#allowQuestionMarks = allowed;
    for (const field of this.fields) field.allowQuestionMarks = allowed;
  }

  override toJson(target?: JsonTarget): JsonRecord {
    return copyToJson(this, {}, target, undefined, derivedKeys);
  }

  /** Drops the fields whose control type is unknown. */
  override fromJson(json: unknown, target?: JsonTarget): this {
    assignFromJson(withoutNulls(json), this, target, undefined, ["fields", ...derivedKeys]);
    this.fields = readList(readRecord(json).fields)
      .map((field) => new DocTypeField(field, target))
      .filter(({ control }) => Object.hasOwn(ControlType, control.controlType));
    // Going through the setter hands the locale to the fields just built, which didn't exist yet
    // when the plain settings were read. An empty locale falls back to the current culture.
    this.locale = this.#locale || CultureResolver.currentCulture;
    this.allowQuestionMarks = this.#allowQuestionMarks;
    // Of two fields with the same name the later one gets the entry, though both stay in `fields`.
    this.fieldsByName = new Map(this.fields.map((field) => [field.name, field]));
    const names = new Set(this.fields.map(({ sectionName }) => sectionName));
    this.sections = new Map([...names].map((name) => [name, new DocTypeSection(name, this.fields)]));
    return this;
  }
}
