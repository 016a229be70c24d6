import { type Answer, type Call, HttpError, passesAsTyped, withoutCase } from "#sandbox/kernel";

/** Whether a row fits the text that a query gives for it. */
export type Filter<Row> = (row: Row, text: string) => boolean;

export interface ListForm<Row> {
  /** The key of the rows in the answer. */
  key: string;
  /** By query parameter. Any other parameter that names a column must equal it. */
  filters?: Record<string, Filter<Row>>;
  /** Some of the real lists don't tell how many rows there are. */
  untold?: true;
  /** Adds what is costly to find out to the rows of the page. */
  view?(row: Row): object;
}

/** Callers that give no count expect all. */
const DEFAULT_COUNT = 1000;

/** Answers a page of rows in the form of the workflow, history, case and decision services. */
export function answerList<Row extends object>(call: Call, all: Iterable<Row>, form: ListForm<Row>): Answer {
  const { query } = call;
  const [offset, count] = [readCount(query, "offset", 0), readCount(query, "count", DEFAULT_COUNT)];
  const conditions = [...query].filter(([name]) => !about.has(name));
  const fitting = [...all].filter((row) => fits(row, conditions, form.filters ?? {}));
  const rows = sorted(fitting, query.get("sort"), query.get("order"));
  const total = rows.length;
  return {
    status: 200,
    body: {
      _embedded: { [form.key]: rows.slice(offset, offset + count).map((row) => form.view?.(row) ?? row) },
      page: { offset, count, ...(!form.untold && { totalElements: total }) },
      _links: {
        self: { href: addressAt(call, offset) },
        ...(offset + count < total && { next: { href: addressAt(call, offset + count) } }),
        ...(offset > 0 && { previous: { href: addressAt(call, Math.max(0, offset - count)) } }),
      },
    },
  };
}

export function readCount(query: URLSearchParams, name: string, missing: number): number {
  const text = query.get(name) ?? String(missing);
  if (/^\d+$/.test(text)) return Number(text);
  throw new HttpError(400, `${name} must be a whole number from 0`, { errorCode: "INVALID_PARAMETER" });
}

const about = new Set(["offset", "count", "sort", "order"]);

function fits<Row extends object>(
  row: Row,
  conditions: [name: string, text: string][],
  filters: Record<string, Filter<Row>>,
): boolean {
  return conditions.every(([name, text]) => {
    if (Object.hasOwn(filters, name)) return filters[name]?.(row, text);
    return !Object.hasOwn(row, name) || textOf(row, name) === text;
  });
}

/** Empty values come last in both directions. */
function sorted<Row extends object>(rows: Row[], column: string | null, order: string | null): Row[] {
  if (!column) return rows;
  const filled = rows.filter((row) => textOf(row, column));
  filled.sort((a, b) => compare(cell(a, column), cell(b, column)));
  // Reversing also lists rows with equal timestamps newest first.
  if (order?.toLowerCase() === "desc") filled.reverse();
  return [...filled, ...rows.filter((row) => !textOf(row, column))];
}

const cell = (row: object, column: string): unknown =>
  Object.hasOwn(row, column) ? (row as Record<string, unknown>)[column] : undefined;

const collator = new Intl.Collator("en", { sensitivity: "base" });

function compare(a: unknown, b: unknown): number {
  if (a === b) return 0;
  if (typeof a === "number" && typeof b === "number") return a - b;
  return collator.compare(String(a), String(b));
}

function addressAt({ origin, path, query }: Call, offset: number): string {
  const moved = new URLSearchParams(query);
  moved.set("offset", String(offset));
  return `${origin}${path}?${moved}`;
}

const textOf = (row: object, column: string): string => String(cell(row, column) ?? "");

/** "%" stands for any text. */
export const like =
  (column: string): Filter<object> =>
  (row, pattern) => {
    const parts = withoutCase(pattern)
      .split("%")
      .map((part) => part.replace(/[\\^$.*+?()[\]{}|]/g, "\\$&"));
    const expression = new RegExp(`^${parts.join(".*")}$`, "s");
    return passesAsTyped(textOf(row, column), (text) => expression.test(text));
  };

export const equals =
  (column: string): Filter<object> =>
  (row, text) =>
    textOf(row, column) === text;

export const after =
  (column: string): Filter<object> =>
  (row, text) =>
    compareTime(row, column, text) > 0;

export const before =
  (column: string): Filter<object> =>
  (row, text) =>
    compareTime(row, column, text) < 0;

/** On the same day. */
export const on =
  (column: string): Filter<object> =>
  (row, text) =>
    textOf(row, column).slice(0, 10) === readTime(text).toISOString().slice(0, 10);

/** Rows without a time match neither "before" nor "after". */
function compareTime(row: object, column: string, text: string): number {
  const time = textOf(row, column);
  return time ? new Date(time).getTime() - readTime(text).getTime() : 0;
}

function readTime(text: string): Date {
  const time = new Date(text);
  if (Number.isNaN(time.getTime())) {
    throw new HttpError(400, `"${text}" is no date`, { errorCode: "INVALID_PARAMETER" });
  }
  return time;
}

/** Filters by a lower or upper bound. */
export const least =
  (column: string): Filter<object> =>
  (row, text) =>
    Number(cell(row, column)) >= Number(text);

export const most =
  (column: string): Filter<object> =>
  (row, text) =>
    Number(cell(row, column)) <= Number(text);
