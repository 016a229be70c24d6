/*
 * Checks import, export, validation and evaluation of decision tables and diagrams together. Most
 * cases build a small DMN file from text fragments, or a table in the modeler's JSON, and hand the
 * resulting model to `run`. That helper validates the model, evaluates it, and evaluates it again
 * after an export and import, so a case about results also covers the round trip. The remaining
 * cases compare exported content, single cells, reported issues or the messages of refused files.
 */
import { describe, expect, test } from "vitest";
import { toVariable } from "#sandbox/models/engine";
import { inputCell, inputText } from "./cells.ts";
import { type DecisionModel, isDiagram, modelJson, readModel } from "./diagram.ts";
import { evaluate, fromXml, toXml, validate } from "./index.ts";

/**
 * Stands for a system without deployed tables, so a diagram must bring all of its own.
 */
const none = () => undefined;

/**
 * The default namespace isn't the one that the library gets to see, so these files also depend on
 * the rewriting in document.ts.
 */
const file = (content: string, namespace = "https://www.omg.org/spec/DMN/20230324/MODEL/") =>
  `<definitions xmlns="${namespace}" id="all" name="All" namespace="test">${content}</definitions>`;
/**
 * CDATA lets entries such as "<1" stand unescaped.
 */
const text = (tag: string, value: string) => `<${tag}><text><![CDATA[${value}]]></text></${tag}>`;

/** A decision whose table has one input. Each row is an input entry and the output entries. */
function decision(
  rows: string[][],
  { id = "d", policy = 'hitPolicy="FIRST"', input = "x", outputs = '<output name="y"/>', before = "" } = {},
) {
  // A row of one item gives a rule without an output entry, which the case of the short rule
  // needs.
  const rules = rows.map(
    ([test = "", ...results]) =>
      `<rule>${text("inputEntry", test)}${results.map((result) => text("outputEntry", result)).join("")}</rule>`,
  );
  // `policy` is the text of whole attributes, so an empty one leaves the hit policy out. `before`
  // precedes the table and takes requirements or the decision's variable.
  return `<decision id="${id}" name="The ${id}">${before}<decisionTable ${policy}>
    <input>${text("inputExpression", input)}</input>${outputs}${rules.join("")}</decisionTable></decision>`;
}

/** Passes through the JSON that the modelers get. */
const read = async (xml: string) => readModel(modelJson((await fromXml(Buffer.from(xml))).model));

/** The results, which must be the same after an export and import. */
async function run(model: DecisionModel, inputs: Record<string, unknown>) {
  const variables = Object.entries(inputs).map(([name, value]) => toVariable(name, value));
  // Evaluation expects a valid model, so a case with an issue must fail here and not with a
  // confusing result later.
  expect(await validate(model, none)).toEqual([]);
  const results = await evaluate(model, variables, none);
  // Compares whole variables, so a type that changes in the round trip fails even if the value
  // looks the same.
  expect(await evaluate(await read(await toXml(model, none)), variables, none)).toEqual(results);
  return Object.fromEntries(results.map(({ name, value }) => [name, value]));
}

/** A table as the modeler writes it, with one rule that gives true. */
const oneRule = (type: string, operator: string, value: string, more = {}) =>
  readModel({
    key: "one",
    hitIndicator: "FIRST",
    inputExpressions: [{ id: "1", type, variableId: "x", label: "X" }],
    outputExpressions: [{ id: "2", type: "boolean", variableId: "y" }],
    rules: [{ "1_operator": operator, "1_expression": value, 2: "true" }],
    ...more,
  });

describe("hit policies", () => {
  // An x of 4 matches all three rules, 3 the first two, 2 the first, and 0 none.
  const rows = [
    [">1", "0.1"],
    [">2", "0.7"],
    [">3", "0.2"],
  ];
  // The order of these values is their priority. It differs from the order of the rules, so the
  // two can't be mistaken for each other.
  const outputs = `<output name="y">${text("outputValues", "0.7, 0.2, 0.1")}</output>`;
  const table = (policy: string, aggregation = "", own = rows) =>
    read(file(decision(own, { policy: `hitPolicy="${policy}" aggregation="${aggregation}"`, outputs })));

  // After the policy and the aggregation come the results for x = 4 and x = 0. The sum must be
  // exactly 1, although floating-point addition already makes 0.7999999999999999 of 0.1 + 0.7.
  // Without a hit, COUNT gives 0 where the other aggregations give null.
  test.each([
    ["FIRST", "", 0.1, null],
    ["PRIORITY", "", 0.7, null],
    ["RULE ORDER", "", [0.1, 0.7, 0.2], []],
    ["OUTPUT ORDER", "", [0.7, 0.2, 0.1], []],
    ["COLLECT", "", [0.1, 0.7, 0.2], []],
    ["COLLECT", "SUM", 1, null],
    ["COLLECT", "MIN", 0.1, null],
    ["COLLECT", "MAX", 0.7, null],
    ["COLLECT", "COUNT", 3, 0],
  ])("%s %s", async (policy, aggregation, ofAll, ofNone) => {
    const model = await table(policy, aggregation);
    expect([await run(model, { x: 4 }), await run(model, { x: 0 })]).toEqual([{ y: ofAll }, { y: ofNone }]);
  });

  test("UNIQUE and ANY name the rules that break them", async () => {
    await expect(run(await table("UNIQUE"), { x: 3 })).rejects.toThrow("the rules 1, 2 match");
    await expect(run(await table("ANY"), { x: 3 })).rejects.toThrow("the rules 1, 2 differ");
    // For x = 2 the first and the added fourth rule match. Both give 0.1, so ANY accepts them.
    expect(await run(await table("ANY", "", [...rows, [">0", "0.1"]]), { x: 2 })).toEqual({ y: 0.1 });
  });

  test("a default output applies only without a hit", async () => {
    const withDefault = `<output name="y">${text("defaultOutputEntry", "9")}</output>`;
    const model = await read(file(decision([[">1", "1"]], { policy: "", outputs: withDefault })));
    expect([await run(model, { x: 2 }), await run(model, { x: 0 })]).toEqual([{ y: 1 }, { y: 9 }]);
    // Also after another column came first.
    if (isDiagram(model)) throw new Error("No table");
    // The default is kept as a rule that is recognized by its cells, so a blank cell in front must
    // not hide it. Nobody gives z a value; that is no error, because blank cells don't read their
    // input.
    model.inputs.unshift({ variable: "z", label: "", type: "string", entries: [] });
    for (const { inputs } of model.rules) inputs.unshift({ operator: "==", text: "", language: "" });
    expect([await run(model, { x: 2 }), await run(model, { x: 0 })]).toEqual([{ y: 1 }, { y: 9 }]);
  });
});

// Each row ends with a value that fits the cell and one that doesn't. 23:00 on 28 February is
// still the same day, so it isn't after it. 12:00 at +02:00 equals 10:00, as times without a zone
// count as UTC. P1W is 168 hours, so P7D reaches it and PT167H doesn't. In collections, the number
// 1 fits the text "1".
test.each([
  ["string", "==", 'say "hi" \\', 'say "hi" \\', "say"],
  ["string", "IS NOT IN", "a, b", "c", "b"],
  ["number", "<=", "-1.5", "-1.5", -1],
  ["number", "IS IN", "1,2", 2, 3],
  ["boolean", "!=", "true", false, true],
  ["date", ">", "2024-02-28", "2024-02-29T00:00:00.000Z", "2024-02-28T23:00:00.000Z"],
  ["dateTime", "==", "2024-01-01T10:00:00", "2024-01-01T12:00:00+02:00", "2024-01-01T12:00:00"],
  [
    "dateTime",
    "ANY OF",
    "2024-05-05T10:00:00,2024-05-06T10:00:00",
    "2024-05-05T10:00:00",
    "2024-05-07T10:00:00",
  ],
  ["dateTime", "NONE OF", "2024-05-05T10:00:00", "2024-05-07T10:00:00", "2024-05-05T10:00:00"],
  ["duration", ">=", "P1W", "P7D", "PT167H"],
  ["collection", "ANY OF", "a,1", [1, "b"], ["b"]],
  ["collection", "NONE OF", "a,b", ["c"], ["b", "c"]],
  ["collection", "ALL OF", "a,b", ["c", "b", "a"], ["a"]],
  ["collection", "NOT ALL OF", "a,b", ["a"], ["b", "a"]],
  ["collection", "==", "a,b", ["a", "b"], ["a"]],
  ["json", "", '{"a": 1}', { a: 1 }, { a: 2 }],
  ["number", "-- NA --", `$\{x % 2 == 0}`, 4, 5],
])("%s %s %s", async (type, operator, value, fitting, other) => {
  const model = oneRule(type, operator, value);
  // The rule's only output is true, so null means that it didn't match.
  expect([await run(model, { x: fitting }), await run(model, { x: other })]).toEqual([
    { y: true },
    { y: null },
  ]);
});

test("an output can hold several expressions", async () => {
  // Two expressions with text between them give one text: 3 becomes "3 to 4".
  const rules = [{ "1_expression": "-", 2: `$\{x} to $\{x + 1}` }];
  expect(await run(oneRule("number", "", "", { rules }), { x: 3 })).toEqual({ y: "3 to 4" });
});

test("an allowed value that replaced an expression counts as a value", async () => {
  // The cell claims to be FEEL, where high would be the name of a variable that nobody gives. As
  // it equals an allowed value, it has to be read as that text.
  const model = oneRule("", "", "", {
    inputExpressions: [{ id: "1", type: "string", variableId: "x", entries: ["low", "high"] }],
    rules: [{ "1_operator": "-- NA --", "1_expression": "high", "1_expressionLanguage": "FEEL", 2: "true" }],
  });
  expect(await run(model, { x: "high" })).toEqual({ y: true });
  // The value is refused when the input is read, not just left without a matching rule.
  await expect(run(model, { x: "other" })).rejects.toThrow("must be one of low, high");
});

test("an allowed number may have a decimal comma, also where its cell has a list operator", async () => {
  // IS IN usually splits at commas, which would make 4 and 25 of this cell. Being an allowed
  // value, it stays the single number 4.25.
  const model = oneRule("", "", "", {
    inputExpressions: [{ id: "1", type: "number", variableId: "x", entries: ["4,25", "5"] }],
    rules: [{ "1_operator": "IS IN", "1_expression": "4,25", 2: "true" }],
  });
  expect([await run(model, { x: 4.25 }), await run(model, { x: 5 })]).toEqual([{ y: true }, { y: null }]);
});

test("an exported table comes back with its ids, labels, allowed values and cells", async () => {
  const column = (id: string, label: string, entries: string[] | null) => ({
    ...{ id, type: "string", variableId: id, variableType: null, entries, label },
  });
  // One cell each for a plain text with quotes, a list, a JUEL expression and a FEEL entry that
  // isn't a simple comparison.
  const cells = [
    ["==", 'say "hi"', ""],
    ["IS IN", "a", ""],
    ["-- NA --", "#{x == 1}", "JUEL"],
    ["-- NA --", '"a","b"', "FEEL"],
  ];
  const table = {
    ...modelJson(oneRule("string", "", "")),
    inputExpressions: [column("colA", "", null)],
    outputExpressions: [column("colB", "Result", ['12" rim', "C:\\x"])],
    rules: cells.map(([colA_operator, colA_expression, colA_expressionLanguage]) => ({
      ...{ colA_operator, colA_expression, colA_expressionLanguage },
      ...{ colB: '12" rim', colB_expressionLanguage: "" },
    })),
  };
  // The table has no name of its own, so the export uses its key, and that is the one difference
  // after the import.
  expect(modelJson((await fromXml(Buffer.from(await toXml(readModel(table), none)))).model)).toEqual({
    ...table,
    name: "one",
  });
});

test("an entry gets an operator only if that means the same", () => {
  // Gives operator and text if the entry could be translated, or the FEEL text if it was kept as
  // it is.
  const cell = (type: string, entry: string) => {
    const column = { variable: "x", label: "", type, entries: [] };
    const found = inputCell(column, entry);
    return found.language ? inputText(column, found) : [found.operator, found.text];
  };
  expect(cell("number", ">= -18")).toEqual([">=", "-18"]);
  expect(cell("string", 'not("a", "b")')).toEqual(["IS NOT IN", "a,b"]);
  expect(cell("string", '== "a, b"')).toEqual(["==", "a, b"]);
  // These must remain FEEL. For example, "a,b" and "c" joined by commas would read as three
  // values, and a bare - would mean any input instead of that character.
  for (const entry of ['"a,b", "c"', '"-"', '""', '" a"', '"a" + "b"', `"$\{a}"`, "5", "null", '< "m"']) {
    expect(cell("string", entry)).toBe(entry);
  }
  expect(cell("number", "!= 5")).toEqual(["!=", "5"]);
  for (const entry of ["!= 5, 6", "[1..5]", "<1, >5", '"5"', "1e3", "limit"])
    expect(cell("number", entry)).toBe(entry);
});

// Again a fitting value and another one. The first row needs decimal arithmetic: both sides are
// exactly 3.3, while floating-point numbers would differ in the last digits.
test.each([
  ["number", "? * 1.1 = 100.1 - 96.8", 3, 4],
  ["number", "- 1", -1, 1],
  ["number", "not([1..5])", 6, null],
  ["string", '"[a", "b]"', "[a", "a"],
  ["boolean", "yes", true, false],
  ["date", '>= date and time("2024-01-01T12:00:00")', "2024-01-02", "2024-01-01T11:00:00"],
  ["date", 'list contains([date("2024-01-01")], ?)', "2024-01-01", "2024-01-02"],
  ["date", 'list contains(list: [date("2024-01-01")], element: ?)', "2024-01-01", "2024-01-02"],
  ["date", 'index of([1, date("2024-01-01")], ?) = [2]', "2024-01-01", "2024-01-02"],
  ["dateTime", 'date and time("2024-01-01T12:00:00+02:00")', "2024-01-01T10:00:00", "2024-01-01T12:00:00"],
  ["time", '[time("08:00:00")..time("17:00:00")]', "09:30:00", "18:00:00"],
])("a file's %s entry %s", async (type, entry, fitting, other) => {
  // The column's type comes from this attribute; `$&` puts the matched tag back in front of it.
  const xml = decision([[entry, "1"]]).replace("<inputExpression", `$& typeRef="${type}"`);
  const model = await read(file(xml));
  // `yes` is there for the boolean row, whose entry is the name of that variable.
  const results = [fitting, other].map((x) => run(model, { x, yes: true }));
  expect(await Promise.all(results)).toEqual([{ y: 1 }, { y: null }]);
});

test("priorities come from the decision's type, MAX takes strings, and any id is read", async () => {
  // The order b, a comes from the type that the decision's variable refers to, as the table itself
  // lists no output values.
  const type = `<itemDefinition name="t">${text("typeConstraint", '"b", "a", null')}</itemDefinition>`;
  const rows = ['"a"', '"b"', '"#"'].map((result) => ["-", result]);
  const result = async (policy: string) => {
    // The import has to cope with three things here: an id that becomes _1_e9, the same id on
    // every rule, and a character reference above 16 bits.
    const xml = decision(rows, { id: "1é", policy, before: '<variable name="v" typeRef="t"/>' })
      .replaceAll("<rule>", '<rule id="1">')
      .replace('<![CDATA["#"]]>', '"&#x1F600;"');
    return run(await read(file(type + xml)), {});
  };
  // The emoji isn't among the type's values, so it ranks behind b and a.
  expect(await result('hitPolicy="OUTPUT ORDER"')).toEqual({ y: ["b", "a", "😀"] });
  expect(await result('hitPolicy="COLLECT" aggregation="MAX"')).toEqual({ y: "😀" });
});

test("an amount that a form gives as a text is calculated with", async () => {
  expect(await run(await read(file(decision([["> 3", "x * 2"]]))), { x: "4.50" })).toEqual({ y: 9 });
  // No column is called just x here, so its text can't be recognized as a number by the column.
  // 4500 / 1000 is above 3, and 4500 / 10 gives 450.
  const thousands = await read(file(decision([["> 3", "x / 10"]], { input: "x / 1000" })));
  expect(await run(thousands, { x: "4500" })).toEqual({ y: 450 });
});

test("a variable's name may hold an apostrophe, also if no column has it", async () => {
  // The name occurs only in an output entry, so the columns don't announce it.
  const model = await read(file(decision([["> 3", "Valeur de l'immeuble * 2"]])));
  expect(await run(model, { x: 5, "Valeur de l'immeuble": 4 })).toEqual({ y: 8 });
});

test("a table without an input gives its rule's result", async () => {
  // Removes the input column along with its entries. A rule without conditions matches whatever is
  // given.
  const xml = decision([["-", "7"]]).replace(/<input>.*?<\/input>|<inputEntry>.*?<\/inputEntry>/gs, "");
  expect(await run(await read(file(xml)), {})).toEqual({ y: 7 });
});

test("a file of DMN 1.1 with several decisions runs as a diagram, also by the decisions' names", async () => {
  const requires = (id: string) =>
    `<informationRequirement><requiredDecision href="#${id}"/></informationRequirement>`;
  // c stands first but needs the others, so the file's order can't be the order of evaluation. a
  // gives 5 * 2 = 10 and, having an unnamed output, is addressed by its decision's name. b has two
  // outputs, so its tax of 0.3 is a member of its result. Together they make 10.3.
  const decisions = [
    decision([["> 3", "The b.tax + The a"]], {
      id: "c",
      input: "The a",
      before: requires("a") + requires("b"),
    }),
    decision([["< 1e3", "x * 2"]], { id: "a", outputs: "<output/>" }),
    decision([["-", "0.1 + 0.2", "0"]], { id: "b", outputs: '<output name="tax"/><output name="fee"/>' }),
  ];
  const model = await read(file(decisions.join(""), "http://www.omg.org/spec/DMN/20151101/dmn.xsd"));
  expect(await run(model, { x: 5 })).toEqual({ y: 10.3 });
  // The message leads from the decision's table over the rule to the input.
  await expect(run(model, {})).rejects.toThrow("The a: Rule 1: x: Variable 'x' not found");

  if (!isDiagram(model)) throw new Error("No diagram");
  // Moves the decisions off their places, so the next check fails if the positions are computed
  // anew instead of read from the file.
  for (const each of model.decisions) each.bounds = { ...each.bounds, x: each.bounds.x + 7 };
  expect(await read(await toXml(model, none))).toEqual(model);
  // Processes elsewhere call them by these.
  expect([...(await toXml(model, none)).matchAll(/<dmn:decision id="(\w+)"/g)].map(([, id]) => id)).toEqual([
    "c",
    "a",
    "b",
  ]);
  // A drawing at three times the scale must be brought back to the modeler's sizes.
  const large = (await toXml(model, none)).replace(
    / (x|y|width|height)="(\d+)"/g,
    (_, name, size) => ` ${name}="${size * 3}"`,
  );
  expect(await read(large)).toEqual(model);
  // The added requirement closes a circle, and the removed table leaves a decision without one.
  model.decisions[1]?.requires.push("drdnode_100");
  model.tables.pop();
  expect(await validate(model, none)).toMatchObject([
    { problem: "Unknown table" },
    { problem: "Circular requirements" },
  ]);
});

// Each file must be refused while it is read. A text has to occur in the message, a pattern has to
// match it.
test.each([
  ["broken XML", "<decision>", "The XML is broken in line 1"],
  ["no key", decision([], { id: "" }), /cvc.* is not a valid value/],
  ["an unknown hit policy", decision([], { policy: 'hitPolicy="BEST"' }), /cvc-enumeration/],
  ["a short rule", decision([["1"]]), "Rule 1 doesn't have one entry"],
  ["a misplaced rule", decision([]).replace("<decisionTable", "<rule/>$&"), "<rule> can't be read"],
  [
    "priorities that are ranges",
    decision([], {
      policy: 'hitPolicy="PRIORITY"',
      outputs: `<output>${text("outputValues", ">1, <=1")}</output>`,
    }),
    "can rank only by plain values",
  ],
  [
    "a script",
    decision([["1", "2"]]).replace("<outputEntry>", '<outputEntry expressionLanguage="groovy">'),
    "written in groovy",
  ],
  [
    "other logic",
    `${decision([])}<decision id="e" name="Fee">${text("literalExpression", "1")}</decision>`,
    '"Fee" is of the kind "literal expression"',
  ],
])("a file with %s is refused", async (_, content, message) => {
  await expect(read(file(content))).rejects.toThrow(message);
});

test("validation names what is wrong, and the rule", async () => {
  // One mistake per rule: a malformed number, an operator for collections on a number, an
  // unfinished range and an unfinished expression.
  const rules = [
    { "1_operator": "==", "1_expression": "1.2.3" },
    { "1_operator": "ANY OF", "1_expression": "1" },
    { "1_expression": "[1..", "1_expressionLanguage": "FEEL" },
    { "1_expression": "-", 2: `$\{1 +}` },
  ];
  const issues = await validate(
    oneRule("number", "", "", { key: "a b", hitIndicator: "PRIORITY", rules }),
    none,
  );
  // The first two issues concern the table and have no rule number, so their problem stands in for
  // it. The policy is invalid because no output lists values to rank by.
  expect(issues.map(({ problem, ruleNumber }) => ruleNumber ?? problem)).toEqual([
    "Invalid key",
    "Invalid hit policy",
    ...[1, 2, 3, 4],
  ]);

  const inputExpressions = [{ id: "1", type: "string", variableId: "x", entries: ["minor", "major"] }];
  // With IS IN the text is two allowed values. With == it is a single one, "minor,major", which
  // the column doesn't allow.
  const allowed = ["IS IN", "=="].map((operator) =>
    validate(oneRule("string", operator, "minor,major", { inputExpressions }), none),
  );
  expect(await Promise.all(allowed)).toEqual([[], [expect.objectContaining({ ruleNumber: 1 })]]);
});
