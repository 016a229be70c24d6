import { Problem } from "#sandbox/models/expressions";
import { blankCell, type Cell, type Column, isBlank, isJuel, noOperator } from "./table.ts";

/*
 * The FEEL text of a table's cells, and back. Export and evaluation use the same text, so they can't disagree.
 */

/** The unary tests of an input cell that isn't JUEL. */
export function inputText(column: Column, cell: Cell): string {
  const { type } = column;
  if (isBlank(cell)) return "-";
  if (cell.language) return cell.text;
  if (type === "json") return `? = ${literal(type, cell.text)}`;
  const form = formsOf(type).find(({ operator }) => operator === cell.operator);
  if (!form) throw new Problem(`The operator "${cell.operator}" doesn't apply to the type ${type}`);
  return (
    form.before +
    valuesOf(column, cell)
      .map((item) => literal(type, item))
      .join(", ") +
    form.after
  );
}

/** The single values of a cell that holds no expression: several only where its operator takes a list. */
export function valuesOf({ type, entries }: Column, { operator, text }: Cell): string[] {
  const isList = formsOf(type).some((form) => form.operator === operator && form.isList);
  return isList && !entries.includes(text) ? splitList(text) : [text];
}

/** The expression of an output cell that isn't JUEL. */
export function outputText({ type }: Column, cell: Cell): string {
  if (isBlank(cell)) return "null";
  return cell.language ? cell.text : literal(type, cell.text);
}

export const entriesText = ({ type, entries }: Column): string =>
  entries.map((entry) => literal(type, entry)).join(", ");

/** An operator with its value where one says exactly the same; otherwise the text stays FEEL. */
export function inputCell(column: Column, text: string): Cell {
  if (text === "" || text === "-") return blankCell;
  // Some tools write equality with an operator.
  const test = text
    .replace(/^==?\s*/, "")
    // In "!= 5, 6" only the first value is excluded.
    .replace(/^!=\s*(.*)$/s, (all, rest) =>
      plainValues(column.type, rest)?.length === 1 ? `not(${rest})` : all,
    );
  for (const { operator, before, after, isList } of formsOf(column.type)) {
    if (!test.startsWith(before) || !test.endsWith(after)) continue;
    const values = plainValues(column.type, test.slice(before.length, test.length - after.length));
    if (!values || (isList ? values.some((value) => /^\[|,/.test(value)) : values.length > 1)) continue;
    if (isOffered(column, values.join(","))) return { operator, text: values.join(","), language: "" };
  }
  return { operator: noOperator, text: text.replace(/^==/, "="), language: "FEEL" };
}

export function outputCell(column: Column, text: string): Cell {
  if (text === "" || text === "-" || text === "null") return blankCell;
  const [value, ...more] = plainValues(column.type, text) ?? [];
  const isPlain = value !== undefined && more.length === 0 && isOffered(column, value);
  return isPlain ? { ...blankCell, text: value } : { ...blankCell, text, language: "FEEL" };
}

/** The values of a list of literals, as cells hold them; undefined if a cell can't hold one of them. */
export function plainValues(type: string, list: string): string[] | undefined {
  const literals = list.match(literalPattern) ?? [];
  const separators = list.replace(literalPattern, "#").replace(/\s/g, "");
  if (literals.length === 0 || separators !== literals.map(() => "#").join(",")) return undefined;
  const values = literals.map((text) => /"(.*)"/s.exec(text)?.[1] ?? text);
  const isExact = (value: string, index: number) =>
    value === value.trim() &&
    !/^-?$|[\\\n]/.test(value) &&
    !isJuel(value) &&
    literalOrNone(type, value) === literals[index];
  return values.every(isExact) ? values : undefined;
}

/** The type of a column that declares none: that of its literals, if they agree and nothing else is there. */
export function inferType(texts: string[]): string {
  const simple = texts.filter((text) => /^(not)?[\s<>=!,.()[\]]*$/.test(text.replace(literalPattern, "")));
  const [type = "json", ...others] = new Set(
    simple.flatMap((text) => text.match(literalPattern) ?? []).map(typeOfLiteral),
  );
  return others.length === 0 ? type : "json";
}

/** Times of day have no column type. They are FEEL entries in a string column. */
export const hasTimeOfDay = ({ language, text }: Cell): boolean =>
  language === "FEEL" && /(?:^|[[(\]<>=,.])\s*(?:time\(|@)"\d\d:/.test(text);

/** A column with allowed values shows its cells as a choice among them. */
const isOffered = ({ entries }: Column, text: string): boolean =>
  entries.length === 0 || entries.includes(text);

/** What an operator writes around its value or its list of values. */
interface Form {
  operator: string;
  before: string;
  after: string;
  isList: boolean;
}

const single = (operator: string, before = operator, after = ""): Form => ({
  operator,
  before,
  after,
  isList: false,
});
const list = (...form: Parameters<typeof single>): Form => ({ ...single(...form), isList: true });

const equality = [single("==", ""), single("!=", "not(", ")")];
const order = ["<=", ">=", "<", ">"].map((operator) => single(operator));
const membership = [list("IS IN", ""), list("IS NOT IN", "not(", ")")];
const isContained = "] satisfies list contains(flatten([?]), item)";
const containment = [
  list("ANY OF", "some item in [", isContained),
  list("NONE OF", "(some item in [", `${isContained}) = false`),
  list("ALL OF", "every item in [", isContained),
  list("NOT ALL OF", "(every item in [", `${isContained}) = false`),
];

const forms = new Map([
  ["string", [...equality, ...membership]],
  ["boolean", equality],
  ["collection", [...containment, list("==", "? = [", "]"), list("!=", "? != [", "]")]],
  ["json", []],
  ["dateTime", [...equality, ...order, ...membership, ...containment]],
]);

const formsOf = (type: string): Form[] => forms.get(type) ?? [...equality, ...order, ...membership];

export const stringPattern = String.raw`"(?:[^"\\]|\\.)*"`;
const numberPattern = String.raw`-?(?:\d+(?:\.\d+)?|\.\d+)`;
const literalPattern = new RegExp(
  String.raw`(?:date and time|date|duration)\(${stringPattern}\)|${stringPattern}|${numberPattern}|true|false`,
  "g",
);
const quoted = new RegExp(`^${stringPattern}$`);
const listItem = new RegExp(String.raw`\s*${stringPattern}\s*(?=,|$)|[^,]+`, "g");

const splitList = (text: string): string[] =>
  (text.replace(/^\[(.*)\]$/s, "$1").match(listItem) ?? []).map((item) => item.trim()).filter(Boolean);

function typeOfLiteral(text: string): string {
  if (text.startsWith('"')) return "string";
  if (text.startsWith("date and time")) return "dateTime";
  return /^(date|duration)/.exec(text)?.[1] ?? (/\d/.test(text) ? "number" : "boolean");
}

/** A plain value in FEEL. */
export function literal(type: string, value: string): string {
  const text = literalOrNone(type, value);
  if (text === undefined) throw new Problem(`"${value}" is no value of the type ${type}`);
  return text;
}

function literalOrNone(type: string, value: string): string | undefined {
  switch (type) {
    case "number":
      // Allowed values may be written with a decimal comma.
      return /^[+-]?(\d+([.,]\d*)?|[.,]\d+)$/.test(value)
        ? value.replace(/^\+|[.,]$/g, "").replace(",", ".")
        : undefined;
    case "boolean":
      return /^(true|false)$/.test(value) ? value : undefined;
    case "date":
      return isRealTime(`${value}T00:00:00`) ? `date("${value}")` : undefined;
    case "dateTime":
      return isRealTime(value) ? `date and time("${value}")` : undefined;
    case "duration":
      // FEEL has no weeks.
      return /^-?P(?=T?\d)(\d+Y)?(\d+M)?(\d+[DW])?(T(\d+H)?(\d+M)?(\d+(\.\d+)?S)?)?$/.test(value)
        ? `duration("${value.replace(/(\d+)W/, (_, weeks) => `${weeks * 7}D`)}")`
        : undefined;
    case "json":
      return isJson(value) ? value : JSON.stringify(value);
    case "collection":
      return literalOrNone("number", value) ?? literalOrNone("boolean", value) ?? literal("string", value);
    default:
      return quoted.test(value) ? value : JSON.stringify(value);
  }
}

/** Whether the text is a time of the calendar in the form YYYY-MM-DDTHH:mm:ss. */
const isRealTime = (text: string): boolean => new Date(`${text}Z`).toJSON() === `${text}.000Z`;

function isJson(text: string): boolean {
  try {
    JSON.parse(text);
    return true;
  } catch {
    return false;
  }
}
