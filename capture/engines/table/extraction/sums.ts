/**
 * A flat fee and a subtotal look alike: a label and an amount. Arithmetic tells them apart in any language,
 * because a sum line repeats the total of the rows above it.
 */
import { at, sum } from "../arithmetic.ts";

/** A line with an entry in the column of amounts. */
export interface AmountLine {
  /**
   * A `row` is certain. A `bare` line passed as a row with only a label and an amount, a `short` one lacks
   * too many cells to pass, and a `foreign` one has no label in the column of text.
   */
  kind: "row" | "bare" | "short" | "foreign";
  /** 0 if it can't be read. */
  amount: number;
  label: string;
  page: number;
}

/** The lines from one sum to the next. */
interface Group<Line> {
  lines: Line[];
  /** A sum stands directly before it on the same page. */
  followsSum: boolean;
  /** What the closing sum adds up: this group or all so far, and with or without the short lines. */
  closedBy?: { isCumulative: boolean; withShortLines: boolean };
}

/** Tax, payment and balance take at most so many lines after a sum. */
const maxClosingLines = 3;

/** So many lines are searched for a sum that shows an apparent sum to be a row. */
const lookahead = 50;

/** The lines, given in reading order, that are rows of the table. */
export function selectItems<Line extends AmountLine>(lines: readonly Line[]): Line[] {
  return splitAtSums(lines).flatMap(({ lines, followsSum, closedBy }) => {
    if (!lines.some(isAccepted)) return [];
    const hasOwnSum = closedBy?.isCumulative === false;
    const isClosing = followsSum && !hasOwnSum && !lines.some(({ kind }) => kind === "row");
    if (isClosing) return lines.length > maxClosingLines ? lines.filter(isAccepted) : [];
    if (!closedBy) return withEnclosedShortLines(lines);
    return withoutTax(lines.filter(closedBy.withShortLines ? ({ kind }) => kind !== "foreign" : isAccepted));
  });
}

/** The value of a text with one number, whatever its separators and currency; nothing for other texts. */
export function readAmount(text: string): { amount: number; decimals: number } | undefined {
  const [, before = "", number, after = ""] = /^(\D*)(\d(?:[\d.,'’\s]{0,20}\d)?)(\D*)$/.exec(text) ?? [];
  if (!number) return undefined;
  // Three digits after the last separator are thousands.
  const decimals = /[.,](\d{1,2}|\d{4,})$/.exec(number)?.[1]?.length ?? 0;
  const isNegative = /[-−–(]/.test(before) || /^\s?[-−–]/.test(after);
  return { amount: (Number(number.replace(/\D/g, "")) / 10 ** decimals) * (isNegative ? -1 : 1), decimals };
}

/** Such a value among the rows' texts is from another table, or a sum. */
export const isMoney = (text: string): boolean => readAmount(text)?.decimals === 2 && !/\p{L}/u.test(text);

const isAccepted = ({ kind }: AmountLine) => kind === "row" || kind === "bare";

const totalOf = (lines: readonly AmountLine[]) => sum(lines.map(({ amount }) => amount));

/** A credit note may leave the sign off its sum. */
const isSameAmount = (a: number, b: number) => a !== 0 && Math.abs(Math.abs(a) - Math.abs(b)) < 0.005;

/** The sums themselves are left out. */
function splitAtSums<Line extends AmountLine>(lines: readonly Line[]): Group<Line>[] {
  const groups: Group<Line>[] = [{ lines: [], followsSum: false }];
  let [carried, accepted, short] = [0, 0, 0];
  for (const [index, line] of lines.entries()) {
    const group = at(groups, groups.length - 1);
    // A row often equals one or two others by chance, as with 10, 20 and 30.
    const mayCloseGroup = line.kind !== "bare" || group.lines.length > 2;
    const closedBy = closings.find(
      ({ isCumulative, withShortLines }) =>
        line.kind !== "row" &&
        (isCumulative ? groups.length > 1 : mayCloseGroup) &&
        isSameAmount(line.amount, (isCumulative ? carried : 0) + accepted + (withShortLines ? short : 0)),
    );
    if (closedBy && !isCountedLater(lines.slice(index, index + lookahead))) {
      group.closedBy = closedBy;
      groups.push({ lines: [], followsSum: lines[index + 1]?.page === line.page });
      carried += accepted + (closedBy.withShortLines ? short : 0);
      accepted = short = 0;
      continue;
    }
    group.lines.push(line);
    if (isAccepted(line)) accepted += line.amount;
    else if (line.kind === "short") short += line.amount;
  }
  return groups;
}

const closings = [false, true].flatMap((withShortLines) =>
  [false, true].map((isCumulative) => ({ isCumulative, withShortLines })),
);

/** The first line equals the sum above it only by chance: a later sum counts both. */
function isCountedLater([first, ...later]: readonly AmountLine[]): boolean {
  if (!first || first.kind === "foreign") return false;
  let total = 2 * first.amount;
  return later.some(({ kind, amount }) => {
    const isSum = kind !== "row" && isSameAmount(amount, total);
    total += amount;
    return isSum;
  });
}

/** Without a sum as proof, a short line counts between two rows, if it is too small to be their subtotal. */
function withEnclosedShortLines<Line extends AmountLine>(lines: readonly Line[]): Line[] {
  const lastRows = new Map(lines.flatMap((line, index) => (isAccepted(line) ? [[line.page, index]] : [])));
  let subtotal = 0;
  return lines.filter((line, index) => {
    if (line.page !== lines[index - 1]?.page) subtotal = 0;
    const isEnclosed = index < (lastRows.get(line.page) ?? -1);
    const isItem =
      isAccepted(line) || (line.kind === "short" && isEnclosed && Math.abs(line.amount) < Math.abs(subtotal));
    subtotal = isItem ? subtotal + line.amount : 0;
    return isItem;
  });
}

/** A total may include the tax without a subtotal before it. The tax line names its rate. */
function withoutTax<Line extends AmountLine>(lines: Line[]): Line[] {
  const last = lines.at(-1);
  const rate = last?.kind !== "row" && /(\d{1,2}(?:[.,]\d+)?)\s?%/.exec(last?.label ?? "")?.[1];
  if (!last || !rate) return lines;
  const others = lines.slice(0, -1);
  const tax = (totalOf(others) * Number(rate.replace(",", "."))) / 100;
  return Math.abs(tax - last.amount) < 0.05 ? others : lines;
}
