/*
 * Computes the output variables of a table or a diagram from given variables. The inputs are first
 * turned into values of the FEEL interpreter and at the end the results are turned back. A diagram
 * runs its needed decisions one after the other, each with a scope of its own made of the inputs
 * and the results it may see. Within a table, matching rules are collected, checked and ordered by
 * the hit policy, and then combined into one value per output.
 */
import { Decimal } from "decimal.js";
import { toVariable, type Variable } from "#sandbox/models/engine";
import { holds, type Names, Problem, resolve } from "#sandbox/models/expressions";
import { entriesText, hasTimeOfDay, inputText, literal, outputText } from "./cells.ts";
import { type DecisionModel, type Diagram, type FindTable, isDiagram, levelsOf, tableOf } from "./diagram.ts";
import { type Feel, loadFeel, numberIfAmount, type Scope } from "./feel.ts";
import {
  type Cell,
  type Column,
  cellsOf,
  isBlank,
  isDefaultRule,
  isJuel,
  isRanked,
  juelText,
  type Rule,
  type Table,
  titleOf,
  within,
} from "./table.ts";

/**
 * One variable for each output of a valid table, or of a diagram's output decisions. A policy with several hits
 * gives lists. Without a hit, an output is null or an empty list.
 */
export async function evaluate(
  model: DecisionModel,
  inputs: Variable[],
  find: FindTable,
): Promise<Variable[]> {
  const feel = await loadFeel();
  // Tables that can't be found are left out here. They are reported later, and only if their
  // decision is needed.
  const tables = isDiagram(model)
    ? model.decisions.flatMap((decision) => tableOf(model, decision, find) ?? [])
    : [model];
  const given = Object.fromEntries(inputs.map((input) => [input.name, toFeel(input, feel)]));
  const scope = withNumbers(given, tables);
  const results = isDiagram(model)
    ? evaluateDiagram(model, scope, find, feel)
    : evaluateTable(model, scope, feel);
  return Object.entries(results).map(([name, value]) => fromFeel(name, value, feel));
}

/** An amount that a column takes for a number is a number in all expressions, too. */
function withNumbers(inputs: Scope, tables: Table[]): Scope {
  const columns = tables.flatMap((table) => table.inputs).filter(({ type }) => type === "number");
  // `hasOwn` keeps a column named like a member of every object, such as constructor, from passing
  // for a given input.
  const given = columns.filter(({ variable }) => Object.hasOwn(inputs, variable));
  const numbers = given.map(({ variable }) => [variable, numberIfAmount(inputs[variable])]);
  return { ...inputs, ...Object.fromEntries(numbers) };
}

/** A decision sees the inputs and the results of those that it requires, directly or not. */
function evaluateDiagram(diagram: Diagram, inputs: Scope, find: FindTable, feel: Feel): Scope {
  const decisions = levelsOf(diagram.decisions).flat();
  const needed = new Set(decisions.filter(({ isOutput }) => isOutput).map(({ id }) => id));
  // Going backwards, a decision is visited after all that need it, so one pass also finds the
  // indirect requirements. Decisions that no output depends on never run, and their errors don't
  // matter.
  for (const { id, requires } of decisions.toReversed()) {
    if (needed.has(id)) for (const required of requires) needed.add(required);
  }
  const passedOn = new Map<string, Scope>();
  const outputs: Scope = {};
  for (const decision of decisions.filter(({ id }) => needed.has(id))) {
    const table = tableOf(diagram, decision, find);
    if (!table) throw new Problem(`There is no decision table ${decision.tableKey}`);
    // If two required decisions pass on the same name, the later one in `requires` wins. An id
    // without a result adds nothing.
    const required: Scope = Object.assign({}, ...decision.requires.map((id) => passedOn.get(id)));
    const scope = { ...inputs, ...required };
    const results = within(table.name || table.key, () => evaluateTable(table, scope, feel));
    // In standard DMN a result goes by the name of its decision, in some tools by its id.
    const aliases = [decision.name, table.key]
      .filter((name) => !Object.hasOwn(scope, name))
      .map((name) => [name, wholeResult(table, results)]);
    // `required` is handed on too, which makes indirect results visible. The table's own results
    // come last and so win over an alias or an inherited value of the same name.
    passedOn.set(decision.id, { ...required, ...Object.fromEntries(aliases), ...results });
    if (!decision.isOutput) continue;
    // Merging them would silently drop one of the two values.
    const twice = Object.keys(results).find((name) => Object.hasOwn(outputs, name));
    if (twice) throw new Problem(`Several output decisions give the variable ${twice}`);
    Object.assign(outputs, results);
  }
  return outputs;
}

const givesLists = ({ hitPolicy, aggregation }: Table): boolean =>
  ["RULE ORDER", "OUTPUT ORDER", "COLLECT"].includes(hitPolicy) && !aggregation;

/** The value of the only output; of several outputs, a context for each hit. */
function wholeResult(table: Table, results: Scope): unknown {
  const [first] = Object.values(results);
  if (table.outputs.length === 1) return first;
  if (!givesLists(table)) return results;
  const lists = Object.entries(results) as [string, unknown[]][];
  // Turns columns into rows: { tax: [1, 2], fee: [3, 4] } becomes [{ tax: 1, fee: 3 }, { tax: 2,
  // fee: 4 }].
  return (first as unknown[]).map((_, hit) =>
    Object.fromEntries(lists.map(([name, list]) => [name, list[hit]])),
  );
}

/** A rule that matches, with one value for each output. */
interface Hit {
  ruleNumber: number;
  values: unknown[];
}

function evaluateTable(table: Table, scope: Scope, feel: Feel): Scope {
  const names: Names = (name) => (Object.hasOwn(scope, name) ? toJson(scope[name]) : undefined);
  // An input is read when a rule first tests it, so one that doesn't matter may be missing.
  const inputs = new Map<Column, unknown>();
  const matches = ([column, cell]: [Column, Cell]): boolean => {
    if (isBlank(cell)) return true;
    // A JUEL cell is a whole condition, so the column's input isn't read for it.
    if (cell.language === "JUEL") return holds(juelText(cell.text), names);
    // Asks for the key and not the value, because null is a valid input that needn't be read
    // twice.
    if (!inputs.has(column)) inputs.set(column, readInput(column, scope, names, feel));
    const input = inputs.get(column);
    // An input such as "09:30:00" may arrive as plain text. It becomes a time only if the cell
    // mentions one, so that texts are otherwise compared as texts.
    const isTime = typeof input === "string" && /^\d\d:/.test(input) && hasTimeOfDay(cell);
    return feel.matches(
      inputText(column, cell),
      isTime ? feel.evaluate("time(input)", { input }) : input,
      scope,
    );
  };
  const outputValue = ([column, cell]: [Column, Cell]): unknown =>
    cell.language === "JUEL" && !isBlank(cell)
      ? resolve(juelText(cell.text), names)
      : feel.evaluate(outputText(column, cell), scope);
  const hitOf = (rule: Rule): Hit => {
    // Numbers count from 1 over all rules, default rules included.
    const ruleNumber = table.rules.indexOf(rule) + 1;
    const values = within(`Rule ${ruleNumber}`, () => cellsOf(table.outputs, rule.outputs).map(outputValue));
    return { ruleNumber, values };
  };

  let hits: Hit[] = [];
  for (const [index, rule] of table.rules.entries()) {
    if (isDefaultRule(rule)) continue;
    if (!within(`Rule ${index + 1}`, () => cellsOf(table.inputs, rule.inputs).every(matches))) continue;
    hits.push(hitOf(rule));
    // Later rules aren't even tested, so their missing inputs or faulty entries cause no error.
    if (table.hitPolicy === "FIRST") break;
  }
  const defaults = hits.length === 0 ? table.rules.filter(isDefaultRule).map(hitOf) : [];
  hits = applyHitPolicy(table, [...hits, ...defaults], feel);

  // A default value is returned as it stands: aggregating it would make COUNT give 1 instead of
  // the default.
  const combine = (values: unknown[]): unknown => {
    if (givesLists(table)) return values;
    return table.aggregation && defaults.length === 0
      ? aggregate(table.aggregation, values, feel)
      : (values[0] ?? null);
  };
  return Object.fromEntries(
    table.outputs.map(({ variable }, index) => [variable, combine(hits.map(({ values }) => values[index]))]),
  );
}

/** Checks the hits and brings them into the policy's order. */
function applyHitPolicy({ hitPolicy, outputs }: Table, hits: Hit[], feel: Feel): Hit[] {
  const numbers = hits.map(({ ruleNumber }) => ruleNumber).join(", ");
  if (hitPolicy === "UNIQUE" && hits.length > 1) {
    throw new Problem(`The hit policy UNIQUE allows one matching rule, but the rules ${numbers} match`);
  }
  // Compared as JSON, so lists and objects of equal content count as equal.
  if (hitPolicy === "ANY" && new Set(hits.map(({ values }) => JSON.stringify(values))).size > 1) {
    throw new Problem(`The hit policy ANY needs equal outputs, but those of the rules ${numbers} differ`);
  }
  if (!isRanked(hitPolicy)) return hits;
  const ranksOf = ({ values }: Hit) =>
    outputs.map(({ type, entries }, index) => {
      // The position among the allowed values is the rank, 0 being the highest; a value that isn't
      // listed ranks behind all of them. With 0.7, 0.2, 0.1 allowed, the hits 0.1, 0.7, 0.2 get
      // the ranks 2, 0, 1.
      const rank = entries.findIndex((entry) => feel.matches(literal(type, entry), values[index]));
      return rank < 0 ? entries.length : rank;
    });
  // The first output whose ranks differ decides: [0, 1] comes before [0, 2]. Equal hits stay in
  // the order of their rules, as the sort is stable.
  return hits
    .map((hit) => ({ hit, ranks: ranksOf(hit) }))
    .sort((a, b) => a.ranks.map((rank, index) => rank - (b.ranks[index] ?? 0)).find(Boolean) ?? 0)
    .map(({ hit }) => hit);
}

function aggregate(aggregation: string, all: unknown[], feel: Feel): unknown {
  const values = all.filter((value) => value !== null);
  // Must precede the check for no values, since the count of nothing is 0 and not null. Hits whose
  // output is null aren't counted.
  if (aggregation === "COUNT") return values.length;
  if (values.length === 0) return null;
  if (aggregation !== "SUM") {
    // The interpreter's `min` and `max` take only numbers.
    return values.reduce((best, next) => {
      // MIN takes the next value if it is less, MAX if it isn't. Null means that the two have no
      // order, such as a text and a number.
      const isLess = feel.evaluate("next < best", { next, best });
      if (isLess === null) throw new Problem(`The outputs ${JSON.stringify(values)} can't be compared`);
      return isLess === (aggregation === "MIN") ? next : best;
    });
  }
  // Decimal addition keeps 0.1 + 0.7 + 0.2 at exactly 1.
  if (values.every((value) => typeof value === "number")) return Decimal.sum(...values).toNumber();
  throw new Problem(`Only numbers can be summed, but the outputs are ${JSON.stringify(values)}`);
}

/** The value of an input in its column's type. */
function readInput(column: Column, scope: Scope, names: Names, feel: Feel): unknown {
  const { variable, type, entries } = column;
  const read = () => (isJuel(variable) ? resolve(juelText(variable), names) : feel.evaluate(variable, scope));
  // The whole text is tried as a variable's name before it is evaluated as an expression.
  const given = Object.hasOwn(scope, variable) ? scope[variable] : read();
  if (given === null) return null;
  const value = within(titleOf(column), () => convert(given, type, feel));
  // For collections the allowed values aren't enforced here.
  if (entries.length === 0 || type === "collection" || feel.matches(entriesText(column), value)) return value;
  throw new Problem(
    `${titleOf(column)} is ${JSON.stringify(given)}, but must be one of ${entries.join(", ")}`,
  );
}

function convert(value: unknown, type: string, feel: Feel): unknown {
  if (type === "json" || typeof value === type) return value;
  const json = toJson(value);
  // Also refuses a value whose JSON is null, as the type of null is "object".
  if (type === "collection" ? !Array.isArray(json) : typeof json === "object") {
    throw new Problem(`${JSON.stringify(json)} is no value of the type ${type}`);
  }
  if (type === "collection") return value;
  const text = String(json);
  // A date column ignores the time: "2024-01-01T11:00:00" counts as 2024-01-01.
  if (type === "date") return feel.evaluate(literal(type, text.replace(/T.*/, "")));
  // "2024-01-01T12:00:00+02:00" becomes 10:00 in UTC, and a text without a zone just gets a Z.
  // Undefined means that the text isn't such a date, and the literal below takes over.
  const instant = type === "dateTime" ? inUtc(text) : undefined;
  return feel.evaluate(instant ? `date and time("${instant}")` : literal(type, text));
}

/** Times without a zone count as UTC, in tables as in variables. */
const inUtc = (text: string): string | undefined =>
  /^\d{4}-/.test(text)
    ? (new Date(/T[\d:.]+$/.test(text) ? `${text}Z` : text).toJSON() ?? undefined)
    : undefined;

function toFeel({ type, value }: Variable, feel: Feel): unknown {
  if (value === null || (type !== "date" && type !== "datetime")) return value;
  // A date variable at midnight UTC is a plain day; with any other time it has to stay a point in
  // time, or the time would be lost.
  const isDay = type === "date" && String(value).endsWith("T00:00:00.000Z");
  return convert(value, isDay ? "date" : "dateTime", feel);
}

function fromFeel(name: string, value: unknown, feel: Feel): Variable {
  const type = feel.dateType(value);
  // A value without a year, such as a time of day, has no instant and is returned as JSON.
  const instant = type && inUtc(String(value));
  return instant ? toVariable(name, instant, type) : toVariable(name, toJson(value));
}

/**
 * Undefined has no JSON text, so it becomes null.
 */
const toJson = (value: unknown): unknown => JSON.parse(JSON.stringify(value) ?? "null");
