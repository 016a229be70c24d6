/*
 * Builds the decision modeler's style sheet from icon rules and the CSS of its parts. The raw
 * imports give SVG source text, and the inline imports give CSS text without adding it to the
 * page. The icons go through glyphRules as a map from name to SVG, and the result goes to
 * createStyleSheet together with the CSS of the layout, properties bar, grid, dialog and popup.
 */
import arrowsInSimple from "@phosphor-icons/core/regular/arrows-in-simple.svg?raw";
import calendarBlank from "@phosphor-icons/core/regular/calendar-blank.svg?raw";
import caretDown from "@phosphor-icons/core/regular/caret-down.svg?raw";
import dotsThree from "@phosphor-icons/core/regular/dots-three.svg?raw";
import fileArrowUp from "@phosphor-icons/core/regular/file-arrow-up.svg?raw";
import info from "@phosphor-icons/core/regular/info.svg?raw";
import pencil from "@phosphor-icons/core/regular/pencil-simple.svg?raw";
import plus from "@phosphor-icons/core/regular/plus.svg?raw";
import plusCircle from "@phosphor-icons/core/regular/plus-circle.svg?raw";
import warningCircle from "@phosphor-icons/core/regular/warning-circle.svg?raw";
import xCircle from "@phosphor-icons/core/regular/x-circle.svg?raw";
import { glyphRules, glyphs } from "#modelers/icons";
import { createStyleSheet } from "#modelers/kit";
import columnDialog from "./dialogs/column-dialog.css?inline";
import expressionPopup from "./expression-popup/expression-popup.css?inline";
import grid from "./grid/grid.css?inline";
import layout from "./layout.css?inline";
import propertiesBar from "./properties-bar/properties-bar.css?inline";

/** The glyphs that no other modeler has, some of them only for hosts that use their class names. */
const ownGlyphs = {
  action_calendar: calendarBlank,
  action_edit: pencil,
  action_edit_cancel: xCircle,
  "action-add": plus,
  "add-action": plusCircle,
  caret: caretDown,
  collapse: arrowsInSimple,
  drag_drop_files_white: fileArrowUp,
  error: warningCircle,
  more_action_active: dotsThree,
  more_action_hov: dotsThree,
  notification_error: warningCircle,
  notification_information: info,
};

/**
 * ownGlyphs is spread last, so a name that is in both maps gets the icon from ownGlyphs. Two names
 * may share an icon, as error and notification_error do, and both stay as keys.
 */
export const styleSheet = createStyleSheet(
  glyphRules({ ...glyphs, ...ownGlyphs }),
  layout,
  propertiesBar,
  grid,
  columnDialog,
  expressionPopup,
);
