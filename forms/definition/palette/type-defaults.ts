/** The defaults of each control type. Each function changes the control that it gets, and returns it. */
import {
  addDesignerGridConfig,
  type DesignControl,
  type RuntimeSettings,
  updateDimensions,
} from "../record/design-control.ts";
import {
  getBorderConfig,
  getFlexLayoutConfig,
  getFontConfig,
  getGridConfig,
  getLabelConfig,
  getSectionConfig,
  getTableConfig,
  getTitleConfig,
  getUploadConfig,
  getUserConfig,
} from "../record/forms-config.ts";

/** The names of the control types in the designer's language. */
export type PaletteTexts = Record<
  | "accordion"
  | "actionBar"
  | "bigInteger"
  | "button"
  | "checkbox"
  | "combobox"
  | "container"
  | "currency"
  | "dataGrid"
  | "date"
  | "datetime"
  | "hFlex"
  | "iFrame"
  | "image"
  | "imageButton"
  | "integer"
  | "label"
  | "link"
  | "multiselect"
  | "number"
  | "numeric"
  | "radioGroup"
  | "responsiveFormGrid"
  | "rtf"
  | "section"
  | "selectbox"
  | "separator"
  | "simplelist"
  | "tabs"
  | "textArea"
  | "textBox"
  | "toggleSwitch"
  | "upload"
  | "user"
  | "vFlex",
  string
>;

/** Chooses the alignment of a numeric text box's input. */
export type AlignmentOf = (controlType: string, dataType: string) => string;

/**
 * Settings and size are in place before the designer grid is added, as for the other containers
 * built this way.
 */
export const updateAccordionConfig = (control: DesignControl) =>
  addDesignerGridConfig(
    update(control, "800", "256", {
      autoHeight: false,
      section: { rowsToDisplay: 4 },
      border: getBorderConfig(),
      tabs: 1,
    }),
  );

/**
 * Takes nothing from the texts: its name was already set when the control was created.
 */
export const updateActionBarConfig = (control: DesignControl) =>
  addDesignerGridConfig(update(control, "800", "52", { border: getBorderConfig() }));

/**
 * The label and border records are requested anew on each call, since no two controls of a palette
 * may share one.
 */
export const updateButtonConfig = (control: DesignControl, texts: PaletteTexts) =>
  update(control, "200", "32", {
    label: getLabelConfig(texts.button),
    border: getBorderConfig(),
    disabled: false,
  });

/**
 * One row high, with the label's direction reversed as for the toggle switch.
 */
export const updateCheckboxConfig = (control: DesignControl, texts: PaletteTexts) =>
  updateSingleRow(control, { input: getFontConfig(), label: getTrailingLabel(texts.checkbox) });

/**
 * Unlike the iframe, it lets its controls be rearranged for small screens.
 */
export const updateControlContainerConfig = (control: DesignControl, texts: PaletteTexts) =>
  addDesignerGridConfig(
    update(control, "800", "256", {
      border: getBorderConfig(),
      noBorder: false,
      autoHeight: false,
      section: { rowsToDisplay: 4 },
      title: getTitleConfig(texts.container),
      rearrangeControlsForSmallScreens: true,
    }),
  );

/**
 * allowAdd comes after the spread, so it holds whatever the table defaults say. It is also what
 * makes addDataGridColumns append a delete column to a table built from this record.
 */
export const updateTableConfig = (control: DesignControl, texts: PaletteTexts) =>
  update(control, "800", "512", {
    border: getBorderConfig(),
    title: getTitleConfig(texts.dataGrid),
    table: { ...getTableConfig(), allowAdd: true },
  });

/**
 * Shares the type datetime with the next record, so only the data type tells them apart. The
 * default placeholder is turned off again when a schema property brings its own.
 */
export const updateDateConfig = (control: DesignControl, texts: PaletteTexts) =>
  updateField(control, texts.date, { dataType: "date", useDefaultPlaceholder: true });

/**
 * The data type must keep its capital T: getTextControlType asks for exactly this spelling.
 */
export const updateDatetimeConfig = (control: DesignControl, texts: PaletteTexts) =>
  updateField(control, texts.datetime, { dataType: "dateTime", useDefaultPlaceholder: true });

/**
 * Sets no direction, which is why the vertical container can use the same defaults.
 */
export const updateHFlexConfig = (control: DesignControl) =>
  update(control, "800", "256", { border: getBorderConfig(), flexLayout: getFlexLayoutConfig() });

/**
 * The two flex containers differ in the type and name that the palette gives them, so a change to
 * one changes both.
 */
export { updateHFlexConfig as updateVFlexConfig };

/**
 * The font settings are under input here too, although an image is shown and not typed into.
 */
export const updateImageConfig = (control: DesignControl, texts: PaletteTexts) =>
  update(control, "256", "256", { input: getFontConfig(), label: getLabelConfig(texts.image) });

/**
 * Delete columns of tables start from this record as well. They change the width, id, parent and
 * label text, so other changes made here show up in every new grid.
 */
export const updateImageButtonConfig = (control: DesignControl, texts: PaletteTexts) =>
  update(control, "200", "33", {
    label: getLabelConfig(texts.imageButton),
    border: getBorderConfig(),
    disabled: false,
  });

/**
 * Limits the snap rows without fixHeight, so the designer's flag for resizing the height isn't
 * touched.
 */
export const updateLabelConfig = (control: DesignControl, texts: PaletteTexts) =>
  update(control, "300", "28", {
    layoutTextStyle: "kzrd-label-p",
    maxSnapRows: 1,
    label: getLabelConfig(texts.label),
  });

/**
 * The link record is a new literal on each call, so two link controls can be edited apart.
 */
export const updateLinkConfig = (control: DesignControl, texts: PaletteTexts) =>
  update(control, "300", "28", {
    maxSnapRows: 1,
    label: getLabelConfig(texts.link),
    urlControl: { useFreeText: false, referrerPolicy: "no-referrer", link: {} },
  });

/**
 * The list holds the editor plugins that are on at first; it too is created anew for each control.
 */
export const updateRTFConfig = (control: DesignControl, texts: PaletteTexts) =>
  update(control, "300", "256", {
    label: getLabelConfig(texts.rtf),
    rtf: { enabledPlugins: ["alignment", "typography", "font", "color", "lists", "link"] },
  });

/**
 * As high as the simple list, since both show their options one below the other unless told
 * otherwise.
 */
export const updateRadiogroupConfig = (control: DesignControl, texts: PaletteTexts) =>
  update(control, "300", "312", {
    showHorizontal: false,
    input: getFontConfig(),
    label: getLabelConfig(texts.radioGroup),
  });

/**
 * The palette passes no column count, so getGridConfig decides it.
 */
export const updateResponsiveFormsGridConfig = (control: DesignControl, columns?: number) =>
  update(control, "800", "512", { border: getBorderConfig(), grid: getGridConfig(columns) });

/**
 * fixHeight works on the control after the section settings, so its limit of one snap row stands.
 * The designer grid comes last.
 */
export const updateSectionConfig = (control: DesignControl, texts: PaletteTexts) =>
  addDesignerGridConfig(
    fixHeight(
      update(control, "800", "256", {
        border: getBorderConfig(),
        title: getTitleConfig(texts.section),
        section: getSectionConfig(),
      }),
    ),
  );

/**
 * The property mapper sets this flag to true for a property that asks for a selectbox by name;
 * others keep false.
 */
export const updateSelectboxConfig = (control: DesignControl, texts: PaletteTexts) =>
  updateDropDown(control, texts.selectbox, false);

export const updateComboboxConfig = (control: DesignControl, texts: PaletteTexts) =>
  updateDropDown(control, texts.combobox, false);

/**
 * The one drop-down in the palette that starts with type-ahead disabled.
 */
export const updateMultiSelectConfig = (control: DesignControl, texts: PaletteTexts) =>
  updateDropDown(control, texts.multiselect, true);

/**
 * Also serves properties presented as a checkboxgroup.
 */
export const updateSimpleListConfig = (control: DesignControl, texts: PaletteTexts) =>
  update(control, "300", "312", { input: getFontConfig(), label: getLabelConfig(texts.simplelist) });

/**
 * Has no settings of its own. Only the width is given, so the height is left to updateDimensions.
 */
export const updateSeparatorConfig = (control: DesignControl) => fixHeight(updateDimensions(control, "800"));

/**
 * The four sides come after the spread and override it: the border record exists, but no side is
 * drawn.
 */
export const updateTabConfig = (control: DesignControl) =>
  addDesignerGridConfig(
    update(control, "800", "256", {
      tabs: 1,
      autoHeight: false,
      section: { rowsToDisplay: 4 },
      border: { ...getBorderConfig(), onBottom: false, onLeft: false, onRight: false, onTop: false },
    }),
  );

/**
 * Doesn't go through updateField, which would set the height of a single row and forbid resizing
 * it.
 */
export const updateTextareaConfig = (control: DesignControl, texts: PaletteTexts) =>
  update(control, "300", "104", { input: getFontConfig(), label: getLabelConfig(texts.textArea) });

/**
 * The data type makes this the record for plain strings. It is also the default text box, because
 * the palette lists it after the numeric ones.
 */
export const updateTextboxConfig = (control: DesignControl, texts: PaletteTexts) =>
  updateField(control, texts.textBox, { dataType: "string" });

/**
 * Sets no input font, unlike the check box, because it passes the label alone.
 */
export const updateToggleSwitchConfig = (control: DesignControl, texts: PaletteTexts) =>
  updateSingleRow(control, { label: getTrailingLabel(texts.toggleSwitch) });

/**
 * The upload settings come whole from getUploadConfig, while size, label and border are set here.
 */
export const updateUploadConfig = (control: DesignControl, texts: PaletteTexts) =>
  update(control, "800", "256", {
    border: getBorderConfig(),
    label: getLabelConfig(texts.upload),
    fileUpload: getUploadConfig(),
  });

/**
 * These user settings are defaults only: a control built from a schema property gets its own, with
 * groups shown just for userorgroup. No data type is set, so the lookup must skip it for this
 * type.
 */
export const updateUserControlConfig = (control: DesignControl, texts: PaletteTexts) =>
  updateField(control, texts.user, { user: getUserConfig() });

/**
 * Starts with an empty list of sandbox options, created anew for each control.
 */
export const updateIFrameConfig = (control: DesignControl, texts: PaletteTexts) =>
  addDesignerGridConfig(
    update(control, "800", "256", {
      border: getBorderConfig(),
      noBorder: false,
      title: getTitleConfig(texts.iFrame),
      urlControl: { useFreeText: false, referrerPolicy: "no-referrer", sandboxOptions: [] },
      rearrangeControlsForSmallScreens: false,
    }),
  );

export function updateNumberConfig(
  control: DesignControl,
  dataType: string,
  labelText: string,
  useDefaultPlaceholder: boolean,
  alignmentOf?: AlignmentOf,
): DesignControl {
  // The callback's answer wins. Without a callback, or when it gives undefined, numbers are
  // aligned to the end.
  const input = getFontConfig(alignmentOf?.(control.runtime.type, dataType) ?? "end");
  // The input passed here replaces the font record that updateField makes, because its settings
  // are applied last.
  return updateField(control, labelText, { dataType, input, useDefaultPlaceholder });
}

export function updateIntegerConfig(
  control: DesignControl,
  dataType: string,
  labelText: string,
  useDefaultPlaceholder: boolean,
  maxValue?: number,
  alignmentOf?: AlignmentOf,
): DesignControl {
  // Integer kinds start at zero; the number kinds built by updateNumberConfig alone get no lower
  // limit.
  control.runtime.minValue = 0;
  // Compared with undefined, so a limit of 0 would count.
  if (maxValue !== undefined) control.runtime.maxValue = maxValue;
  return updateNumberConfig(control, dataType, labelText, useDefaultPlaceholder, alignmentOf);
}

function update(
  control: DesignControl,
  width: string,
  height: string,
  settings: Partial<RuntimeSettings>,
): DesignControl {
  // A shallow assignment: a setting such as border or label replaces the whole earlier record and
  // isn't merged with it. Callers must therefore pass complete records.
  Object.assign(control.runtime, settings);
  return updateDimensions(control, width, height);
}

/**
 * Both flags belong together: the designer refuses to resize the height, and the runtime keeps the
 * control to one snap row.
 */
function fixHeight(control: DesignControl): DesignControl {
  control.designer.allowHeightToBeResized = false;
  control.runtime.maxSnapRows = 1;
  return control;
}

function updateSingleRow(control: DesignControl, settings: Partial<RuntimeSettings>): DesignControl {
  // The height is fixed after the settings are assigned, so a maxSnapRows among them would be
  // overwritten with 1.
  return fixHeight(update(control, "300", "52", settings));
}

/** A one-line input under its label. */
function updateField(
  control: DesignControl,
  labelText: string,
  settings?: Partial<RuntimeSettings>,
): DesignControl {
  // The caller's settings come last and win over the common input and label. A currency box, for
  // example, replaces the plain font record with one aligned to the end.
  return updateSingleRow(control, { input: getFontConfig(), label: getLabelConfig(labelText), ...settings });
}

function updateDropDown(control: DesignControl, labelText: string, disableTypeAhead: boolean): DesignControl {
  // Stored with the designer's settings, not the runtime's, so it can't be passed through
  // updateField.
  control.designer.disableTypeAhead = disableTypeAhead;
  return updateField(control, labelText);
}

function getTrailingLabel(text: string) {
  // The position follows the spread and so overrides the one in the label defaults. In a flex row,
  // row-reverse puts the label behind the box or switch.
  return { ...getLabelConfig(text), position: "row-reverse" };
}
