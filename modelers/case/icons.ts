/*
 * Pairs the case modeler's icon names with their drawings, in a fixed sequence that becomes an
 * icon font. element.ts imports the result with the `?icon-font` query and turns it into style
 * rules. A name's place in `order` sets its code point, counted up from f100: `delete` is second
 * and has f102, `caret_down` is eleventh and has f10b, `type_user` is 124th and has f17c. A name
 * put in or taken out before others therefore shifts all that follow, and hosts' stylesheets would
 * show wrong icons.
 */
import arrowLeft from "@phosphor-icons/core/regular/arrow-left.svg?raw";
import bracketsCurly from "@phosphor-icons/core/regular/brackets-curly.svg?raw";
import lineVertical from "@phosphor-icons/core/regular/line-vertical.svg?raw";
import plugs from "@phosphor-icons/core/regular/plugs.svg?raw";
import terminalWindow from "@phosphor-icons/core/regular/terminal-window.svg?raw";
import uploadSimple from "@phosphor-icons/core/regular/upload-simple.svg?raw";
import { icons } from "#diagram/stencilsets";
import { glyphs, inOrder } from "#modelers/icons";

/** The glyphs that hosts' stylesheets may name by their code points. */
const order =
  "default delete edit_cancel edit help add canvas_caret_down canvas_caret_left canvas_caret_right " +
  "canvas_caret_up caret_down close config_add drag_drop_files_white file_task folder_task grid_add_mo " +
  "grid_add grid_minus_mo grid_minus grid_move_down_mo grid_move_down grid_move_up_mo grid_move_up " +
  "icon_information input_add_active listener_action_back listener_action_settings listener_config_icon " +
  "listener_email_icon listener_expression_icon listener_publish_icon listener_script_icon " +
  "notification_error_message notification_error notification_information notification_warning orvessa_logo " +
  "password_hide password_show properties_close properties_open action_caret_down action_caret_right " +
  "action_caret_up action_hamburger_active action_hamburger_deactive activities artifact boundary_events " +
  "content_task diagram endevents gateways intermediate_catching_events intermediate_throwing_events " +
  "signature_task start_events structural swimlanes action_decision_task adhoc_subprocess " +
  "association_undirected association cancel casetask compensation conditional connector containers " +
  "decisiontask diagram_icon end_none entry error escalation event_based event_listeners event_subprocess " +
  "eventlistener eventvariablelistener exclusive_databased exit expanded_subprocess expanded httptask " +
  "humantask inclusive lane mailtask message milestone none parallel pool processtask receive_event_task " +
  "scripttask send_event_task sentries sequenceflow signal stage start_event starteventregistry subprocess " +
  "task terminate text_annotation timer timereventlistener type_business_rule type_camel type_decision " +
  "type_http type_mail type_manual type_mule type_receive type_script type_send type_service type_shell " +
  "type_user userlistener action_accept action_add_bendpoint action_align_hr_center action_align_vr_center " +
  "action_copy action_cut action_delete action_export action_hamburger action_import action_paste " +
  "action_redo action_remove_bendpoint action_same_size action_undo action_validate action_zoom_actual_size " +
  "action_zoom_fit action_zoom_in action_zoom_out toolbar-separator Trace_16x16 safari-pinned-tab wrench";

/**
 * Later entries win: a stencil icon replaces a glyph of the same name, and the names written out
 * here replace both. Many of these are second names for one drawing. `type_camel` and `type_mule`
 * share the plugs, yet each has its own place in `order` and so its own code point, f171 and f176.
 * A drawing may also be reached under its second name alone: `listener_tracing` has no place in
 * `order`, but `Trace_16x16` has.
 */
const svgs = {
  ...glyphs,
  ...icons,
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

  action_decision_task: icons.decisiontask,
  association: icons.association_undirected,
  containers: icons.stage,
  diagram_icon: icons.diagram,
  event_listeners: icons.eventlistener,
  eventvariablelistener: bracketsCurly,
  expanded_subprocess: icons.subprocess,
  folder_task: icons.content_task,
  httptask: icons.type_http,
  humantask: icons.type_user,
  intermediate_catching_events: icons.intermediate_events,
  intermediate_throwing_events: icons.throwing_events,
  mailtask: icons.type_mail,
  receive_event_task: icons.type_receive,
  scripttask: icons.type_script,
  sentries: icons.entry,
  timereventlistener: icons.timer,
  type_business_rule: icons.decisiontask,
  type_camel: plugs,
  type_decision: icons.decisiontask,
  type_mule: plugs,
  type_shell: terminalWindow,
};

/**
 * The sequence comes from `order`, not from the keys of `svgs`, so entries above can be regrouped
 * freely. A new icon needs both a drawing there and a name in `order`; at the end of the list,
 * after `wrench`, it leaves the existing code points as they are.
 */
export default inOrder(order, svgs);
