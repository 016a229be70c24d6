/*
 * Builds a table from a decision's logic: first the columns, then the rules, then the default
 * outputs as a last rule. Columns come first because each cell is read by the type and values of
 * its column. Types are found by following item definitions to a built-in type, or inferred from
 * the entries. Values that an export kept in attributes win over those read from the text while
 * both agree. Losses go to the caller's notes, and what can't be imported throws a Problem.
 */
import type { DecisionTable, Definitions, DrgElement, Element, Expression, ItemDefinition } from "dmn-moddle";
import { Problem } from "#sandbox/models/expressions";
import { inferType, inputCell, outputCell, plainValues } from "./cells.ts";
import { type ColumnKind, exactCell, exactColumn } from "./exact-values.ts";
import {
  aggregations,
  blankCell,
  type Cell,
  type Column,
  type Header,
  hitPolicies,
  isJuel,
  isRanked,
  juelText,
  otherwiseCell,
  type Table,
  textOf,
} from "./table.ts";

/** The modelers' tables have at least one input. This one stands for none: no rule tests it. */
const constantInput: Column = { variable: "true", label: "Always", type: "boolean", entries: [] };

/** The table of a decision. What it can't hold is added to `notes`. */
export function importTable(decision: DrgElement, definitions: Definitions, notes: Set<string>): Table {
  // headerOf requires an id even if the key then comes from the attribute that keyOf prefers.
  const header = { ...headerOf(decision, definitions), key: keyOf(decision) };
  const logic = decision.decisionLogic as DecisionTable;
  const { hitPolicy, aggregation = "", input = [], output = [], rule: rules = [] } = logic;
  requireOneOf(hitPolicy, hitPolicies);
  if (aggregation) requireOneOf(aggregation, aggregations);
  if (output.length === 0) throw new Problem("A table needs an output");
  const note = (text: string) => notes.add(`${header.name}: ${text}`);
  const { itemDefinition: items = [], expressionLanguage } = definitions;

  const column = (
    variable: string,
    element: Element,
    declared: Declared,
    cells: (Expression | undefined)[],
  ): Column => {
    // The allowed values and the cells of all rules take part, so a type that the file doesn't
    // declare can be inferred from either.
    const type = columnType(
      declared.type,
      [declared.values, ...cells].map((cell) => textOf(cell?.text)),
    );
    // Null is always allowed.
    const allowed = textOf(declared.values?.text).replace(/,\s*null$/, "");
    // Its entries are missing if the attribute no longer agrees with the allowed values. Then the
    // text is read instead, and a limit that isn't a list of plain values ends up as a note.
    const exact = exactColumn(element, type, allowed);
    const entries = exact.entries ?? plainValues(type, allowed);
    if (allowed && !entries) note(`The limit ${allowed} of ${variable} is left out, and isn't checked.`);
    return {
      variable,
      ...exact,
      label: element.label || (exact.label ?? variable),
      type,
      entries: entries ?? [],
    };
  };
  const inputs = input.map((element, index) => {
    const { inputExpression, inputValues } = element;
    const declared = declaredType({ typeRef: inputExpression?.typeRef, allowedValues: inputValues }, items);
    const cells = rules.map(({ inputEntry }) => inputEntry?.[index]);
    const text = textOf(inputExpression?.text);
    // A plain name such as customer.age reads the same in either language, so it is kept without a
    // look at its language. The pattern also accepts an empty text.
    const isName = /^[\w.]*$/.test(text);
    const variable = !isName && isJuelEntry(inputExpression, expressionLanguage) ? juelText(text) : text;
    return column(variable, element, declared, cells);
  });
  // From here on inputs can be longer than input, the file's own list. Code that counts a rule's
  // entries has to use the latter.
  if (inputs.length === 0) inputs.push(constantInput);
  const outputs = output.map((element, index) => {
    const { name, typeRef, outputValues } = element;
    const declared = declaredType({ typeRef, allowedValues: outputValues }, items);
    // The decision's type describes its final result, which under an aggregation isn't what the
    // single cells hold. The type is searched by component only if there are several outputs, and
    // values declared at the output itself win.
    if (!aggregation) declared.values ??= resultValues(decision, output.length > 1 ? name : undefined, items);
    const cells = rules.map(({ outputEntry }) => outputEntry?.[index]);
    // The only output of a table needs no name: it is the decision's result.
    const result = column(name || decision.variable?.name || header.name, element, declared, cells);
    const ranking = textOf(declared.values?.text);
    // The order of the entries is the ranking, so losing them would change which rule wins. A text
    // without a comma has nothing to rank, and passes.
    if (isRanked(hitPolicy) && ranking.includes(",") && result.entries.length === 0) {
      throw new Problem(`${hitPolicy} can rank only by plain values, but ${result.variable} has ${ranking}`);
    }
    return result;
  });

  // Serves rules and default outputs alike. Entries are matched to columns by position, and a
  // missing one is read as an empty text, as for the constant input. An exact cell comes first,
  // since the text alone may not give it back.
  const cells = (kind: ColumnKind, entries: (Expression | undefined)[]): Cell[] =>
    (kind === "input" ? inputs : outputs).map((each, index) => {
      const text = textOf(entries[index]?.text);
      const exact = exactCell(kind, each, entries[index], text);
      if (exact) return exact;
      const read = kind === "input" ? inputCell : outputCell;
      return isJuelEntry(entries[index], expressionLanguage)
        ? { ...blankCell, text: juelText(text), language: "JUEL" }
        : read(each, text);
    });
  const table: Table = { ...header, hitPolicy, aggregation, inputs, outputs, rules: [] };
  for (const [index, { inputEntry = [], outputEntry = [], ...rule }] of rules.entries()) {
    // Compared with input, not inputs: a table without inputs has the constant column, for which
    // its rules hold no entry.
    if (inputEntry.length !== input.length || outputEntry.length !== outputs.length) {
      throw new Problem(`Rule ${index + 1} doesn't have one entry for each column`);
    }
    if (rule.description || rule.annotationEntry?.some(({ text }) => textOf(text))) {
      note("The annotations of its rules are left out.");
    }
    table.rules.push({
      inputs: cells("input", inputEntry),
      outputs: cells("output", outputEntry),
    });
  }
  const defaults = output.map(({ defaultOutputEntry }) => defaultOutputEntry);
  // One default is enough to add the rule; outputs without one get the cell of an empty text. It
  // has to stay last, after all rules of the file.
  if (defaults.some((entry) => textOf(entry?.text))) {
    note('Its default outputs are the last rule, "otherwise", which applies when no other rule does.');
    table.rules.push({
      inputs: inputs.map(() => otherwiseCell),
      outputs: cells("output", defaults),
    });
  }
  return table;
}

/** In a diagram, a decision names its table; elsewhere its id is the key. */
export const keyOf = (decision: Element): string => decision.$attrs["lumetry:table"] || requireId(decision);

/**
 * An empty name falls through to the next source, while an empty category or namespace attribute
 * is kept. So an export can state that a table has no namespace although the definitions have one.
 */
export const headerOf = (element: Element, { namespace = "" }: Definitions): Header => ({
  key: requireId(element),
  name: element.$attrs["lumetry:name"] || element.name || requireId(element),
  category: element.$attrs["lumetry:category"] ?? "",
  namespace: element.$attrs["lumetry:namespace"] ?? namespace,
  description: element.description ?? "",
});

/* Callers recognize these two failures by the wording of a schema validator. */

function requireId({ id }: Element): string {
  if (id) return id;
  throw new Problem(
    "cvc-datatype-valid.1.2.1: '' is not a valid value for 'NCName'. The attribute id is the key.",
  );
}

function requireOneOf(value: string, allowed: string[]): void {
  if (allowed.includes(value)) return;
  throw new Problem(`cvc-enumeration-valid: '${value}' is not in the enumeration [${allowed.join(", ")}].`);
}

function isJuelEntry(entry: Expression | undefined, defaultLanguage = "FEEL"): boolean {
  const text = textOf(entry?.text);
  // These texts mean the same in any language, so even an entry in an unsupported one passes.
  if (text === "" || text === "-") return false;
  const language = entry?.expressionLanguage || defaultLanguage;
  // The look of the text outweighs the declared language, so a JUEL expression is found even where
  // FEEL is the default. FEEL is searched anywhere in the name, because it is often given as a
  // URI.
  if (isJuel(text) || /^juel$/i.test(language)) return true;
  if (/feel/i.test(language)) return false;
  throw new Problem(`${text} is written in ${language}. Only FEEL and JUEL can be imported.`);
}

interface Declared {
  /** Undefined if the file doesn't tell. */
  type: string | undefined;
  /**
   * The nearest ones on the way to the built-in type. For outputs, importTable fills a gap with
   * those of the decision's type.
   */
  values: Expression | undefined;
}

/**
 * Patterns are tried from the top. Only the one for durations is open at its start, so that "days
 * and time duration" and "dayTimeDuration" both match. A name that fits none leaves the type to be
 * inferred.
 */
const builtInTypes: [name: RegExp, type: string][] = [
  [/^(string|time)$/i, "string"],
  [/^(number|integer|long|double|decimal)$/i, "number"],
  [/^boolean$/i, "boolean"],
  [/^date$/i, "date"],
  [/^(date and time|dateTime)$/i, "dateTime"],
  [/duration$/i, "duration"],
  [/^(list|collection)$/i, "collection"],
  [/^(context|json)$/i, "json"],
];

/** Some tools declare `date` for points in time. */
function columnType(declared: string | undefined, entries: string[]): string {
  // Finds "2024-01-31T08:00" but not "2024-01-31", so one entry with a time turns the whole column
  // into dateTime.
  const hasTimes = entries.some((text) => /"[\d-]+T\d/.test(text));
  return declared === "date" && hasTimes ? "dateTime" : (declared ?? inferType(entries));
}

type TypeUse = Pick<ItemDefinition, "typeRef" | "allowedValues" | "isCollection" | "itemComponent">;

/**
 * Drops a prefix or a namespace in braces: "feel:string" and "{uri}string" both give "string".
 */
const typeName = ({ typeRef = "" }: TypeUse): string => typeRef.trim().replace(/^.*[:}]/, "");

/** A use of a type, followed by the item definitions that lead from it to a built-in type. */
function typeChain(use: TypeUse, items: ItemDefinition[]): TypeUse[] {
  // For tRisk, defined as tLevel, defined as string, the chain is the use, tRisk and tLevel, whose
  // typeRef is the built-in name. Each definition found is removed from the search, so definitions
  // that refer to each other can't recurse forever.
  const item = items.find(({ name }) => name === typeName(use));
  const others = items.filter((each) => each !== item);
  return item ? [use, ...typeChain(item, others)] : [use];
}

const nearestValues = (chain: TypeUse[]) => chain.find((each) => each.allowedValues)?.allowedValues;

function declaredType(use: TypeUse, items: ItemDefinition[]): Declared {
  const chain = typeChain(use, items);
  // A list or a structure anywhere in the chain makes the whole value json. Only limits given at
  // the use itself are kept, as those further along may apply to the members.
  if (chain.some((each) => each.isCollection || each.itemComponent)) {
    return { type: "json", values: use.allowedValues };
  }
  const name = typeName(chain.at(-1) ?? use);
  return { type: builtInTypes.find(([pattern]) => pattern.test(name))?.[1], values: nearestValues(chain) };
}

/** The allowed values that the type of a decision's variable gives its only output, or the one named `component`. */
function resultValues(
  { variable = {} }: { variable?: TypeUse },
  component: string | undefined,
  items: ItemDefinition[],
) {
  const chain = typeChain(variable, items);
  if (component === undefined) return nearestValues(chain);
  // Looks through the components of every definition in the chain, then follows the member's own
  // type. If no component has the output's name, the result is undefined and the output stays
  // without limits.
  const member = chain.flatMap((each) => each.itemComponent ?? []).find(({ name }) => name === component);
  return member && nearestValues(typeChain(member, items));
}
