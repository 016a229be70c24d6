/*
 * Lists the problems of a table or a diagram instead of stopping at the first one. Each group of
 * checks is a generator that yields its issues, and `validate` collects them in that order.
 * Functions that throw a Problem are called through `problemOf`, which turns it into a reason to
 * report. The tables that a diagram holds go through the same checks as a table by itself.
 */
import { faultInExpressions } from "#sandbox/models/bpmn";
import { Problem } from "#sandbox/models/expressions";
import { entriesText, inputText, outputText, valuesOf } from "./cells.ts";
import { type DecisionModel, type Diagram, type FindTable, isDiagram, levelsOf, tableOf } from "./diagram.ts";
import { type Feel, loadFeel } from "./feel.ts";
import {
  aggregations,
  type Cell,
  type Column,
  cellsOf,
  columnTypes,
  type Header,
  hitPolicies,
  isBlank,
  isDefaultRule,
  isOtherwise,
  isRanked,
  juelText,
  type Table,
  titleOf,
} from "./table.ts";

export interface ValidationIssue {
  problem: string;
  /** Complete by itself, since some callers show nothing else. */
  problemDescription: string;
  /**
   * Counts from 1, and is set only for issues that concern a single rule.
   */
  ruleNumber?: number;
}

/** A key is the id of an XML element. */
export const isKey = (text: string): boolean => /^[a-z_][\w.-]*$/i.test(text);

/** All that keeps a model from being deployed. */
export async function validate(model: DecisionModel, find: FindTable): Promise<ValidationIssue[]> {
  // Loaded once before the checks start, since the generators are synchronous and can't wait for
  // it.
  const feel = await loadFeel();
  return [...(isDiagram(model) ? diagramIssues(model, find, feel) : tableIssues(model, feel))];
}

type Issues = Generator<ValidationIssue>;

const issue = (problem: string, problemDescription: string): ValidationIssue => ({
  problem,
  problemDescription,
});

function* keyIssues({ key }: Header): Issues {
  if (!key) yield issue("Missing key", "The model has no key. Enter one as its name");
  else if (!isKey(key)) {
    yield issue(
      "Invalid key",
      `The key "${key}" must start with a letter and hold only A-Z, 0-9, "_", "-" and "."`,
    );
  }
}

/**
 * Also used for the tables inside a diagram. Only the outputs are compared for equal names.
 */
function* tableIssues(table: Table, feel: Feel): Issues {
  yield* keyIssues(table);
  yield* hitPolicyIssues(table);
  yield* columnIssues("input", table.inputs);
  yield* columnIssues("output", table.outputs);
  for (const variable of repeated(table.outputs.map((output) => output.variable))) {
    yield issue("Duplicate output", `Several outputs have the variable name ${variable}`);
  }
  yield* ruleIssues(table, feel);
}

function* hitPolicyIssues({ hitPolicy, aggregation, outputs }: Table): Issues {
  const invalid = (description: string) => issue("Invalid hit policy", description);
  if (!hitPolicies.includes(hitPolicy)) {
    yield invalid(`The hit policy "${hitPolicy}" is none of ${hitPolicies.join(", ")}`);
  }
  // Also true for a table without outputs, which then gets this issue besides the one for the
  // missing output.
  if (isRanked(hitPolicy) && outputs.every(({ entries }) => entries.length === 0)) {
    yield invalid(`${hitPolicy} ranks by allowed values, but no output has any`);
  }
  // The rest concerns the aggregation alone and yields at most one issue. SUM with a "string"
  // output is reported, while "json" passes, as its values may be numbers.
  if (!aggregation) return;
  if (hitPolicy !== "COLLECT" || !aggregations.includes(aggregation)) {
    yield invalid(`The hit policy ${hitPolicy} has no aggregation "${aggregation}"`);
  } else if (outputs.length > 1) yield invalid(`${aggregation} needs a table with one output`);
  else if (aggregation === "SUM" && outputs.some(({ type }) => type !== "number" && type !== "json")) {
    yield invalid("SUM needs an output of the type number");
  }
}

function* columnIssues(role: "input" | "output", columns: Column[]): Issues {
  if (columns.length === 0) yield issue(`Missing ${role}`, `The table has no ${role}`);
  for (const [index, column] of columns.entries()) {
    // Falls back from the label to the variable and then to the position, so a third input with
    // neither is called "The input 3".
    const title = `The ${role} ${titleOf(column) || index + 1}`;
    if (!column.variable) yield issue("Missing variable name", `${title} has no variable name`);
    if (!columnTypes.includes(column.type))
      yield issue("Unknown type", `${title} has the type "${column.type}"`);
    // Called only to see whether it throws. The text itself is dropped.
    const reason = problemOf(() => entriesText(column));
    if (reason) yield issue("Invalid allowed value", `${title}: ${reason}`);
  }
}

function* ruleIssues({ inputs, outputs, rules }: Table, feel: Feel): Issues {
  const names = inputs.map(({ variable }) => variable).filter(Boolean);
  // Throws a Problem for a bad cell. Blank cells come first, so that "-" isn't looked up among the
  // allowed values. Expressions come before those values as well, because only their syntax is
  // checked here. A plain value must be allowed and must also convert to text without a Problem.
  const check = (column: Column, cell: Cell) => {
    const isInput = inputs.includes(column);
    const { entries } = column;
    if (isBlank(cell)) return;
    if (cell.language === "JUEL") {
      // Brings the text into one form first: both "#{a > 1}" and a bare "a > 1" are checked as
      // "${a > 1}".
      const fault = faultInExpressions(juelText(cell.text));
      if (fault) throw new Problem(fault);
    } else if (cell.language === "FEEL") feel.checkSyntax(cell.text, isInput ? "tests" : "expression", names);
    else if (entries.length > 0 && !valuesOf(column, cell).every((value) => entries.includes(value)))
      throw new Problem(`"${cell.text}" is none of the allowed values ${entries.join(", ")}`);
    else (isInput ? inputText : outputText)(column, cell);
  };
  const firstDefault = rules.find(isDefaultRule);
  for (const [index, rule] of rules.entries()) {
    const ruleNumber = index + 1;
    // Rules with fewer cells than columns are filled up with blank cells, which pass the check.
    for (const [column, cell] of [...cellsOf(inputs, rule.inputs), ...cellsOf(outputs, rule.outputs)]) {
      const reason = problemOf(() => check(column, cell));
      if (reason)
        yield { ...issue("Invalid entry", `Rule ${ruleNumber}, ${titleOf(column)}: ${reason}`), ruleNumber };
    }
    // With the inputs "otherwise" and "-" there is no condition, with "otherwise" and "> 5" there
    // is one. This matters only for a default rule.
    const hasCondition = !rule.inputs.every((cell) => isOtherwise(cell) || isBlank(cell));
    if (isDefaultRule(rule) && (rule !== firstDefault || hasCondition)) {
      const description = `Rule ${ruleNumber}: only one rule can be for "otherwise", and it has no other condition`;
      yield { ...issue("Invalid default rule", description), ruleNumber };
    }
  }
}

/**
 * Checks how the decisions fit together first, and then the tables that the diagram holds.
 */
function* diagramIssues(diagram: Diagram, find: FindTable, feel: Feel): Issues {
  const { decisions } = diagram;
  yield* keyIssues(diagram);
  const outputs = decisions.filter(({ isOutput }) => isOutput);
  if (outputs.length === 0) yield issue("Missing output decision", "The upper section holds no decision");
  for (const decision of decisions) {
    const title = `The decision ${decision.name || decision.id}`;
    if (!decision.tableKey) yield issue("Missing table", `${title} refers to no decision table`);
    else if (!tableOf(diagram, decision, find)) {
      yield issue("Unknown table", `${title} refers to the table ${decision.tableKey}, which isn't deployed`);
    }
    // One issue for each required id that no decision has.
    for (const id of decision.requires.filter((id) => !decisions.some((other) => other.id === id))) {
      yield issue("Unknown decision", `${title} requires ${id}, which isn't in the diagram`);
    }
  }
  // `levelsOf` throws a Problem if it can't order the decisions. The levels aren't needed here.
  const circle = problemOf(() => levelsOf(decisions));
  if (circle) yield issue("Circular requirements", circle);
  // A table that isn't found adds no outputs, as it has been reported above.
  const results = outputs.flatMap((decision) => tableOf(diagram, decision, find)?.outputs ?? []);
  for (const variable of repeated(results.map((output) => output.variable))) {
    const description = `Several output decisions give the variable ${variable}. Keep one of them in the diagram, or rename the variable in the other tables`;
    yield issue("Duplicate output", description);
  }
  for (const key of repeated([diagram, ...diagram.tables].map((model) => model.key))) {
    yield issue("Duplicate key", `Several of the diagram's models have the key ${key}`);
  }
  // A table known only to `find` isn't checked in full. The prefix tells which table is meant, and
  // the rule number is kept.
  for (const table of diagram.tables) {
    for (const found of tableIssues(table, feel)) {
      yield { ...found, problemDescription: `${table.name || table.key}: ${found.problemDescription}` };
    }
  }
}

/**
 * Holds each repeated text once: "a", "b", "a", "a" gives only "a". Empty texts are skipped, since
 * two missing names aren't duplicates.
 */
const repeated = (texts: string[]): Set<string> =>
  new Set(texts.filter((text, index) => text !== "" && texts.indexOf(text) < index));

/**
 * Gives the message of a Problem, or undefined if the action succeeds. Other errors are thrown on,
 * so that a programming error doesn't look like a fault in the model.
 */
function problemOf(action: () => unknown): string | undefined {
  try {
    action();
    return undefined;
  } catch (error) {
    if (error instanceof Problem) return error.message;
    throw error;
  }
}
