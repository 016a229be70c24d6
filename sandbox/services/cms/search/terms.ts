/*
 * Makes the test for each term that the query parser reads. `termReader` finds the field behind an
 * index name through the definitions, and `matcher` picks the comparison by data type: numbers by
 * value, times as far as the given text goes, the rest by pattern. A term without a field goes to
 * `anywhere`, which looks through name, description and properties. Names are resolved while the
 * query is read, so an unknown field is refused even if there are no objects.
 */
import { compareNumbers, digitsOf, HttpError, isNumeric, type Numeric, readNumber } from "#sandbox/kernel";
import type { Field, Fields } from "#sandbox/services/filter";
import { comparisonKindOf } from "#sandbox/services/filter";
import type { Definitions } from "../definitions/definitions.ts";
import type { ContentObject } from "../objects/content-object.ts";
import type { TermReader, Value } from "./query.ts";

type Match = (value: unknown) => boolean;

/** Finds values by the names that attributes have in the search index. */
export function termReader(
  definitions: Definitions,
  fields: Fields<ContentObject>,
): TermReader<ContentObject> {
  return (name, value) => {
    if (!name) return anywhere(value);
    const field = findIndexed(definitions, fields, name);
    if (!field)
      throw new HttpError(400, `The search index has no field ${name}`, { errorCode: "INVALID_QUERY" });
    const matches = matcher(field, value, name.includes("_txt"));
    // One fitting value of a repeating attribute is enough. A missing value never fits, so the
    // negated term holds for objects without one.
    return (object) => {
      const found = field.read(object);
      return (Array.isArray(found) ? found : [found]).some(
        (one) => one !== undefined && one !== null && matches(one),
      );
    };
  };
}

/**
 * "<type>.<attribute>_<suffix>" or "<trait>.<instance>.<attribute>_<suffix>"; the dots may be written as two
 * underscores. The suffix tells how the index treats the value.
 */
export function findIndexed(
  { types, traits }: Definitions,
  fields: Fields<ContentObject>,
  name: string,
): Field<ContentObject> | undefined {
  // `nw_review.first.reviewer_s` has three parts, so nw_review is looked up among the traits and
  // the field is `traits.nw_review.first.reviewer`. With two parts the owner is a type and the
  // attribute's name alone is the field.
  const path = name.replaceAll("__", ".").split(".");
  const [owner = "", indexed = ""] = [path[0], path.at(-1)];
  const { attributes = [] } = (path.length > 2 ? traits.get(owner) : types.get(owner)) ?? {};
  // The longest name wins: with attributes `net` and `net_amount`, the name `net_amount_d` fits
  // both and must lead to the second.
  const [attribute] = attributes
    .filter(({ name }) => indexed === name || indexed.startsWith(`${name}_`))
    .sort((a, b) => b.name.length - a.name.length);
  if (!attribute) return undefined;
  return fields.find(
    path.length > 2 ? ["traits", ...path.slice(0, -1), attribute.name].join(".") : attribute.name,
  );
}

function anywhere(value: Value): (object: ContentObject) => boolean {
  // A range without a field has nothing to be compared with and is read as `*`.
  const matches = patternMatcher(value.kind === "pattern" ? value.text : "*", true);
  return ({ name, description, properties }) =>
    [name, description, ...Object.values(properties).flat()].some(matches);
}

function matcher({ dataType }: Field<ContentObject>, value: Value, isWordwise: boolean): Match {
  const comparisonKind = comparisonKindOf(dataType);
  /** A day stands for all its moments. */
  const inPrecisionOf = (found: unknown, text: string) =>
    comparisonKind === "time" ? String(found).slice(0, text.length) : found;
  if (value.kind === "pattern") {
    // Text that reads as a number is compared by value, so 4862.40 finds 4862.4. Other text, such
    // as one with wildcards, is matched against the digits.
    const wanted = comparisonKind === "number" ? readNumber(value.text) : undefined;
    if (wanted !== undefined) return (found) => compareNumbers(found as Numeric, wanted) === 0;
    const matches = patternMatcher(value.text, isWordwise);
    return (found) => matches(isNumeric(found) ? digitsOf(found) : inPrecisionOf(found, value.text));
  }
  const { from, to, withFrom, withTo } = value;
  const order = (found: unknown, bound: string): number => {
    if (comparisonKind === "number")
      return Math.sign(compareNumbers(found as Numeric, readNumber(bound) ?? 0));
    // For the bound 2025-06-30 a moment of that day is cut to ten characters and equals it. So `[`
    // takes in the whole day and `{` leaves out the whole day.
    const text = String(inPrecisionOf(found, bound));
    return text < bound ? -1 : text > bound ? 1 : 0;
  };
  // `order` gives exactly -1, 0 or 1. Above -1 therefore takes in the bound, above 0 leaves it
  // out; the upper end mirrors this.
  return (found) =>
    (from === undefined || order(found, from) > (withFrom ? -1 : 0)) &&
    (to === undefined || order(found, to) < (withTo ? 1 : 0));
}

/** Text fields find words without regard to case, others the whole value. */
function patternMatcher(text: string, isWordwise: boolean): Match {
  // Escaping comes first, or the dots put in for the wildcards would be escaped too.
  const source = text
    .replace(/[\\^$.+()[\]{}|/]/g, "\\$&")
    .replaceAll("*", ".*")
    .replaceAll("?", ".");
  // Wordwise, no letter or digit may adjoin the match: `voss` fits "estimate Voss.pdf" but not
  // "Vossen". The u flag is what makes `\p` work, and s lets `*` run across line breaks.
  const whole = new RegExp(
    isWordwise ? `(?<![\\p{L}\\p{N}])${source}(?![\\p{L}\\p{N}])` : `^${source}$`,
    isWordwise ? "isu" : "su",
  );
  return (found) => typeof found !== "object" && whole.test(String(found));
}
