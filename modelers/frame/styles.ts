import controls from "./controls/controls.css?inline";
import panel from "./panel/panel.css?inline";
import tokens from "./tokens.css?inline";
import frame from "./view/frame.css?inline";

/** One for all modelers of the page. Its rules lie in a layer, so any rule of a host's own stylesheet wins. */
export const styleSheet = new CSSStyleSheet();
styleSheet.replaceSync(`@layer modeler { ${[tokens, controls, frame, panel].join("\n")} }`);
