/** What the form says about one property, and how the designer reads and changes it. Nothing here changes its input. */
import { textNumberDataTypes } from "#base/culture";
import { readList, readText } from "#base/json";
import {
  ComponentType,
  type ConstraintComponent,
  type DesignControl,
  deepCopy,
  type ExternalReference,
  type FeelConstraint,
  getNestedProperty,
  getValueType,
  isComboBox,
  isValidObject,
  type JsonSchema,
  mergeObjects,
  QV_EXPRESSION_KEYS,
  QvFeelConverter,
} from "#forms/definition";
import { isNumericControlType } from "./control-types.ts";
import { expressionTable } from "./expression-table.ts";

/** One layer of a property: that of the model schema, or that of the form schema over it. */
export interface PropertyDefinition {
  keywords: JsonSchema;
  /** By locale, the keywords that it replaces. */
  localizations: Record<string, JsonSchema>;
  reference?: ExternalReference;
}

export interface PropertyOption {
  value: unknown;
  text: string;
}

/** By the constraint's id. */
export type Constraints = Record<string, FeelConstraint>;

/** The settings of a property in one locale. Absent, null and the empty text all mean "not set". */
export interface PropertySettings {
  default?: unknown;
  qvOptions: PropertyOption[];
  qvEnum: unknown[];
  qvMaxLength?: number;
  precision?: number;
  scale?: number;
  currencyCode?: string;
  masked?: boolean;
  dataSource?: string;
  dictionaryId?: string;
  /** Those that were composed in the designer. Handwritten ones and those of the model are left alone. */
  constraints: Constraints;
  constraintsErrorMessage?: string;
}

export interface PropertyContext {
  /** Empty for a property that only the form has. */
  model: PropertyDefinition;
  locale: string;
  defaultLocale: string;
}

const dataSources = new Map([
  ["user", "users"],
  ["group", "groups"],
  ["userorgroup", "usersandgroups"],
]);

/** The property as a form in that locale sees it. What the locale lacks comes from the default locale. */
export function mergeProperty(
  form: PropertyDefinition,
  { model, locale, defaultLocale }: PropertyContext,
): JsonSchema {
  const overlays = [defaultLocale, locale].flatMap((code) => [
    model.localizations[code],
    form.localizations[code],
  ]);
  const layers = [model.keywords, form.keywords, ...overlays];
  return deepCopy(layers.reduce<JsonSchema>((merged, layer) => mergeObjects(merged, layer ?? {}), {}));
}

export function readSettings(form: PropertyDefinition, context: PropertyContext): PropertySettings {
  const property = mergeProperty(form, context);
  const qvFormat = property.qvFormat ?? {};
  const target = (key: string) =>
    [form, context.model]
      .map(({ reference }) => readText(getNestedProperty(reference, `target.${key}`)))
      .find(Boolean);
  return {
    default: property.default,
    qvOptions: readOptions(property),
    qvEnum: readList(property.qvEnum),
    qvMaxLength: typeof property.qvMaxLength === "number" ? property.qvMaxLength : undefined,
    precision: qvFormat.precision,
    scale: qvFormat.scale,
    currencyCode: qvFormat.currencyCode,
    masked: qvFormat.masked === true,
    dataSource: target("dataSource") ?? dataSources.get(qvFormat.dataType ?? ""),
    dictionaryId: target("dictionaryId"),
    constraints: deepCopy(getComposedConstraints(form.keywords)),
    constraintsErrorMessage: property.qvExpressions?.message,
  };
}

/** The form's layer after `changes`. Texts and the default go to the context's locale. */
export function writeSettings(
  form: PropertyDefinition,
  changes: Partial<PropertySettings>,
  context: PropertyContext,
): PropertyDefinition {
  const next = deepCopy(form);
  const { keywords } = next;
  if ("qvMaxLength" in changes) keywords.qvMaxLength = orNone(changes.qvMaxLength);
  for (const key of ["precision", "scale", "currencyCode", "masked"] as const)
    if (key in changes) keywords.qvFormat = { ...keywords.qvFormat, [key]: orNone(changes[key]) };
  if (changes.constraints) changeConstraints(keywords, changes.constraints);
  if ("constraintsErrorMessage" in changes)
    for (const holder of getHolders(next, "qvExpressions.message", context))
      holder.qvExpressions = { ...holder.qvExpressions, message: orNone(changes.constraintsErrorMessage) };
  if ("default" in changes) writeDefault(next, changes.default, context);
  if (changes.qvOptions || changes.qvEnum) writeAllowedValues(next, changes, context);
  if ("dataSource" in changes) writeDataSource(next, changes.dataSource, context);
  if ("dictionaryId" in changes) writeDictionary(next, changes.dictionaryId);
  // The copy drops what was unset.
  return deepCopy(next);
}

/** The keywords to store: each composed constraint gets the FEEL text for the property's present type. */
export function withExpressions(keywords: JsonSchema, property: JsonSchema): JsonSchema {
  const copy = deepCopy(keywords);
  for (const constraint of Object.values(getComposedConstraints(copy))) {
    const dataType = getFeelDataType(property, constraint.components);
    constraint.expression = QvFeelConverter.convertQvConstraintToFeel(constraint, dataType).expression;
  }
  return copy;
}

/** What a value needs besides being listed as required, unless the model says so itself. */
export function getRequiredKeywords(property: JsonSchema): JsonSchema {
  if (property.type === "boolean") return { const: true };
  if (property.type === "array") return { qvMinItems: 1 };
  const isText = property.type === "string" && !textNumberDataTypes.includes(property.qvFormat?.dataType);
  return isText ? { qvMinLength: 1 } : {};
}

/** A text box only warns of a number outside its range; these make the form refuse it. They never widen `property`. */
export function getRangeKeywords({ runtime }: DesignControl, property: JsonSchema): JsonSchema {
  const { type, dataType, minValue, maxValue } = runtime;
  if (type !== "text-box" || !isNumericControlType(dataType)) return {};
  const { qvMinimum, qvMaximum } = property;
  return {
    ...(typeof minValue === "number" && minValue > Number(qvMinimum ?? -Infinity) && { qvMinimum: minValue }),
    ...(typeof maxValue === "number" && maxValue < Number(qvMaximum ?? Infinity) && { qvMaximum: maxValue }),
  };
}

/** A constraint with a key that the designer doesn't know counts as handwritten, and so keeps its FEEL text. */
export function getComposedConstraints(keywords: JsonSchema): Constraints {
  const isKnown = ({ type, value }: ConstraintComponent) =>
    type === ComponentType.CONSTANT ||
    type === ComponentType.PROPERTY ||
    expressionTable.has(readText(value));
  const entries = Object.entries(keywords.qvExpressions?.constraints ?? {}) as [
    string,
    FeelConstraint | null,
  ][];
  const composed = entries.filter(
    ([, constraint]) =>
      constraint?.components?.length &&
      QvFeelConverter.validateComponents(constraint.components).valid &&
      constraint.components.every(isKnown),
  );
  return Object.fromEntries(composed) as Constraints;
}

function changeConstraints(keywords: JsonSchema, constraints: Constraints): void {
  const all = { ...keywords.qvExpressions?.constraints };
  for (const id of Object.keys(getComposedConstraints(keywords))) delete all[id];
  keywords.qvExpressions = { ...keywords.qvExpressions, constraints: { ...all, ...constraints } };
}

/** The converter needs to know of a list, except where its earliest or latest date is compared. */
function getFeelDataType(property: JsonSchema, [first]: ConstraintComponent[]): string {
  const valueType = getValueType(property);
  const isExtreme = first?.value === QV_EXPRESSION_KEYS.MIN || first?.value === QV_EXPRESSION_KEYS.MAX;
  return property.type === "array" && !isExtreme ? "array" : valueType;
}

/** Where a text is written. An overlay of the default locale that has the keyword would hide the base text. */
function getHolders(form: PropertyDefinition, keyword: string, context: PropertyContext): JsonSchema[] {
  const { model, locale, defaultLocale } = context;
  const isOverlaid = [form, model].some(
    (layer) => getNestedProperty(layer.localizations[locale], keyword) !== undefined,
  );
  if (locale === defaultLocale && !isOverlaid) return [form.keywords];
  form.localizations[locale] ??= {};
  return [form.localizations[locale], ...(locale === defaultLocale ? [form.keywords] : [])];
}

/** An emptied default is stored only where it has to hide another one. */
function writeDefault(form: PropertyDefinition, value: unknown, context: PropertyContext): void {
  const holders = getHolders(form, "default", context);
  const isEmpty = [value].flat().every((entry) => orNone(entry) === undefined);
  for (const holder of holders) holder.default = isEmpty ? undefined : value;
  if (!isEmpty) return;
  const { type, default: inherited } = mergeProperty(deepCopy(form), context);
  if (inherited === undefined) return;
  for (const holder of holders) holder.default = type === "array" ? [] : type === "string" ? "" : null;
}

/** Only the default locale decides which values there are. A list of one kind replaces that of the other. */
function writeAllowedValues(
  form: PropertyDefinition,
  { qvOptions = [], qvEnum = [] }: Partial<PropertySettings>,
  context: PropertyContext,
): void {
  const { model, locale, defaultLocale } = context;
  const read = (code: string) => readOptions(mergeProperty(form, { ...context, locale: code }));
  const previous = read(defaultLocale);
  const setOptions = (code: string, options: PropertyOption[]) => {
    const isKept = options.length > 0 || Array.isArray(model.keywords.qvOptions);
    for (const holder of getHolders(form, "qvOptions", { ...context, locale: code }))
      holder.qvOptions = isKept ? options.map((option) => ({ ...option })) : undefined;
  };
  if (locale !== defaultLocale) {
    if (previous.length > 0) setOptions(locale, withTexts(previous, qvOptions));
    return;
  }

  const locales = new Set([defaultLocale, ...Object.keys({ ...model.localizations, ...form.localizations })]);
  for (const code of locales) {
    if (code === defaultLocale || ![form, model].some((layer) => layer.localizations[code]?.qvOptions))
      continue;
    const translated = read(code)
      .filter((option) => option.text !== findOption(previous, option.value)?.text)
      .map((option) => ({ ...option, value: getNewValue(previous, qvOptions, option.value) }));
    setOptions(code, withTexts(qvOptions, translated));
  }
  setOptions(defaultLocale, qvOptions);
  form.keywords.qvEnum = qvEnum.length > 0 || model.keywords.qvEnum ? qvEnum : undefined;
  const values = [...qvOptions.map(({ value }) => value), ...qvEnum];
  if (values.length > 0 && getNestedProperty(form.reference, "target.dictionaryId"))
    form.reference = undefined;
  for (const code of locales) validateAndResetDefault(form, values, { ...context, locale: code });
}

/** Takes the values that aren't allowed any more out of the default. */
function validateAndResetDefault(
  form: PropertyDefinition,
  values: unknown[],
  context: PropertyContext,
): void {
  const property = mergeProperty(deepCopy(form), context);
  const entries = [property.default].flat().filter((entry) => orNone(entry) !== undefined);
  const kept = entries.filter((entry) => values.includes(entry));
  if (kept.length < entries.length && !isComboBox(property)) writeDefault(form, kept, context);
}

function writeDataSource(
  form: PropertyDefinition,
  dataSource: string | undefined,
  { model }: PropertyContext,
): void {
  form.reference = dataSource ? { target: { dataSource } } : undefined;
  const [dataType] = [...dataSources].find(([, source]) => source === dataSource) ?? [];
  if (dataType && !model.keywords.type) form.keywords.qvFormat = { ...form.keywords.qvFormat, dataType };
}

/** A dictionary takes the place of the form's own list, and of the default that was chosen from it. */
function writeDictionary(form: PropertyDefinition, dictionaryId: string | undefined): void {
  form.reference = dictionaryId ? { target: { dictionaryId } } : undefined;
  if (!dictionaryId) return;
  for (const holder of [form.keywords, ...Object.values(form.localizations)]) {
    delete holder.qvOptions;
    delete holder.qvEnum;
    delete holder.default;
  }
}

function readOptions({ qvOptions }: JsonSchema): PropertyOption[] {
  return readList(qvOptions)
    .filter(isValidObject)
    .map((option) => ({ ...option, value: option.value, text: readText(option.text) }));
}

const findOption = (options: PropertyOption[], value: unknown) =>
  options.find((option) => option.value === value);

/** A value that has only been replaced in its place, beside the same text, keeps its translations. */
function getNewValue(previous: PropertyOption[], options: PropertyOption[], value: unknown) {
  if (previous.length !== options.length || findOption(options, value)) return value;
  const place = previous.findIndex((option) => option.value === value);
  const renamed = options[place];
  const isRenamed = renamed?.text === previous[place]?.text && !findOption(previous, renamed?.value);
  return renamed && isRenamed ? renamed.value : value;
}

const withTexts = (options: PropertyOption[], texts: PropertyOption[]) =>
  options.map((option) => ({ ...option, text: findOption(texts, option.value)?.text || option.text }));

const orNone = <T>(value: T | null | undefined): T | undefined =>
  value === "" || value === null ? undefined : value;
