import { adoptSheet, createSheet } from "#base/styles";

const scopeAttribute = "data-richtext";

/** Adds no specificity. */
const inScope = `:where([${scopeAttribute}], [${scopeAttribute}] *)`;

/** A constructed sheet can only be adopted within the document that it was made for. */
const sheetsByDocument = new WeakMap<Document, Map<string, CSSStyleSheet>>();
const usersByRoot = new WeakMap<Document | ShadowRoot, Map<CSSStyleSheet, number>>();

/** Lets the editor's style sheets apply to the element and to all in it. */
export function markStyleScope<Marked extends Element>(element: Marked): Marked {
  element.setAttribute(scopeAttribute, "");
  return element;
}

/**
 * Adds a style sheet whose rules match marked elements only, so that `ul { … }` never reaches the host page.
 * Editors in one root share the sheet; it leaves when the last has called the returned function.
 */
export function adoptStyles(root: Document | ShadowRoot, css: string): () => void {
  const sheet = scopedSheet(root.ownerDocument ?? (root as Document), css);
  const users = usersByRoot.get(root) ?? new Map<CSSStyleSheet, number>();
  usersByRoot.set(root, users.set(sheet, (users.get(sheet) ?? 0) + 1));
  const remove = adoptSheet(root, sheet);
  return () => {
    users.set(sheet, (users.get(sheet) ?? 1) - 1);
    if (users.get(sheet) === 0) remove();
  };
}

/** The unscoped texts of the sheets that `adoptStyles` has added to the root, in the order of the cascade. */
export function adoptedStylesOf(root: Document | ShadowRoot): string[] {
  const sheets = sheetsByDocument.get(root.ownerDocument ?? (root as Document)) ?? [];
  const texts = new Map([...sheets].map(([css, sheet]) => [sheet, css]));
  return root.adoptedStyleSheets.flatMap((sheet) => texts.get(sheet) ?? []);
}

function scopedSheet(owner: Document, css: string): CSSStyleSheet {
  const sheets = sheetsByDocument.get(owner) ?? new Map<string, CSSStyleSheet>();
  let sheet = sheets.get(css);
  if (!sheet) {
    // Many pages make their root's font small, such as 62.5%, and give their own texts a size.
    sheet = createSheet(css.replace(/(-?[\d.]+)rem\b/g, "calc($1*max(1rem,16px))"), owner);
    scopeRules(sheet.cssRules);
    sheetsByDocument.set(owner, sheets.set(css, sheet));
  }
  return sheet;
}

function scopeRules(rules: CSSRuleList): void {
  for (const rule of rules) {
    if ("selectorText" in rule) {
      const styleRule = rule as CSSStyleRule;
      styleRule.selectorText = splitSelectors(styleRule.selectorText)
        .map((selector) => selector.replace(/::|$/, `${inScope}$&`))
        .join(",");
    }
    if ("cssRules" in rule) scopeRules((rule as CSSGroupingRule).cssRules);
  }
}

/** Splits at the commas that aren't escaped, quoted or in parentheses. */
function splitSelectors(list: string): string[] {
  const selectors = [""];
  let depth = 0;
  for (const [token] of list.matchAll(/\\.|"(?:\\.|[^"\\])*"|./g)) {
    if (token === "(") depth++;
    if (token === ")") depth--;
    if (token === "," && depth === 0) selectors.push("");
    else selectors[selectors.length - 1] += token;
  }
  return selectors;
}
