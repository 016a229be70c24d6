/** Caches what `create` returns by its arguments. Making an `Intl` formatter costs far more than using one. */
export function memoize<Args extends (string | number | boolean)[], Result>(
  create: (...args: Args) => Result,
): (...args: Args) => Result {
  const results = new Map<string, Result>();
  return (...args) => {
    const key = args.join("|");
    const result = results.get(key) ?? create(...args);
    results.set(key, result);
    return result;
  };
}

/** A tag that `Intl` accepts: "de_CH" becomes "de-CH", and what is no locale at all "en-US". */
export function toLanguageTag(locale: string): string {
  try {
    return Intl.getCanonicalLocales(locale.replaceAll("_", "-"))[0] ?? "en-US";
  } catch {
    return "en-US";
  }
}

/**
 * Turns tabs and all kinds of spaces into ordinary spaces, the digits of other scripts into Latin ones, and the wide signs of
 * Japanese and Chinese keyboards into narrow ones. Removes direction marks.
 */
export function cleanUpText(text: string): string {
  return text
    .replace(/[\t\p{Zs}]/gu, " ")
    .replace(/[\uff0b-\uff1a]/g, (wide) => String.fromCharCode(wide.charCodeAt(0) - 0xfee0))
    .replace(/(?!\d)\p{Nd}/gu, latinDigit)
    .replace(/[\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]/g, "");
}

/** The ten digits of a script follow each other. */
function latinDigit(digit: string): string {
  const code = digit.codePointAt(0) ?? 0;
  let zero = code;
  while (/\p{Nd}/u.test(String.fromCodePoint(zero - 1))) zero--;
  return String((code - zero) % 10);
}

export function findPartValueByType(
  parts: readonly { type: string; value: string }[],
  type: string,
): string | undefined {
  return parts.find((part) => part.type === type)?.value;
}

/** Values one after the other. A comma can't part those that have some: "1,5; 2,25". */
export const listText = (values: readonly string[]): string =>
  values.join(values.some((value) => value.includes(",")) ? "; " : ", ");
