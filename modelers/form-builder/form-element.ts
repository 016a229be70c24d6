/** One field of a simple form. Members that begin with "_" are working data and are never stored. */
export interface FormElement {
  id?: string;
  readonly name?: string;
  readonly type?: string;
  /** The id was typed by the user and isn't derived from the name. */
  readonly overrideId?: boolean;
  /** The name of the default option. */
  readonly value?: string;
  readonly options?: readonly { readonly name: string }[];
  readonly optionsExpression?: string | null;
  /** The first option of a dropdown stands for "nothing selected". */
  readonly hasEmptyValue?: boolean;
  readonly layout?: { readonly row: number; readonly column: number };
  /** `field` is the field whose value a read-only field displays. */
  readonly params?: { readonly field?: FormElement | undefined; readonly [name: string]: unknown };
  /** The nested fields of a container, in named lists. */
  readonly fields?: Readonly<Record<string, readonly FormElement[]>>;
  readonly [member: string]: unknown;
}

/** Removes the characters that can't be typed into an id. Spaces stay. */
export const editorInputCheck = (text: string): string => text.replace(/[&/\\#,+~%.'":*?<>{}()$@;]/g, "");

/** The id for a field's name, or "field" with `fallbackNumber` if it has none. */
export const deriveFieldId = (name: string | undefined, fallbackNumber: number): string =>
  name ? editorInputCheck(name.toLowerCase()).replace(/[ !]/g, "") : `field${fallbackNumber}`;

/** Copies of the fields without their private members, at any depth. */
export const removePrivateFields = (fields: readonly FormElement[]): FormElement[] =>
  fields.map((field) => {
    const copy = Object.fromEntries(Object.entries(field).filter(([key]) => !key.startsWith("_")));
    if (!field.fields) return copy;
    const lists = Object.entries(field.fields).map(([name, list]) => [name, removePrivateFields(list)]);
    return { ...copy, fields: Object.fromEntries(lists) };
  });

/** Sets the name and, unless it is overridden, the id. An unnamed field is numbered by its two-column layout. */
export function renameField(field: FormElement, name: string): FormElement {
  if (field.overrideId) return { ...field, name };
  const { row = 0, column = 0 } = field.layout ?? {};
  return { ...field, name, id: deriveFieldId(name, 1 + 2 * row + column) };
}

/** Makes a read-only field display another field, and take over its name if it has one. */
export function setReferencedField(field: FormElement, referenced: FormElement | undefined): FormElement {
  const next = { ...field, params: { ...field.params, field: referenced } };
  return referenced?.name ? { ...next, name: referenced.name } : next;
}

/** Appends an option. With the second option, the first becomes the default. */
export function addOption(field: FormElement, name: string): FormElement {
  if (name === "") return field;
  const options = [...(field.options ?? []), { name }];
  return { ...field, options, ...(options.length === 2 && { value: options[0]?.name ?? "" }) };
}

/** Removes an option. A single remaining option has no default; a removed default passes to the first option. */
export function removeOption(field: FormElement, index: number): FormElement {
  const options = field.options?.toSpliced(index, 1) ?? [];
  const defaultOption = options.find(({ name }) => name === field.value) ?? options[0];
  return { ...field, options, value: defaultOption && options.length > 1 ? defaultOption.name : "" };
}

/** Switches between an expression that supplies the options and a fixed list with one initial option. */
export function setOptionsExpressionEnabled(field: FormElement, isEnabled: boolean): FormElement {
  if (isEnabled) return { ...field, options: [], value: "", optionsExpression: `\${}` };
  const next = { ...field, optionsExpression: null };
  if (field.type === "radio-buttons") return { ...next, options: [{ name: "Option 1" }] };
  if (field.type !== "dropdown") return next;
  const name = "Choose one";
  return { ...next, options: [{ name }], value: name, hasEmptyValue: true };
}
