import { paletteRule } from "#base/palette";
import choiceFields from "./controls/choice-fields.css?inline";
import controls from "./controls/controls.css?inline";
import grid from "./controls/grid.css?inline";
import listEditor from "./controls/list-editor.css?inline";
import exchange from "./exchange/exchange.css?inline";
import tokens from "./tokens.css?inline";

/**
 * The kit's rules followed by a modeler's own, for a shadow root whose top element has the class `qv-modeler`.
 * All rules are in a cascade layer, so any rule of a host's stylesheet wins.
 */
export function createStyleSheet(...ownRules: readonly string[]): CSSStyleSheet {
  return layeredStyleSheet(
    paletteRule(".qv-modeler"),
    tokens,
    controls,
    choiceFields,
    grid,
    listEditor,
    exchange,
    ...ownRules,
  );
}

/** Further rules for a shadow root that has the kit's. */
export function layeredStyleSheet(...rules: readonly string[]): CSSStyleSheet {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(`@layer modeler { ${rules.join("\n")} }`);
  return sheet;
}
