import arrowLeft from "@phosphor-icons/core/regular/arrow-left.svg?raw";
import bracketsCurly from "@phosphor-icons/core/regular/brackets-curly.svg?raw";
import lineVertical from "@phosphor-icons/core/regular/line-vertical.svg?raw";
import plugs from "@phosphor-icons/core/regular/plugs.svg?raw";
import terminalWindow from "@phosphor-icons/core/regular/terminal-window.svg?raw";
import uploadSimple from "@phosphor-icons/core/regular/upload-simple.svg?raw";
import { stencilGlyphs } from "#modelers/frame";
import { glyphs } from "#modelers/kit";

/** The further glyph names that hosts of the case modeler use in their stencil sets and toolbar items. */
export const caseGlyphs = {
  action_accept: glyphs.check,
  action_caret_down: glyphs.caret_down,
  action_caret_right: glyphs.canvas_caret_right,
  action_caret_up: glyphs.canvas_caret_up,
  action_hamburger: glyphs.action_hamburger_active,
  action_hamburger_deactive: glyphs.action_hamburger_active,
  cancel: glyphs.edit_cancel,
  drag_drop_files_white: uploadSimple,
  grid_add_mo: glyphs.grid_add,
  grid_minus_mo: glyphs.grid_minus,
  grid_move_down_mo: glyphs.grid_move_down,
  grid_move_up_mo: glyphs.grid_move_up,
  input_add_active: glyphs.config_add,
  listener_action_back: arrowLeft,
  listener_config_icon: glyphs.listener_action_settings,
  notification_error: glyphs.notification_error_message,
  notification_information: glyphs.icon_information,
  properties_close: glyphs.canvas_caret_right,
  properties_open: glyphs.canvas_caret_left,
  "safari-pinned-tab": glyphs.orvessa_logo,
  "toolbar-separator": lineVertical,
  Trace_16x16: glyphs.listener_tracing,

  action_decision_task: stencilGlyphs.decisiontask,
  association: stencilGlyphs.association_undirected,
  containers: stencilGlyphs.stage,
  diagram_icon: stencilGlyphs.diagram,
  event_listeners: stencilGlyphs.eventlistener,
  eventvariablelistener: bracketsCurly,
  expanded_subprocess: stencilGlyphs.subprocess,
  folder_task: stencilGlyphs.content_task,
  httptask: stencilGlyphs.type_http,
  humantask: stencilGlyphs.type_user,
  intermediate_catching_events: stencilGlyphs.intermediate_events,
  intermediate_throwing_events: stencilGlyphs.throwing_events,
  mailtask: stencilGlyphs.type_mail,
  receive_event_task: stencilGlyphs.type_receive,
  scripttask: stencilGlyphs.type_script,
  sentries: stencilGlyphs.entry,
  timereventlistener: stencilGlyphs.timer,
  type_business_rule: stencilGlyphs.decisiontask,
  type_camel: plugs,
  type_decision: stencilGlyphs.decisiontask,
  type_mule: plugs,
  type_shell: terminalWindow,
};
