import { readDecimal } from "#base/culture";
import { cleanUpText, findPartValueByType, memoize, toLanguageTag } from "#base/intl";
import { digitsOrText } from "#base/number";
import { CultureResolver } from "./culture-resolver.ts";

export interface NumberFormatInfo {
  dec: string;
  grp: string;
  /** The digits 0 to 9; empty where the culture writes ASCII digits. */
  digitMapping: readonly string[];
}

const numberFormatInfo = memoize((culture: string): NumberFormatInfo => {
  const formatter = new Intl.NumberFormat(toLanguageTag(culture));
  const separator = (type: string) =>
    cleanUpText(findPartValueByType(formatter.formatToParts(1000000.5), type) ?? "");
  const digits = Array.from({ length: 10 }, (_, digit) => formatter.format(digit));
  return {
    dec: separator("decimal"),
    grp: separator("group"),
    digitMapping: digits[0] === "0" ? [] : digits,
  };
});

/** Exchanges the culture's separators for "." and ",", or the other way round, then also with its digits. */
export function localizeNumberText(
  text: string,
  toInvariant: boolean,
  culture: string,
  upperCase = false,
): string {
  const { dec, grp, digitMapping } = numberFormatInfo(culture);
  const convert = (character: string) => {
    if (toInvariant) return character === dec ? "." : cleanUpText(character) === grp ? "," : character;
    if (character === "." || character === ",") return character === "." ? dec : grp;
    return (/\d/.test(character) && digitMapping[Number(character)]) || character;
  };
  const converted = [...text].map(convert).join("");
  return upperCase ? converted.toUpperCase() : converted;
}

/** Reads and writes numbers. `viewFormat` is a letter with decimals ("N2", "F0") or a pattern ("#,##0.0#"). */
export class NumberParser {
  constructor(
    readonly viewFormat = "",
    readonly upperCase = false,
    readonly culture = "",
  ) {
    this.culture ||= CultureResolver.currentCulture;
  }

  parse(text: string): number | undefined {
    const number = this.#read(text)?.toNumber();
    return Number.isFinite(number) ? number : undefined;
  }

  /** Like `parse`, but a number with more digits than a double holds comes as plain text, such as "1234.5". */
  parseExactly(text: string): number | string | undefined {
    const number = this.parse(text);
    const decimal = this.#read(text);
    return number === undefined || decimal?.equals(number) ? number : decimal?.toFixed();
  }

  format(number: number): string {
    const invariant = new Intl.NumberFormat("en-US", formatOptions(this.viewFormat)).format(number);
    return localizeNumberText(invariant, false, this.culture, this.upperCase);
  }

  #read(text: string) {
    // An article code, such as "1E5". Numbers as text have a sign there: "1e+21".
    return /\de\d/i.test(text) ? undefined : readDecimal(digitsOrText(text, this.culture));
  }
}

const maxFractionDigits = 20;

function formatOptions(viewFormat: string): Intl.NumberFormatOptions {
  const options = (useGrouping: boolean, minimum: number, maximum = minimum) => ({
    useGrouping,
    minimumFractionDigits: Math.min(minimum, maxFractionDigits),
    maximumFractionDigits: Math.min(maximum, maxFractionDigits),
  });
  const [, letter, digits] = /^([CFN])(\d*)$/.exec(viewFormat.toUpperCase()) ?? [];
  if (letter) return options(letter !== "F", Number(digits || 2));
  if (!/^[#0,.]+$/.test(viewFormat)) return options(false, 0, maxFractionDigits);
  const fraction = viewFormat.split(".")[1] ?? "";
  return options(viewFormat.includes(","), fraction.lastIndexOf("0") + 1, fraction.length);
}
