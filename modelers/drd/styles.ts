import caretDown from "@phosphor-icons/core/regular/caret-down.svg?raw";
import caretLeft from "@phosphor-icons/core/regular/caret-left.svg?raw";
import caretRight from "@phosphor-icons/core/regular/caret-right.svg?raw";
import caretUp from "@phosphor-icons/core/regular/caret-up.svg?raw";
import flowArrow from "@phosphor-icons/core/regular/flow-arrow.svg?raw";
import list from "@phosphor-icons/core/regular/list.svg?raw";
import shapes from "@phosphor-icons/core/regular/shapes.svg?raw";
import table from "@phosphor-icons/core/regular/table.svg?raw";
import treeStructure from "@phosphor-icons/core/regular/tree-structure.svg?raw";
import x from "@phosphor-icons/core/regular/x.svg?raw";
import flowBase from "@xyflow/react/dist/base.css?inline";
import { glyphRules, glyphs } from "#modelers/icons";
import { createStyleSheet } from "#modelers/kit";
import canvas from "./canvas/canvas.css?inline";
import layout from "./layout.css?inline";

/** In addition to the shared ones. They are masks in this shadow root, so no other modeler on the page is affected. */
const ownGlyphs = {
  action_caret_down: caretDown,
  action_caret_up: caretUp,
  action_close: x,
  action_hamburger: list,
  "decision-diagram": treeStructure,
  "decision-table-diagram": table,
  Elements2_24: shapes,
  properties_close: caretLeft,
  properties_open: caretRight,
  sequenceflow: flowArrow,
  table_icon_blue: table,
  table2_24: table,
};

// The library's rules are in a layer of their own, so ours win.
export const styleSheet = createStyleSheet(flowBase, glyphRules({ ...glyphs, ...ownGlyphs }), layout, canvas);
