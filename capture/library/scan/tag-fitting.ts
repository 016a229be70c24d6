/** Fits a requested setting to what a scanner offers. Each rule gives undefined when nothing is usable. */
import { Brightness, PageSize } from "../batch/scanner-options.ts";
import { ChoiceKind, TagChoices } from "./protocol.ts";

/** Told about each value that the tag doesn't accept. */
export type OnInvalid = (value: number) => void;

/**
 * A second name to try when the scanner doesn't offer the first. The ISO and JIS forms of a B size
 * share one, so their difference is lost there. A size without an entry has only its own name.
 */
const pageSizeAlternates: Partial<Record<PageSize, string>> = {
  A4: "A4",
  A5: "A5",
  A6: "A6",
  B5_ISO: "B5",
  B5_JIS: "B5",
  B6_ISO: "B6",
  B6_JIS: "B6",
  Letter: "LETTER",
  Legal: "LEGAL",
};

const isList = ({ choiceKind }: TagChoices) => choiceKind === ChoiceKind.List;
const isRange = ({ choiceKind }: TagChoices) => choiceKind === ChoiceKind.Range;

/** In a range, a value above 0 is a percentage of the maximum. */
const scaled = (value: number, choices: TagChoices) =>
  isRange(choices) && value > 0 ? Math.round((value * (choices.maxValue ?? 0)) / 100) : value;

export function fitBrightness(value: number, choices: TagChoices, onInvalid: OnInvalid): number | undefined {
  if (!isList(choices) && !isRange(choices)) return undefined;
  // With a maximum of 1000, 50 becomes 500. Zero and negative values pass unchanged.
  const wanted = scaled(value, choices);
  // A list has no maximum to take a percentage of, so a value above 0 is refused there even if it
  // is listed.
  if (choices.isValidValue(wanted) && !(isList(choices) && value > 0)) return wanted;
  onInvalid(wanted);
  return Brightness.Normal;
}

export function fitContrast(value: number, choices: TagChoices, onInvalid: OnInvalid): number | undefined {
  if (!isList(choices) && !isRange(choices)) return undefined;
  const wanted = scaled(value, choices);
  if (choices.isValidValue(wanted)) return wanted;
  onInvalid(wanted);
  const { integerList = [], maxValue = 0 } = choices;
  // The middle entry, or the upper of two: index 2 for both four and five entries. An empty list
  // gives undefined.
  if (isList(choices)) return integerList[Math.floor(integerList.length / 2)];
  // A missing or zero step counts as 1, which avoids a division by zero. A maximum of 255 with a
  // step of 10 gives 120.
  const step = choices.stepValue || 1;
  return Math.floor(maxValue / 2 / step) * step;
}

export function fitInteger(
  value: number,
  fallback: number | undefined,
  choices: TagChoices,
  onInvalid: OnInvalid,
): number | undefined {
  if (!isList(choices) && !isRange(choices)) return undefined;
  // The set drops a fallback that is missing or equal to the value, so `onInvalid` isn't told
  // twice of one number.
  for (const candidate of new Set([value, fallback ?? value])) {
    if (choices.isValidValue(candidate)) return candidate;
    onInvalid(candidate);
  }
  return undefined;
}

type Rational = [numerator: number, denominator: number];

/**
 * Gives a fraction because scanners may offer resolutions as such. In a list, the first entry that
 * isn't below `dpi` wins, else the last: of 200 and 300, 250 gets 300, and so does 700.
 */
export function fitResolution(dpi: number, choices: TagChoices): Rational | undefined {
  if (isList(choices)) {
    const { integerList = [], rationalDenominatorList: denominators = [] } = choices;
    if (!denominators.length) return undefined;
    const offered = integerList.map((numerator, index): Rational => [numerator, denominators[index] ?? 1]);
    if (offered.some((entry) => quotient(entry) === dpi)) return [dpi, 1];
    return offered.find((entry) => quotient(entry) >= dpi) ?? offered.at(-1);
  }
  if (!isRange(choices)) return undefined;
  const min: Rational = [choices.minValue ?? 0, choices.minDenominatorValue || 1];
  const max: Rational = [choices.maxValue ?? 0, choices.maxDenominatorValue || 1];
  // Rounded to a whole number, and at least 1: 25/10 becomes 3.
  const step = Math.round(quotient([choices.stepValue ?? 0, choices.stepDenominatorValue || 1])) || 1;
  if (TagChoices.isValidRangeValue(dpi, quotient(min), quotient(max), step)) return [dpi, 1];
  if (dpi > quotient(max)) return max;
  if (dpi < quotient(min)) return min;
  // Reached only between the limits. With a step of 100, a refused 310 becomes 300.
  return [Math.round(dpi / step) * step, 1];
}

const quotient = ([numerator, denominator]: Rational) => numerator / denominator;

export function fitPageSize(pageSize: PageSize, choices: TagChoices): string | undefined {
  if (!isList(choices) || !choices.stringList) return undefined;
  const names = [pageSize, pageSizeAlternates[pageSize]];
  // Undefined is kept for a tag without a list of names; a size that isn't offered falls back to
  // the scanner's maximum.
  return names.find((name) => name && choices.isValidValue(name)) ?? PageSize.ScannersMaximum;
}

/** For a trace. */
export function describeChoices(choices: TagChoices): string {
  // Whatever isn't a range is shown as a list, and one without integers appears as "[null]".
  const { integerList, minValue, maxValue, stepValue } = choices;
  return isRange(choices)
    ? `min ${minValue}, max ${maxValue}, step ${stepValue}`
    : `[${integerList ?? null}]`;
}
