/** Builds the constructed sheets that shadow roots adopt. Each text is parsed once a page. */
import { forcedColorsRule } from "#base/palette";
import { fallbackTheme, type ThemeFamily, type ThemeRecord } from "#forms/themes";
import classic from "./styles/common.classic.css?inline";
import base from "./styles/common.css?inline";
import yelq from "./styles/common.yelq.css?inline";

/** The CSS of a control: what all themes share, and what each theme family adds. */
export type ControlStyles = Partial<Record<"base" | ThemeFamily, string | undefined>>;

const commonStyles: ControlStyles = { base: base + forcedColorsRule(), yelq, classic };
const sheets = new Map<string, CSSStyleSheet>();

/** The common sheets, then the control's own, so that later ones win at equal specificity. */
export function getStyleSheets(styles: readonly ControlStyles[], family: ThemeFamily): CSSStyleSheet[] {
  return [commonStyles, ...styles].flatMap((css) => [css.base, css[family]]).flatMap(toSheet);
}

/** Declares on the host each theme variable that one of the records gives a value; the first record wins. */
export function createVariableSheet(records: (Readonly<ThemeRecord> | undefined)[]): CSSStyleSheet {
  const sheet = createHostSheet("");
  const { style } = sheet.cssRules[0] as CSSStyleRule;
  for (const name of Object.keys(fallbackTheme)) {
    const value = records.find((record) => record?.[name])?.[name];
    if (value) style.setProperty(name, value);
  }
  return sheet;
}

/** A sheet with one rule for the host. The declarations can't close the rule. */
export function createHostSheet(declarations: string): CSSStyleSheet {
  const sheet = new CSSStyleSheet();
  sheet.insertRule(":host {}");
  (sheet.cssRules[0] as CSSStyleRule).style.cssText = declarations;
  return sheet;
}

function toSheet(css: string | undefined): CSSStyleSheet[] {
  if (!css) return [];
  let sheet = sheets.get(css);
  if (!sheet) {
    sheet = new CSSStyleSheet();
    sheet.replaceSync(css);
    sheets.set(css, sheet);
  }
  return [sheet];
}
