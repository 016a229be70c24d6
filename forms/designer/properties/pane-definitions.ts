/** The built-in panes. Each holds only settings that its runtime control reads. */
import type { ControlDefinition } from "#forms/protocol";
import * as s from "./settings.ts";

/**
 * Puts the display name first and flattens the arguments by one level, so single fields and groups
 * mix: `pane(a, [b, c])` gives display name, a, b, c, and an empty group leaves no gap. A group
 * inside a group stays nested, so spread it first, as `numeric` does with `s.range`.
 */
const pane = (...fields: (ControlDefinition | ControlDefinition[])[]) =>
  s.stack([s.displayName, ...fields.flat()]);

/**
 * Calls `s.stack` directly, as the form and the label do, because `pane` passes on no second
 * argument.
 */
function getUIDefinitionCanvas(): ControlDefinition {
  const fields = [
    s.displayName,
    s.columnCount("designer.grid.numberOfColumns"),
    s.toggle("runtime.rearrangeControlsForSmallScreens", "rearrangeControlsForSmallScreens"),
  ];
  return s.stack(fields, s.rows(2));
}

function getUIDefinitionForm(): ControlDefinition {
  return s.stack([s.displayName, s.headerTitle, ...s.columns, s.backgroundColor], s.rows(4));
}

function getUIDefinitionLabel(): ControlDefinition {
  const style = s.field("type-ahead", "runtime.layoutTextStyle", "labelStyle");
  // `border` comes after the spread, so it wins over a border that `s.rows(3)` might bring.
  return s.stack([s.displayName, s.labelText, style, s.labelFont], { ...s.rows(3), border: "0" });
}

/** A control in which the user types or picks one value. */
const entry = (kind: ControlDefinition[], ...own: ControlDefinition[]) =>
  pane(kind, s.label, s.placeholder, s.tooltip, own, s.inputLook);

/**
 * Gives display name, control type, label, placeholder, tooltip, auto-complete and input look, in
 * this order. `entry` takes the leading fields as an array so that the later ones can be a rest
 * parameter.
 */
const text = () => entry([s.controlType], s.autoComplete);
/**
 * The arguments land before the label, while range and auto-complete follow the tooltip. Without
 * arguments, as for `currency`, `kind` is empty and the label comes straight after the display
 * name.
 */
const numeric = (...kind: ControlDefinition[]) => entry(kind, ...s.range, s.autoComplete);
const boolean = () => pane(s.label, s.tooltip, s.labelFont);
/**
 * The extra fields go between the tooltip and the fonts. `radio-group` passes one, `simple-list`
 * none.
 */
const list = (...own: ControlDefinition[]) => pane(s.label, s.tooltip, own, s.labelFont, s.inputFont);

/**
 * `own` is the one setting in which `tabs` and `accordion` differ; both keep their number of tabs
 * at `runtime.tabs`.
 */
const paneSet = (own: ControlDefinition) =>
  pane(s.integer("runtime.tabs", "numberOfTabs"), own, s.columns, s.height, s.frame);

const flexBox = () =>
  pane(
    s.select("runtime.flexLayout.justifyContent", "distribution"),
    s.select("runtime.flexLayout.alignItems", "alignment"),
    s.toggle("runtime.flexLayout.showSplitters", "showSplitters"),
    s.frame,
  );

/**
 * When several links are selected, `getCommonDefinition` drops the heading, which has no property
 * path, while a colour stays if its value is the same in all of them.
 */
const link = () =>
  pane(
    s.text("runtime.label.text", "linkLabelText"),
    s.address,
    s.text("runtime.tooltip", "instructionsTooltipLink"),
    s.labelFont,
    s.heading("colors"),
    s.color("runtime.urlControl.link.unvisited", "linkUnVisited"),
    s.color("runtime.urlControl.link.visited", "linkVisited"),
    s.color("runtime.urlControl.link.hover", "linkHover"),
    s.color("runtime.urlControl.link.active", "linkActive"),
    s.security,
  );

/**
 * The button stores no value. Pressing it reaches the pane's `press` by way of `PaneForm`, and it
 * goes along with the heading when several controls are selected.
 */
const table = () =>
  pane(
    s.header,
    s.button("addColumns"),
    s.text("runtime.table.noRecordsFoundMessage", "noRecordsMessage"),
    s.toggle("runtime.table.showPagination", "showPagination"),
    s.toggle("runtime.table.variableHeightTable", "variableHeightTable"),
    s.toggle("runtime.table.showCheckColumn", "showCheckColumn"),
    s.toggle("runtime.table.allowMultipleSelection", "allowMultipleSelection"),
    s.heading("toolbarFeatures"),
    s.toggle("runtime.table.allowAdd", "allowAdd"),
    s.toggle("runtime.table.allowSearch", "allowSearch"),
    s.toggle("runtime.table.allowFacetedFiltering", "allowFilters"),
    s.toggle("runtime.table.allowShowHideColumns", "allowShowHideColumns"),
  );

/**
 * The repeating field may show empty entries beyond the stored ones, so `PaneForm.follow` leaves
 * these out when it compares the file extensions with the design.
 */
const upload = () =>
  pane(
    s.label,
    s.field("multi-select", "runtime.fileUpload.presets", "fileTypes"),
    s.field("text-box", "runtime.fileUpload.allowedFileExtensions", "fileExtensions", { repeating: true }),
    s.integer("runtime.fileUpload.maxFileCount", "maxFileCount"),
    s.number("runtime.fileUpload.maxFileSize", "maxFileSize"),
    s.select("runtime.fileUpload.maxFileSizeUnit", "maxFileSizeUnit"),
    s.toggle("runtime.fileUpload.enableDragAndDrop", "enableDragAndDrop"),
    s.text("runtime.fileUpload.dragAndDropText.text", "dragAndDropText"),
    s.text("runtime.fileUpload.button.text", "buttonText"),
    s.backgroundColor,
    s.labelFont,
    s.font("runtime.fileUpload.dragAndDropText.font", "dragAndDropFont"),
    s.font("runtime.fileUpload.button.font", "buttonFont"),
  );

/** By the `configName` of a palette entry. Each call gives a new definition. */
export const builtInPanes: Record<string, () => ControlDefinition> = {
  canvas: getUIDefinitionCanvas,
  "form-container": getUIDefinitionForm,
  label: getUIDefinitionLabel,

  "text-box": text,
  "text-area": text,
  // The pane is looked up by type and data type, so a new choice here can lead to another
  // definition. `canFollow` then fails and the window creates a new form.
  integer: () => numeric(s.select("runtime.dataType", "integerType")),
  number: () => numeric(s.select("runtime.dataType", "numberType")),
  currency: () => numeric(),
  // Uses `entry` instead of `numeric`, so it gets neither the range nor auto-complete.
  datetime: () => entry([s.select("runtime.dataType", "controlType")]),
  "richtext-editor": () =>
    pane(s.label, s.field("multi-select", "runtime.rtf.enabledPlugins", "enabledPlugins"), s.labelFont),
  "check-box": boolean,
  "toggle-switch": boolean,

  "select-box": () => entry([], s.toggle("designer.disableTypeAhead", "disableTypeAhead"), s.autoComplete),
  "combo-box": () => entry([], s.autoComplete),
  "multi-select": () =>
    pane(s.label, s.placeholder, s.text("runtime.tooltip", "instructionsTooltipMultiSelect"), s.inputLook),
  "user-control": () => entry([]),
  "radio-group": () => list(s.toggle("runtime.showHorizontal", "showHorizontal")),
  "simple-list": () => list(),
  upload,
  table,

  button: () => pane(s.labelText, s.tooltip, s.action, s.labelFont, s.frame),
  "image-button": () =>
    pane(s.labelText, s.showLabel, s.imageAddress, s.tooltip, s.action, s.labelFont, s.frame),
  image: () => pane(s.label, s.imageAddress, s.tooltip, s.labelFont),
  link,
  iframe: () =>
    pane(
      s.header,
      s.address,
      s.optionalFrame,
      s.security,
      s.field("multi-select", "runtime.urlControl.sandboxOptions", "sandboxOptions"),
    ),
  // With no arguments, only the display name remains.
  separator: () => pane(),

  section: () =>
    pane(
      s.controlType,
      s.headerTitle,
      s.toggle("runtime.section.isCollapsed", "startCollapsed"),
      s.columns,
      s.integer("runtime.section.rowsToDisplay", "rowsToDisplay"),
      s.frame,
    ),
  "control-container": () =>
    pane(
      s.controlType,
      s.header,
      s.columns,
      s.height,
      s.toggle("runtime.noMargin", "removePadding"),
      s.optionalFrame,
    ),
  tabs: () => paneSet(s.toggle("runtime.scrollToSection", "scrollToSection")),
  accordion: () => paneSet(s.toggle("runtime.allowMultiExpand", "allowMultiExpand")),
  "responsive-form-grid": () =>
    pane(
      s.columnCount("runtime.grid.numberOfColumns"),
      s.integer("runtime.grid.gap", "gap"),
      s.integer("runtime.grid.padding", "padding"),
      s.frame,
    ),
  "h-flex": flexBox,
  "v-flex": flexBox,
  "action-bar": () => pane(s.frame),
};
