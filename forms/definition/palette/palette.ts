/** The designer's palette: one default record for each kind of control. */

import { createFormControlConfig, type DesignControl, updateDimensions } from "../record/design-control.ts";
import type { JsonSchema } from "../schema.ts";
import { deepCopy } from "../values.ts";
import * as defaults from "./type-defaults.ts";

/** Gives the texts and schemas of the form in the current locale. */
export interface LocalizationService {
  /**
   * Asked for the delete column's label; a missing method, no answer or an empty text leads to
   * Delete.
   */
  getLocalizedUILabel?(key: string): string | undefined;
  /**
   * Its title, placeholder and tooltip each take precedence over those of the schema, one by one.
   */
  getLocalizedProperty?(propertyPath: string): JsonSchema | undefined;
  /**
   * Where the row schema of a grid is looked up when the property refers to it, as with $ref:
   * "Row".
   */
  additionalSchemas?: readonly JsonSchema[];
}

/** New records with new ids. */
export function buildAvailableComponents(
  texts: defaults.PaletteTexts,
  alignmentOf?: defaults.AlignmentOf,
): DesignControl[] {
  // The two helpers differ in the flag alone, which marks a control as a container.
  const container = (type: string, name: string) => createFormControlConfig(type, true, name);
  const control = (type: string, name: string) => createFormControlConfig(type, false, name);
  // All the integer kinds are text boxes created under the same name and told apart by data type
  // and label. Without a maxValue, as for bigint, no upper limit is set.
  const integer = (dataType: string, label: string, useDefaultPlaceholder: boolean, maxValue?: number) =>
    defaults.updateIntegerConfig(
      control("text-box", texts.integer),
      dataType,
      label,
      useDefaultPlaceholder,
      maxValue,
      alignmentOf,
    );
  // Here the name is the label too. The number and decimal records therefore look alike and differ
  // in data type and default placeholder.
  const number = (dataType: string, name: string, useDefaultPlaceholder: boolean) =>
    defaults.updateNumberConfig(
      control("text-box", name),
      dataType,
      name,
      useDefaultPlaceholder,
      alignmentOf,
    );
  // The order carries meaning, because getControlByType searches from the end. The plain text box
  // must stay behind the integer and number ones: a lookup for text-box without a data type then
  // finds the string record. For the same reason a lookup for datetime alone finds the date and
  // time record, not the date one. Moving an entry can change which control a property gets.
  return [
    defaults.updateAccordionConfig(container("accordion", texts.accordion)),
    defaults.updateActionBarConfig(container("action-bar", texts.actionBar)),
    defaults.updateButtonConfig(control("button", texts.button), texts),
    defaults.updateCheckboxConfig(control("check-box", texts.checkbox), texts),
    defaults.updateControlContainerConfig(container("control-container", texts.container), texts),
    defaults.updateTableConfig(container("table", texts.dataGrid), texts),
    defaults.updateDateConfig(control("datetime", texts.date), texts),
    defaults.updateDatetimeConfig(control("datetime", texts.datetime), texts),
    defaults.updateHFlexConfig(container("h-flex", texts.hFlex)),
    defaults.updateImageConfig(control("image", texts.image), texts),
    defaults.updateImageButtonConfig(control("image-button", texts.imageButton), texts),
    integer("integer", texts.integer, false, Number.MAX_SAFE_INTEGER),
    integer("bigint", texts.bigInteger, false),
    integer("numeric", texts.numeric, true),
    defaults.updateLabelConfig(control("label", texts.label), texts),
    number("number", texts.number, false),
    number("decimal", texts.number, true),
    number("currency", texts.currency, true),
    defaults.updateRadiogroupConfig(control("radio-group", texts.radioGroup), texts),
    defaults.updateResponsiveFormsGridConfig(container("responsive-form-grid", texts.responsiveFormGrid)),
    defaults.updateSectionConfig(container("section", texts.section), texts),
    defaults.updateSelectboxConfig(control("select-box", texts.selectbox), texts),
    defaults.updateComboboxConfig(control("combo-box", texts.combobox), texts),
    defaults.updateMultiSelectConfig(control("multi-select", texts.multiselect), texts),
    defaults.updateSeparatorConfig(control("separator", texts.separator)),
    defaults.updateSimpleListConfig(control("simple-list", texts.simplelist), texts),
    defaults.updateTabConfig(container("tabs", texts.tabs)),
    defaults.updateTextareaConfig(control("text-area", texts.textArea), texts),
    defaults.updateTextboxConfig(control("text-box", texts.textBox), texts),
    defaults.updateToggleSwitchConfig(control("toggle-switch", texts.toggleSwitch), texts),
    defaults.updateUploadConfig(control("upload", texts.upload), texts),
    defaults.updateUserControlConfig(control("user-control", texts.user), texts),
    defaults.updateVFlexConfig(container("v-flex", texts.vFlex)),
    defaults.updateIFrameConfig(container("iframe", texts.iFrame), texts),
    defaults.updateLinkConfig(control("link", texts.link), texts),
    defaults.updateRTFConfig(control("richtext-editor", texts.rtf), texts),
  ];
}

/** A copy of the last record that fits, with that record's id. Without `dataType`, any data type fits. */
export function getControlByType(
  palette: readonly DesignControl[],
  type: string,
  dataType = "",
): DesignControl | undefined {
  // The palette's user control carries no data type, so a request such as userorgroup would never
  // match if it were compared.
  const fitsAnyDataType = dataType === "" || type === "user-control";
  // Callers write into the result, so it must not share any nested record with the palette. When
  // nothing fits, the result is undefined.
  return deepCopy(
    palette.findLast(
      ({ runtime }) => runtime.type === type && (fitsAnyDataType || runtime.dataType === dataType),
    ),
  );
}

/**
 * For callers that can't go on without the control. The message names both search values, and an
 * empty data type means that none was asked for.
 */
export function requireControl(
  palette: readonly DesignControl[],
  type: string,
  dataType = "",
): DesignControl {
  const control = getControlByType(palette, type, dataType);
  if (!control) throw new Error(`No component found for type=${type} dataType=${dataType}`);
  return control;
}

export function getConfigForDeleteColumn(
  id: string,
  parentId: string,
  palette: readonly DesignControl[],
  service?: LocalizationService,
): DesignControl {
  // The given id replaces the palette record's, so the column can be recognized by its suffix
  // later. The width of 10 is what addDataGridColumns subtracts from the 100 to be shared, though
  // it reads the number back from the column and doesn't repeat it. Throws when the palette has no
  // image button.
  const column = updateDimensions({ ...requireControl(palette, "image-button"), id }, "10");
  const { runtime } = column;
  runtime.parentId = parentId;
  // Spreading keeps the label's other settings, such as its font. A record without a label stays
  // without one. An empty translation also falls back to Delete, because the test is for truth and
  // not just for undefined.
  runtime.label &&= {
    ...runtime.label,
    text: service?.getLocalizedUILabel?.("delete") || "Delete",
    alignment: "center",
  };
  return column;
}
