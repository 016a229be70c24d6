import arrowsInSimple from "@phosphor-icons/core/regular/arrows-in-simple.svg?raw";
import calendarBlank from "@phosphor-icons/core/regular/calendar-blank.svg?raw";
import caretDown from "@phosphor-icons/core/regular/caret-down.svg?raw";
import plus from "@phosphor-icons/core/regular/plus.svg?raw";
import { createStyleSheet, glyphRules } from "#modelers/kit";
import columnDialog from "./dialogs/column-dialog.css?inline";
import expressionPopup from "./expression-popup/expression-popup.css?inline";
import grid from "./grid/grid.css?inline";
import layout from "./layout.css?inline";
import propertiesBar from "./properties-bar/properties-bar.css?inline";

/** The glyphs that the kit lacks. */
const glyphs = {
  action_calendar: calendarBlank,
  "action-add": plus,
  caret: caretDown,
  collapse: arrowsInSimple,
};

export const styleSheet = createStyleSheet(
  glyphRules(glyphs),
  layout,
  propertiesBar,
  grid,
  columnDialog,
  expressionPopup,
);
