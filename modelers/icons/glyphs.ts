import alignCenterHorizontal from "@phosphor-icons/core/regular/align-center-horizontal.svg?raw";
import alignCenterVertical from "@phosphor-icons/core/regular/align-center-vertical.svg?raw";
import arrowDown from "@phosphor-icons/core/regular/arrow-down.svg?raw";
import arrowUUpLeft from "@phosphor-icons/core/regular/arrow-u-up-left.svg?raw";
import arrowUUpRight from "@phosphor-icons/core/regular/arrow-u-up-right.svg?raw";
import arrowUp from "@phosphor-icons/core/regular/arrow-up.svg?raw";
import arrowsOutSimple from "@phosphor-icons/core/regular/arrows-out-simple.svg?raw";
import boundingBox from "@phosphor-icons/core/regular/bounding-box.svg?raw";
import broadcast from "@phosphor-icons/core/regular/broadcast.svg?raw";
import caretDown from "@phosphor-icons/core/regular/caret-down.svg?raw";
import caretLeft from "@phosphor-icons/core/regular/caret-left.svg?raw";
import caretRight from "@phosphor-icons/core/regular/caret-right.svg?raw";
import caretUp from "@phosphor-icons/core/regular/caret-up.svg?raw";
import check from "@phosphor-icons/core/regular/check.svg?raw";
import checkCircle from "@phosphor-icons/core/regular/check-circle.svg?raw";
import circleNotch from "@phosphor-icons/core/regular/circle-notch.svg?raw";
import clipboardText from "@phosphor-icons/core/regular/clipboard-text.svg?raw";
import copy from "@phosphor-icons/core/regular/copy.svg?raw";
import cornersOut from "@phosphor-icons/core/regular/corners-out.svg?raw";
import envelopeSimple from "@phosphor-icons/core/regular/envelope-simple.svg?raw";
import exportArrow from "@phosphor-icons/core/regular/export.svg?raw";
import eye from "@phosphor-icons/core/regular/eye.svg?raw";
import eyeSlash from "@phosphor-icons/core/regular/eye-slash.svg?raw";
import flowArrow from "@phosphor-icons/core/regular/flow-arrow.svg?raw";
import folderOpen from "@phosphor-icons/core/regular/folder-open.svg?raw";
import functionSign from "@phosphor-icons/core/regular/function.svg?raw";
import gear from "@phosphor-icons/core/regular/gear.svg?raw";
import gitCommit from "@phosphor-icons/core/regular/git-commit.svg?raw";
import hexagon from "@phosphor-icons/core/regular/hexagon.svg?raw";
import info from "@phosphor-icons/core/regular/info.svg?raw";
import list from "@phosphor-icons/core/regular/list.svg?raw";
import magnifyingGlassMinus from "@phosphor-icons/core/regular/magnifying-glass-minus.svg?raw";
import magnifyingGlassPlus from "@phosphor-icons/core/regular/magnifying-glass-plus.svg?raw";
import minus from "@phosphor-icons/core/regular/minus.svg?raw";
import minusCircle from "@phosphor-icons/core/regular/minus-circle.svg?raw";
import numberSquareOne from "@phosphor-icons/core/regular/number-square-one.svg?raw";
import path from "@phosphor-icons/core/regular/path.svg?raw";
import pencilSimple from "@phosphor-icons/core/regular/pencil-simple.svg?raw";
import plus from "@phosphor-icons/core/regular/plus.svg?raw";
import plusCircle from "@phosphor-icons/core/regular/plus-circle.svg?raw";
import question from "@phosphor-icons/core/regular/question.svg?raw";
import robot from "@phosphor-icons/core/regular/robot.svg?raw";
import scissors from "@phosphor-icons/core/regular/scissors.svg?raw";
import scroll from "@phosphor-icons/core/regular/scroll.svg?raw";
import sidebarSimple from "@phosphor-icons/core/regular/sidebar-simple.svg?raw";
import square from "@phosphor-icons/core/regular/square.svg?raw";
import trash from "@phosphor-icons/core/regular/trash.svg?raw";
import users from "@phosphor-icons/core/regular/users.svg?raw";
import warning from "@phosphor-icons/core/regular/warning.svg?raw";
import warningCircle from "@phosphor-icons/core/regular/warning-circle.svg?raw";
import x from "@phosphor-icons/core/regular/x.svg?raw";
import xCircle from "@phosphor-icons/core/regular/x-circle.svg?raw";

/** SVG documents by glyph name. Hosts use the names in stylesheets and stencil sets. */
export const glyphs = {
  default: square,
  delete: trash,
  edit_cancel: xCircle,
  edit: pencilSimple,
  help: question,
  add: plus,
  minus,
  canvas_caret_down: caretDown,
  canvas_caret_left: caretLeft,
  canvas_caret_right: caretRight,
  canvas_caret_up: caretUp,
  caret_down: caretDown,
  check,
  close: x,
  config_add: plusCircle,
  expand: arrowsOutSimple,
  grid_add: plus,
  grid_minus: trash,
  grid_move_down: arrowDown,
  grid_move_up: arrowUp,
  icon_information: info,
  listener_action_settings: gear,
  listener_email_icon: envelopeSimple,
  listener_expression_icon: functionSign,
  listener_publish_icon: broadcast,
  listener_script_icon: scroll,
  listener_tracing: path,
  notification_error_message: warningCircle,
  notification_warning: warning,
  orvessa_logo: hexagon,
  orvessa_wflogo: flowArrow,
  password_hide: eyeSlash,
  password_show: eye,
  spinner: circleNotch,
  type_agent: robot,
  user_group: users,
  action_add_bendpoint: gitCommit,
  action_align_hr_center: alignCenterHorizontal,
  action_align_vr_center: alignCenterVertical,
  action_copy: copy,
  action_cut: scissors,
  action_delete: trash,
  action_export: exportArrow,
  // Its button shows it in a large size.
  action_hamburger_active: list.replace("0 0 256 256", "-80 -80 416 416"),
  action_import: folderOpen,
  action_paste: clipboardText,
  action_redo: arrowUUpRight,
  action_remove_bendpoint: minusCircle,
  action_same_size: boundingBox,
  action_side_panels: sidebarSimple,
  action_undo: arrowUUpLeft,
  action_validate: checkCircle,
  action_zoom_actual_size: numberSquareOne,
  action_zoom_fit: cornersOut,
  action_zoom_in: magnifyingGlassPlus,
  action_zoom_out: magnifyingGlassMinus,
};

export type GlyphName = keyof typeof glyphs;

/**
 * Rules that draw a glyph in each element with the classes `qv-icons qv-icon-<name>`, in the size and color of its
 * text. Other names are left alone, so a host's stylesheet can supply them from its own icon font.
 */
export function glyphRules(svgByName: Readonly<Record<string, string>>): string {
  return Object.entries(svgByName)
    .map(([name, svg]) => {
      const mask = `url("data:image/svg+xml,${encodeURIComponent(svg)}") center / contain no-repeat`;
      return `.qv-icon-${name}::before { content: ""; background: currentColor; mask: ${mask}; }`;
    })
    .join("\n");
}
