import { expect, test } from "vitest";
import { isValidDecimal, isValidInteger, normalizeAndFormatValue } from "#base/culture";
import { digitsOrText } from "#base/number";
import { newTypedValue, updateTypedValue } from "#shell/widgets";
import { checkField, toStored } from "../content/attributes/field-value.ts";
import { attribute } from "../content/attributes/testing.ts";
import { isValidValue, readTypedValue } from "../modelers/decision/model/value-rules.ts";
import {
  attributeDefinition,
  attributeProblem,
  changeAttributeRow,
  newAttributeRow,
} from "../perspectives/content/definitions/attribute-row.ts";
import { valueProblem } from "../perspectives/content/search/query/search-filter.ts";
import {
  changeValue,
  editVariable,
  finishVariable,
} from "../perspectives/process/variables/edited-variable.ts";

interface Place {
  name: string;
  /** What is stored for the digits that the field holds; undefined if they are refused. */
  store(digits: string, type: "integer" | "double"): unknown;
}

const variable = { name: "a", value: null, encryption: false, scope: "local" };

const places: Place[] = [
  {
    name: "document",
    store(digits, type) {
      const field = attribute(type);
      return checkField(field, digits) ? undefined : toStored(field, digits);
    },
  },
  {
    name: "new variable",
    store: (digits, type) =>
      updateTypedValue([newTypedValue(type)], 0, "value", digits)[0]?.value ?? undefined,
  },
  {
    name: "changed variable",
    store(digits, type) {
      const edited = changeValue(editVariable({ ...variable, type }), digits);
      return edited.valid ? finishVariable(edited).value : undefined;
    },
  },
  {
    name: "default value",
    store(digits, type) {
      const row = changeAttributeRow({ ...newAttributeRow, type }, "defaultValue", digits);
      return attributeProblem(row) ? undefined : attributeDefinition(row).default_value;
    },
  },
  {
    name: "filter",
    store: (digits, type) => (valueProblem({ type }, digits) ? undefined : Number(digits)),
  },
];

/** Stores the field of a form, and a number in its constraints. */
function storeFormValue(typed: string, type: "integer" | "double", region: string): unknown {
  const dataType = type === "double" ? "decimal" : type;
  const value = normalizeAndFormatValue({ dataType }, typed, region);
  const isValid = type === "double" ? isValidDecimal(true, value) : isValidInteger(true, value);
  return isValid ? Number(value) : undefined;
}

function storeInDecisionTable(typed: string, region: string): number | undefined {
  const text = readTypedValue("number", typed, "", region);
  return isValidValue("number", text, "") ? Number(text) : undefined;
}

const regions = ["en-US en-GB ja-JP", "de-DE es-ES de-AT", "sv-SE nb-NO", "de-CH"];

test.each<[typed: string, ...stored: (number | undefined)[]]>([
  ["980,50", undefined, 980.5, 980.5, undefined],
  ["5812.40", 5812.4, 5812.4, 5812.4, 5812.4],
  ["12.50", 12.5, 12.5, 12.5, 12.5],
  ["12.0", 12, 12, 12, 12],
  ["2.500", 2.5, 2500, undefined, 2.5],
  ["2,500", 2500, 2.5, 2.5, undefined],
  ["0.500", 0.5, 0.5, 0.5, 0.5],
  ["1 234,5", 1234.5, 1234.5, 1234.5, 1234.5],
  ["1'234.50", 1234.5, 1234.5, 1234.5, 1234.5],
  ["1.234,50", 1234.5, 1234.5, 1234.5, 1234.5],
  ["1,234,567.8", 1234567.8, 1234567.8, 1234567.8, 1234567.8],
  ["1.234,567", undefined, 1234.567, undefined, undefined],
])("%s means the same wherever it is typed", (typed, ...stored) => {
  for (const [group, number] of stored.entries())
    for (const region of regions[group]?.split(" ") ?? []) {
      const whole = Number.isInteger(number) ? number : undefined;
      const digits = digitsOrText(typed, region);
      for (const { name, store } of places)
        expect([region, name, store(digits, "double"), store(digits, "integer")]).toEqual([
          ...[region, name, number, whole],
        ]);
      expect([
        region,
        storeFormValue(typed, "double", region),
        storeFormValue(typed, "integer", region),
        storeInDecisionTable(typed, region),
      ]).toEqual([region, number, whole, number]);
    }
});
