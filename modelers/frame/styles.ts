import controls from "./controls/controls.css?inline";
import grid from "./controls/grid.css?inline";
import listEditor from "./controls/list-editor.css?inline";
import exchange from "./exchange/exchange.css?inline";
import panel from "./panel/panel.css?inline";
import tokens from "./tokens.css?inline";
import frame from "./view/frame.css?inline";

/** One for all modelers of the page. Its rules lie in a layer, so any rule of a host's own stylesheet wins. */
export const styleSheet = new CSSStyleSheet();
styleSheet.replaceSync(
  `@layer modeler { ${[tokens, controls, grid, listEditor, frame, panel, exchange].join("\n")} }`,
);
