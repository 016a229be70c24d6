import regular from "@fontsource/ibm-plex-sans/files/ibm-plex-sans-latin-400-normal.woff2?url";
import medium from "@fontsource/ibm-plex-sans/files/ibm-plex-sans-latin-500-normal.woff2?url";
import semibold from "@fontsource/ibm-plex-sans/files/ibm-plex-sans-latin-600-normal.woff2?url";
import extendedRegular from "@fontsource/ibm-plex-sans/files/ibm-plex-sans-latin-ext-400-normal.woff2?url";
import extendedMedium from "@fontsource/ibm-plex-sans/files/ibm-plex-sans-latin-ext-500-normal.woff2?url";
import extendedSemibold from "@fontsource/ibm-plex-sans/files/ibm-plex-sans-latin-ext-600-normal.woff2?url";
import { adoptSheet, sharedSheet } from "#base/styles";

export interface Font {
  readonly family: string;
  readonly url: string;
  /** One weight, or the range of a variable font. */
  readonly weight: string;
  /** The characters that it is loaded for; else all but loose accents. */
  readonly range?: string;
}

/** Letters such as "ę", "ř" and "ğ", which have a file of their own. */
export const extendedLatin = "U+100-24F";

/** With the loose accents of the Latin files, browsers misplace those of Vietnamese letters, such as "ễ", in the whole page. */
const allButAccents = "U+0-2FF, U+370-10FFFF";

/** Hosts' stylesheets know the text font as "Orvessa Sans". */
const textFonts: readonly Font[] = [
  { family: "IBM Plex Sans", weight: "400", url: regular },
  { family: "IBM Plex Sans", weight: "500", url: medium },
  { family: "IBM Plex Sans", weight: "600", url: semibold },
  { family: "Orvessa Sans", weight: "400", url: regular },
  { family: "Orvessa Sans", weight: "700", url: semibold },
  { family: "IBM Plex Sans", weight: "400", url: extendedRegular, range: extendedLatin },
  { family: "IBM Plex Sans", weight: "500", url: extendedMedium, range: extendedLatin },
  { family: "IBM Plex Sans", weight: "600", url: extendedSemibold, range: extendedLatin },
  { family: "Orvessa Sans", weight: "400", url: extendedRegular, range: extendedLatin },
  { family: "Orvessa Sans", weight: "700", url: extendedSemibold, range: extendedLatin },
];

/** Declares the fonts to the page for good, since browsers ignore `@font-face` in a shadow tree. */
export function adoptFonts(ownFonts: readonly Font[] = []): void {
  const rules = [...textFonts, ...ownFonts].map(
    ({ family, weight, url, range = allButAccents }) =>
      `@font-face { font-family: "${family}"; font-weight: ${weight}; font-display: swap; src: url("${url}") format("woff2"); unicode-range: ${range}; }`,
  );
  adoptSheet(document, sharedSheet(rules.join("\n")));
}
