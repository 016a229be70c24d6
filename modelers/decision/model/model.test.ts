import { expect, test } from "vitest";
import { cellsOf, column, juel, table } from "../testing/tables.ts";
import { isValidCell } from "./cells.ts";
import { Model } from "./model.ts";
import { isAllowedValue, readTypedValue } from "./value-rules.ts";

const twoInputs = () =>
  new Model(table([column("a"), column("b")], [column("out")], ["==", "1", "!=", "2", "x"]));

test.each<[type: string, operator: string, valid: string[], invalid: string[]]>([
  [
    "number",
    "==",
    ["", "-5", "+.5", "1.", "-", juel("a"), "#{a"],
    ["1.2.3", "1,2", ".", `${"1".repeat(40)}x`],
  ],
  [
    "number",
    "IS IN",
    ["1,-2.5", "1,", "01067,01"],
    ["1.2.3", "1, 2", "1,000,2,000", `${"1,".repeat(50_000)}x`],
  ],
  ["number", "IN", ["anything"], []],
  ["date", "<", ["", "x2020-01-01"], ["2020-01-01x"]],
  ["date", "IS IN", ["", "2020-02-29,-"], ["2020-01-01,2020-13-01", "2021-02-29", "2020-1-01"]],
  ["dateTime", "==", ["2020-01-01T10:20:00"], ["2020-01-01T10:20"]],
  ["dateTime", "IS NOT IN", ["2020-01-01T10:20:00,-"], ["2020-01-01T25:00:00"]],
  ["duration", "==", ["P1D", "PT1.5S", "-P1Y2M3DT4H5M6.5S"], ["", "P", "PT", "P1W2D", "P-1D", "PT1,5H"]],
  ["boolean", "==", ["true", "-"], ["", "yes"]],
])("%s cells under %s", (type, operator, valid, invalid) => {
  const rules = [...valid, ...invalid].map((text) => [operator, text]);
  const model = new Model(table([column("in", type)], [column("out")], ...rules));
  const [, definition] = model.columnDefinitions;
  const accepted = model.rules.filter((rule) => definition && isValidCell(rule, definition));
  expect(accepted.map((rule) => rule.in_expression)).toEqual(valid);
});

test.each([
  ["01.07.2027", "de-DE", "2027-07-01"],
  ["7/1/2027", "en-US", "2027-07-01"],
  ["2027-07-01", "en-US", "2027-07-01"],
  ["24.12.2027, 31.12.2027,-", "de-DE", "2027-12-24,2027-12-31,-"],
  [">1.7.2027", "de-DE", ">1.7.2027"],
])("the date %s typed in %s is stored as %s", (typed, region, stored) => {
  expect(readTypedValue("date", typed, "IS IN", region)).toBe(stored);
});

test.each([
  ["31.12.2027 17:30", "de", "2027-12-31T17:30:00"],
  ["12/31/2027, 9:05:10", "en-US", "2027-12-31T09:05:10"],
  ["2027-12-31T17:30:00", "de", "2027-12-31T17:30:00"],
  ["31.12.2027", "de", "31.12.2027"],
])("the moment %j typed in %s is stored as %j", (typed, region, stored) => {
  expect(readTypedValue("dateTime", typed, "==", region)).toBe(stored);
});

test.each([
  ["number", "100, 120", "100,120"],
  ["string", "Hyde Park , Headingley", "Hyde Park,Headingley"],
  ["string", '"Leeds, West", "Leeds, East"', '"Leeds, West", "Leeds, East"'],
])("a %s list typed as %j is stored as %j", (type, typed, stored) => {
  expect(readTypedValue(type, typed, "IS IN", "en-GB")).toBe(stored);
});

test("an amount from a spreadsheet comes without its currency's sign", () => {
  expect(["€ 1.250,50", "1.250,00 €"].map((typed) => readTypedValue("number", typed, "==", "it"))).toEqual([
    "1250.5",
    "1250",
  ]);
});

test("an allowed number may have a decimal comma, but no exponent or plus sign", () => {
  const values = ["12", "-3.5", "4,25", ".5", "1e3", "+1", "1,000.5"];
  expect(values.filter((value) => isAllowedValue("number", value))).toEqual(values.slice(0, 4));
});

test.each([
  ["", juel("amount"), "JUEL"],
  ["FEEL", "abc", "FEEL"],
  ["JUEL", "abc", ""],
  ["", "#{amount}", ""],
])("a cell marked '%s' that gets %s is marked '%s'", (before, text, after) => {
  const model = twoInputs();
  Object.assign(model.rules[0] ?? {}, { a_expressionLanguage: before });
  model.modifyRowData(0, "a_expression", "1", text);
  expect(model.rules[0]?.a_expressionLanguage).toBe(after);
});

test("columns that would share their cells are refused", () => {
  const build = (input: string, output: string) => () => new Model(table([column(input)], [column(output)]));
  expect(build("a", "b")).not.toThrow();
  expect(build("a", "a")).toThrow("an id of its own");
  expect(build("", "b")).toThrow("an id of its own");
});

test("a new input takes two grid columns and gives every rule its keys", () => {
  const model = twoInputs();
  model.createNewInput(1, column("doc", "json"));
  expect(model.columnDefinitions.slice(2, 4).map(({ key }) => key)).toEqual([
    "doc_operator",
    "doc_expression",
  ]);
  expect(model.rules[0]).toMatchObject({ doc_operator: "", doc_expression: "", doc_expressionLanguage: "" });
});

test("moves and removals out of range, and removing the only output, change nothing", () => {
  const model = twoInputs();
  const before = model.getJson();
  model.moveInput(0, 2);
  model.moveRule(0, -1);
  model.removeInput(-1);
  model.removeRule(-1);
  model.removeOutput(0);
  expect(model.getJson()).toEqual(before);
});

test.each([
  ["number", ["<", "!=", "IN", "-- NA --"]],
  ["string", ["==", "!=", "==", "-- NA --"]],
  ["json", ["", "", "", "-- NA --"]],
])("a number input edited to %s keeps the operators that the type has", (variableType, operators) => {
  const rules = [
    ["<", "1"],
    ["!=", "2"],
    ["IN", "3"],
    ["-- NA --", "-"],
  ];
  const model = new Model(table([column("in", "number")], [column("out")], ...rules));
  for (const input of model.inputs)
    model.editColumn(input, { columnLabel: "New", variableName: "in", variableType });
  expect(cellsOf(model.getJson()).map(([operator]) => operator)).toEqual(operators);
});

test("the JSON has the known fields in their order, and shares nothing with the model or its source", () => {
  const source = table([{ ...column("a"), ...{ extra: 1 } }], [column("out")], ["==", "1", "x"]);
  const model = new Model({ ...{ extra: 1 }, category: "motor", ...source });
  const json = model.getJson();
  model.modifyRowData(0, "out", "x", "y");
  expect(Object.keys(json).join()).toBe(
    "id,version,name,key,category,description,namespace,hitIndicator,inputExpressions,outputExpressions,rules",
  );
  expect(JSON.stringify(json.inputExpressions)).toBe(JSON.stringify([column("a")]));
  expect([json.rules[0]?.out, source.rules[0]?.out]).toEqual(["x", "x"]);
});
