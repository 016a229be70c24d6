import { diagramNamespace, formElementPrefix } from "#diagram/stencilsets";
import { svgNamespace } from "./view-markup.ts";

const ROOT_PATH = "editor/";

/**
 * The constants of the editor, its plugins and the modelers, under the names by which hosts read them. Each modeler adds
 * the first size of its canvas. Lengths are in canvas units.
 */
export const CONFIG = {
  ROOT_PATH,
  SERVER_HANDLER_ROOT: "service",
  SS_EXTENSIONS_FOLDER: `${ROOT_PATH}stencilsets/extensions/`,
  PLUGINS_FOLDER: "Plugins/",

  PLUGINS_ENABLED: true,
  SHOW_GRIDLINE: true,
  GRID_ENABLED: true,

  NAMESPACE_DIAGRAM: diagramNamespace,
  NAMESPACE_SVG: svgNamespace,
  /** Stencils whose id begins so are form elements. */
  FORM_ELEMENT_ID_PREFIX: formElementPrefix,

  /** By how much a click grows or shrinks the canvas on one side. */
  CANVAS_RESIZE_INTERVAL: 100,
  /** The canvas shrinks only as long as more than this is left. */
  CANVAS_MIN_WIDTH: 800,
  CANVAS_MIN_HEIGHT: 300,
  /** Twice the step of the grid that dragged shapes snap to, in pixels. */
  GRID_DISTANCE: 30,
  /** The part by which a step of zooming enlarges or reduces the drawing. */
  ZOOM_OFFSET: 0.1,
  /** The limits for the sides of shapes whose stencil gives none. */
  MINIMUM_SIZE: 20,
  MAXIMUM_SIZE: 10_000,
  /** How far pasted shapes lie right of and below the copied ones. */
  COPY_MOVE_OFFSET: 30,
  /** Within this distance a dragged bend point lines up with the others of its edge. */
  DOCKER_SNAP_OFFSET: 10,
  /** Between shapes and the frame or the marks around them. */
  SELECTED_AREA_PADDING: 4,
  /** The arms of the marks at the corners of a highlighted shape. */
  SELECTION_HIGHLIGHT_SIZE: 5,
  /** How near its border, inside and outside, a node takes border nodes. */
  BORDER_OFFSET: 14,
  /** How far beside its line an edge is still hit. */
  OFFSET_EDGE_BOUNDS: 5,
  /** Between an edge and its labels. */
  OFFSET_EDGE_LABEL_TOP: 8,
  OFFSET_EDGE_LABEL_BOTTOM: 8,
  /** Labels that are centered on a point stand higher by half of it. */
  LABEL_LINE_DISTANCE: 2,
  /** Also the size of all text that has none of its own. */
  LABEL_DEFAULT_LINE_HEIGHT: 12,
  FORM_ROW_WIDTH: 350,

  SELECTION_HIGHLIGHT_COLOR: "#4444FF",
  SELECTION_HIGHLIGHT_STYLE_RECTANGLE: "rectangle",
  /** What is dragged may be dropped on a shape marked so. */
  SELECTION_VALID_COLOR: "#00FF00",
  SELECTION_INVALID_COLOR: "#FF0000",
  /** The ends of an edge. */
  DOCKER_DOCKED_COLOR: "#00FF00",
  DOCKER_UNDOCKED_COLOR: "#FF0000",

  /** Codes, not bits: none is made of others. */
  EDITOR_ALIGN_BOTTOM: 0x01,
  EDITOR_ALIGN_MIDDLE: 0x02,
  EDITOR_ALIGN_TOP: 0x04,
  EDITOR_ALIGN_LEFT: 0x08,
  EDITOR_ALIGN_CENTER: 0x10,
  EDITOR_ALIGN_RIGHT: 0x20,
  EDITOR_ALIGN_SIZE: 0x30,

  /** The types of properties that the drawing, or the reader of stencil sets, treats in a way of its own. */
  TYPE_STRING: "string",
  TYPE_BOOLEAN: "boolean",
  TYPE_INTEGER: "integer",
  TYPE_FLOAT: "float",
  TYPE_COLOR: "color",
  TYPE_CHOICE: "choice",
  TYPE_URL: "url",
  TYPE_DIAGRAM_LINK: "diagramlink",
  TYPE_COMPLEX: "complex",
  TYPE_MULTIPLECOMPLEX: "multiplecomplex",
  TYPE_SUB_PROCESS_LINK: "subprocess-link",
  TYPE_EXPRESSION: "expression",
  TYPE_DATASOURCE: "datasource",
  TYPE_COMPLEXSTRING: "complexstring",
  TYPE_CASE_MULTIINSTANCE: "case-multiinstance",
  TYPE_WORKFLOW_MULTIINSTANCE: "workflow-multiinstance",

  KEY_CODE_LEFT: 37,
  KEY_CODE_UP: 38,
  KEY_CODE_RIGHT: 39,
  KEY_CODE_DOWN: 40,
  /** The parts of key events such as "key.event.down.metactrl.shift.90". */
  META_KEY_META_CTRL: "metactrl",
  META_KEY_ALT: "alt",
  META_KEY_SHIFT: "shift",
  KEY_ACTION_DOWN: "down",
  KEY_ACTION_UP: "up",

  EVENT_MOUSEDOWN: "mousedown",
  EVENT_MOUSEUP: "mouseup",
  EVENT_MOUSEOVER: "mouseover",
  EVENT_MOUSEOUT: "mouseout",
  EVENT_MOUSEMOVE: "mousemove",
  EVENT_DBLCLICK: "dblclick",
  EVENT_KEYDOWN: "keydown",
  EVENT_KEYUP: "keyup",
  EVENT_LOADED: "editorloaded",
  EVENT_EDITOR_INIT_COMPLETED: "editor.init.completed",
  EVENT_STENCIL_SET_LOADED: "stencilSetLoaded",
  EVENT_EXECUTE_COMMANDS: "executeCommands",
  EVENT_UNDO_EXECUTE: "undo.execute",
  EVENT_UNDO_ROLLBACK: "undo.rollback",
  EVENT_SAVED: "editorSaved",
  EVENT_SELECTION_CHANGED: "selectionchanged",
  EVENT_SHAPEADDED: "shapeadded",
  EVENT_SHAPEREMOVED: "shaperemoved",
  EVENT_PROPERTY_CHANGED: "propertyChanged",
  EVENT_PROPWINDOW_PROP_CHANGED: "propertyWindow.propertyChanged",
  ACTION_DELETE_COMPLETED: "delete.action.completed",
  EVENT_DRAGDROP_START: "dragdrop.start",
  EVENT_DRAGDROP_END: "dragdrop.end",
  EVENT_RESIZE_START: "resize.start",
  EVENT_RESIZE_END: "resize.end",
  EVENT_DOCKERDRAG: "dragTheDocker",
  EVENT_DRAGDOCKER_DOCKED: "dragDocker.docked",
  EVENT_HIGHLIGHT_SHOW: "highlight.showHighlight",
  EVENT_HIGHLIGHT_HIDE: "highlight.hideHighlight",
  EVENT_OVERLAY_SHOW: "overlay.show",
  EVENT_OVERLAY_HIDE: "overlay.hide",
  EVENT_LOADING_ENABLE: "loading.enable",
  EVENT_LOADING_DISABLE: "loading.disable",
  EVENT_LOADING_STATUS: "loading.status",
  EVENT_ARRANGEMENT_TOP: "arrangement.setToTop",
  EVENT_ARRANGEMENT_BACK: "arrangement.setToBack",
  EVENT_ARRANGEMENT_FORWARD: "arrangement.setForward",
  EVENT_ARRANGEMENT_BACKWARD: "arrangement.setBackward",
  EVENT_LAYOUT: "layout.dolayout",
  EVENT_CANVAS_SCROLL: "canvas.scroll",
} as const;
