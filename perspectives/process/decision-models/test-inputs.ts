import { dayOf } from "#base/date";
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { allOf, mapResult, type Result, success } from "#base/result";
import { toWorkflowVariables, type WorkflowVariable } from "#content/variables";
import { readLatestModels, readStoredJson } from "#perspectives/process/models";
import { type TypedValue, updateTypedValue } from "#shell/widgets";
import { decisionKind, isDiagram } from "./decision-kind.ts";

/**
 * The rows that a test run starts with: the inputs of a table, or those of a diagram's root decisions. The caller
 * reports a failure.
 */
export async function loadInputRows(model: JsonRecord): Promise<Result<TypedValue[]>> {
  const tables = isDiagram(model) ? await Promise.all(rootKeys(model).map(loadTable)) : [success(model)];
  return mapResult(allOf(tables), (loaded) =>
    loaded.flatMap(({ inputExpressions }) => readList(inputExpressions).map(readRecord).flatMap(inputRows)),
  );
}

/**
 * The tables of a diagram can have an input in common. It has one value, so what is entered in one of its rows also
 * stands in the others.
 */
export function withSharedValues(rows: TypedValue[], before: readonly TypedValue[]): TypedValue[] {
  if (rows.length !== before.length) return rows;
  const edited = rows.find((row, index) => row !== before[index] && row.name === before[index]?.name);
  return edited ? rows.map((row) => (row.name === edited.name ? { ...edited } : row)) : rows;
}

/** A column of numbers takes decimals, too, which only a double can hold. */
export const withDecimals = (rows: readonly TypedValue[]): TypedValue[] =>
  rows.map((row) => {
    const double = row.type === "integer" && !row.valid && updateTypedValue([row], 0, "type", "double")[0];
    return double && double.text === row.text ? double : row;
  });

/** A date column knows days only. The day is the one that the user sees, which in UTC may be another. */
export const toInputVariables = (rows: readonly TypedValue[]): WorkflowVariable[] =>
  toWorkflowVariables(
    rows.map((row) => (row.type === "date" ? { ...row, value: dayOf(readText(row.value)) || null } : row)),
  );

const inputRows = ({ variableId, type }: JsonRecord): TypedValue[] =>
  variablesOf(readText(variableId)).map((name) => inputRow(name, type));

/** An imported input can be an expression, such as `sum / 1000`. Its variables are entered, not its result. */
function variablesOf(expression: string): string[] {
  const withoutCalls = expression.replace(/"[^"]*"|[\p{L}\d ]+\(/gu, ",");
  // A name may hold the signs of arithmetic, as in "fire/theft".
  const names = withoutCalls
    .split(/ [-+*/] |[+*/](?=\d)|[^\p{L}\d_$.'’&%+*/ -]+/u)
    .map((name) => name.trim());
  const variables = new Set(names.filter((name) => /^[_$]*\p{L}/u.test(name)));
  return variables.size > 0 ? [...variables] : [expression];
}

function inputRow(name: string, type: unknown): TypedValue {
  const row = { displayName: name, name, valid: true };
  if (type === "number") return { ...row, type: "integer", value: 0, text: "0" };
  return { ...row, type: readText(type), value: type === "boolean" ? false : "", text: "" };
}

/** The keys of the encapsulated decisions that need no other one. Without any, the output decisions stand alone. */
function rootKeys({ drd }: JsonRecord): string[] {
  const nodes = readList(readRecord(drd).nodes).map(readRecord);
  const within = (section: string) => nodes.filter(({ parent }) => parent === section);
  const encapsulated = within("EncapsulatedDecisionsSection");
  const decisions = encapsulated.length > 0 ? encapsulated : within("OutputDecisionsSection");
  const targets = decisions
    .flatMap(({ outgoing }) => readList(outgoing))
    .map((edge) => readText(readRecord(edge).id).split("-"))
    .filter((parts) => parts.length === 3)
    .map(([, , target]) => target);
  return decisions
    .filter(({ id }) => !targets.includes(readText(id)))
    .map(({ resourceId }) => readText(resourceId));
}

/** Empty if there isn't exactly one table of that key. */
async function loadTable(key: string): Promise<Result<JsonRecord>> {
  const models = await readLatestModels(decisionKind, `&key=${encodeURIComponent(key)}`, { quiet: true });
  if (!models.ok) return models;
  const [model, ...others] = models.data;
  if (model && others.length === 0)
    return readStoredJson(decisionKind, model.id, { quiet: true, isAction: false });
  console.warn(`Either none or more decision models were returned for key ${key}`);
  return success({});
}
