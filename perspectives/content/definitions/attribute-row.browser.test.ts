import { expect, test } from "vitest";
import { formatDateTimes } from "#base/date";
import {
  attributeDefinition,
  attributeProblem,
  changeAttributeRow,
  newAttributeRow,
  readAttributeRow,
  validatorsProblem,
} from "./attribute-row.ts";
import { attributePart } from "./parts.ts";

const rowOf = (type: string) => changeAttributeRow(newAttributeRow, "type", type);

test.each([
  ["double", "1.5", 1.5],
  ["decimal", "2.5kg", "refused"],
  ["integer", "0", 0],
  ["integer", "7.9", "refused"],
  ["bigint", "9007199254740993", "9007199254740993"],
  ["boolean", true, true],
  ["boolean", false, undefined],
  ["localdate", "2025-07-31", "2025-07-31T00:00:00.000Z"],
  ["string", "1.50", "1.50"],
])("a default of the type %s entered as %j is sent as %j", (type, entered, sent) => {
  const row = changeAttributeRow(rowOf(type), "defaultValue", entered);
  expect(attributeProblem(row) ? "refused" : attributeDefinition(row).default_value).toEqual(sent);
});

test("another data type clears what belonged to the former one", () => {
  const stored = { default_value: 5, precision: 9, scale: 2, currency_code: "EUR", validators: [{ min: 1 }] };
  const row = changeAttributeRow(readAttributeRow({ data_type: "currency", ...stored }), "type", "string");
  const sent = attributeDefinition(row);
  expect(sent).toMatchObject({ data_type: "string", precision: 0, scale: 0 });
  for (const member of ["default_value", "currency_code", "validators", "size"])
    expect(sent).not.toHaveProperty(member);
});

test.each([
  ['[{ "max": 9 }]', [{ max: 9 }]],
  [" ", undefined],
  ['[{ "max"', "refused"],
  ["[1]", "refused"],
])("validators typed as %j are sent as %j", (typed, sent) => {
  const row = changeAttributeRow(readAttributeRow({ validators: [{ min: 1 }] }), "validatorsText", typed);
  expect(validatorsProblem(row) ? "refused" : attributeDefinition(row).validators).toEqual(sent);
});

test("a stored attribute is sent back as it was, with a size only if it is a string", () => {
  const stored = { name: "paid", data_type: "boolean", default_value: false, description: "By the insurer" };
  const sent = attributeDefinition(readAttributeRow({ id: "1", ...stored }));
  expect(sent).toMatchObject(stored);
  expect(sent).not.toHaveProperty("size");
  expect(attributeDefinition(newAttributeRow).size).toBe(256);
});

test("the list shows a default moment in the user's time, as the fields do", () => {
  const moment = "2027-03-30T22:00:00.000Z";
  const row = readAttributeRow({ name: "due", data_type: "date", default_value: moment });
  const column = attributePart.headCells.find(({ id }) => id === "defaultValue");
  expect(column?.renderItem?.(row)).toBe(formatDateTimes(moment, false));
});
