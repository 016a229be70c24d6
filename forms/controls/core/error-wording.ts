/** Words a validator's errors in the form's language. The author's own messages, and a host's, stay as they are. */
import { decimalDataTypes, wholeNumberDataTypes } from "#base/culture";
import { toLanguageTag } from "#base/intl";
import { readList, readText } from "#base/json";
import { stripAllTags } from "#base/sanitize";
import type { ErrorCause, PropertyErrors } from "#forms/protocol";
import type { ConfiguredElement } from "./configured-element.ts";
import type { RuntimeStrings } from "./localization.ts";

/**
 * These members are read on each call, so composing again after a language change gives the new
 * language.
 */
type Speaker = Pick<ConfiguredElement, "strings" | "numberLocalizationHelper" | "dataLocale">;
type Params = Record<string, unknown>;
type Wording = keyof RuntimeStrings["validation"];

/**
 * Looked up by the `dataType` of a `format` cause, which may name a digit limit instead of a data
 * type.
 */
const digitLimits: Record<string, Wording> = {
  _minDigits: "minDigits",
  _maxPrecision: "maxDigits",
  _maxScale: "maxScale",
};

/** By keyword; one with the prefix "qv" stands for both. */
const wordings: Record<string, Wording | ((params: Params) => Wording | undefined)> = {
  required: "required",
  type: ({ type }) =>
    ["integer", "number"].includes(String(type))
      ? type === "integer"
        ? "wholeNumber"
        : "number"
      : "invalid",
  // A boolean is worded as a box to tick: true gives "checked", false "unchecked".
  const: ({ allowedValue }) =>
    typeof allowedValue !== "boolean" ? "constant" : allowedValue ? "checked" : "unchecked",
  enum: "option",
  options: "option",
  // Only an empty text is shorter than one character.
  minLength: ({ dataType, limit }) =>
    limit === 1 ? "required" : dataType === "number" ? "minDigits" : "minLength",
  maxLength: ({ dataType }) => (dataType === "number" ? "maxDigits" : "maxLength"),
  minItems: "minItems",
  maxItems: "maxItems",
  minimum: "minimum",
  maximum: "maximum",
  exclusiveMinimum: "exclusiveMinimum",
  exclusiveMaximum: "exclusiveMaximum",
  multipleOf: "multipleOf",
  pattern: "pattern",
  // Order matters: data types are tested first, then digit limits, and whatever is left counts as
  // a date or date-time. There `format` goes before `dataType`, and anything but "date" ends as
  // "dateTime".
  format: ({ format, dataType }) => {
    if (wholeNumberDataTypes.includes(dataType)) return "wholeNumber";
    if (decimalDataTypes.includes(dataType)) return "number";
    return digitLimits[readText(dataType)] ?? ((format ?? dataType) === "date" ? "date" : "dateTime");
  },
  uniqueItems: "duplicates",
  uniqueItemProperties: "duplicate",
  expressions: "expression",
  checkVariables: "variables",
  references: "missingModel",
  anyOf: "invalid",
  oneOf: "invalid",
  not: "invalid",
  contains: "invalid",
  "false schema": "invalid",
};

/** The label, a blank, and the messages line by line, as plain text. */
export function composeErrorMessage(
  control: Speaker,
  label: string,
  { errorCollection, causes = [] }: PropertyErrors,
): string {
  const messages = errorCollection.map((message) => {
    // Message and cause are paired by equal text. Tags are stripped from worded and unworded
    // messages alike.
    const cause = causes.find((other) => other.message === message);
    return stripAllTags((cause && wordCause(control, cause)) ?? message);
  });
  return [label, messages.join("\r\n")].filter(Boolean).join(" ");
}

/**
 * Gives undefined for a custom message or an unlisted keyword, and the caller then keeps the
 * validator's text.
 */
function wordCause(control: Speaker, { keyword, params }: ErrorCause): string | undefined {
  if (params.customMessage) return undefined;
  // For example, "qvMinLength" is looked up as "minLength".
  const wording = wordings[keyword.replace(/^qv(.)/, (_, first) => first.toLowerCase())];
  const key = typeof wording === "function" ? wording(params) : wording;
  if (!key) return undefined;
  // With neither number, the plural is chosen for NaN, which counts as "other" and takes the last
  // form.
  const count = params.limit ?? params.multipleOf;
  const values: Params = {
    limit: control.numberLocalizationHelper.formatValue(String(count ?? ""), "decimal"),
    value: params.allowedValue,
    expression: params.expression,
    names: readList(params.variables).join(", "),
  };
  // The plural form is chosen before the placeholders are filled, so that a value or expression
  // containing "(a|b)" isn't taken for a list of forms.
  return chooseForm(
    control.strings("validation")[key],
    Number(count),
    toLanguageTag(control.dataLocale),
  ).replace(/\{(\w+)\}/g, (_, name) => String(values[name]));
}

/** "(entry|entries)" gives the form for one, for few where a language has three forms, and for all other numbers. */
function chooseForm(text: string, count: number, locale: string): string {
  // Parentheses without a bar inside stay as they are.
  return text.replace(/\(([^()]*\|[^()]*)\)/g, (_, list: string) => {
    const forms = list.split("|");
    // In Czech, 1 is "one", 3 is "few" and 5 is "other", which pick the first, second and last of
    // three forms. With two forms, "few" and "other" both give the second.
    const category = new Intl.PluralRules(locale).select(count);
    return (category === "one" ? forms[0] : category === "few" ? forms[1] : forms.at(-1)) ?? "";
  });
}
