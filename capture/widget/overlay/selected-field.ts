import {
  DateParser,
  DocTypeField,
  type DocumentField,
  type DocumentFieldValue,
  type FieldError,
  type FieldSelection,
  NumberParser,
  withoutSentenceEnd,
} from "#capture/library";

/** No date or number is written with more characters. */
const maxTypedLength = 100;

/** At least two decimals. None is rounded away, since the editor writes back the text that it shows. */
const amountFormat = `#,##0.00${"#".repeat(18)}`;

/** The value that picking on the page writes to, and how its field would read a text. */
export class SelectedField {
  /** Nothing for a field without a definition, or a row that doesn't exist. */
  static of(selection: FieldSelection | undefined): SelectedField | undefined {
    const { documentField: field, index = 0 } = selection ?? {};
    const value = field?.data.get(index);
    return field?.docTypeField && value && new SelectedField(field, field.docTypeField, index, value);
  }

  private constructor(
    readonly field: DocumentField,
    readonly definition: DocTypeField,
    readonly valueIndex: number,
    readonly value: DocumentFieldValue,
  ) {}

  get label(): string {
    return this.definition.control.labelText || this.field.name;
  }

  get canPick(): boolean {
    return !this.definition.isReadOnly && this.value.associatedFields.length === 0;
  }

  /** Filling the value confirms it. */
  get confirmsOnPick(): boolean {
    return this.definition.confirmKind === "ConfirmOnEmpty" && DocTypeField.isEmpty(this.value.value);
  }

  /** The error that the value would have with this text. */
  errorOf(text: unknown): FieldError | null {
    const value = this.#parse(text);
    return value === null ? null : this.definition.validateValue({ value, choices: this.value.choices });
  }

  /** A text of the right kind is taken also when it lies outside the field's bounds. */
  canTake(text: unknown): boolean {
    const error = this.errorOf(text);
    return !error?.message || error.isOutOfRange;
  }

  /** A text of the page as the field takes it. */
  trim(text: string): string {
    return this.definition.indexFieldType === "Number" ? withoutSentenceEnd(text) : text;
  }

  /** The text as the field would show it. */
  _getFormatValue(text: unknown): string {
    const { viewFormat, locale, indexFieldSubtype } = this.definition;
    const value = this.#parse(text);
    if (value instanceof Date) return new DateParser(viewFormat, locale).format(value);
    if (typeof value !== "number") return String(value ?? "");
    const format = viewFormat || (indexFieldSubtype === "Amount" ? amountFormat : "");
    return new NumberParser(format, false, locale).format(value);
  }

  /** A box over half a page is judged by its beginning: the parsers would take longer than a frame. */
  #parse(text: unknown): unknown {
    const isTooLong = this.definition.indexFieldType !== "String" && String(text).length > maxTypedLength;
    return isTooLong ? `${String(text).slice(0, maxTypedLength)}…` : this.definition.parseValue(text, true);
  }
}
