/** The tag of the design-time element for each control type. */
export const componentMapping: Record<string, string | undefined> = {
  accordion: "kzrd-accordion",
  "action-bar": "kzrd-action-bar",
  button: "kzrd-button",
  canvas: "kzrd-designer-canvas",
  "check-box": "kzrd-check-box",
  "combo-box": "kzrd-combo-box",
  "control-container": "kzrd-container",
  datetime: "kzrd-date",
  "form-container": "kzrd-form-control",
  "h-flex": "kzrd-h-flex",
  iframe: "kzrd-iframe",
  image: "kzrd-image-control",
  "image-button": "kzrd-image-button",
  label: "kzrd-label",
  link: "kzrd-link",
  "multi-select": "kzrd-multi-select",
  "radio-group": "kzrd-radio-group",
  "responsive-form-grid": "kzrd-responsive-grid",
  "richtext-editor": "kzrd-richtext-editor",
  section: "kzrd-section",
  "select-box": "kzrd-select-box",
  separator: "kzrd-separator",
  "simple-list": "kzrd-simple-list",
  table: "kzrd-data-grid",
  tabs: "kzrd-tab-control",
  "text-area": "kzrd-text-area",
  "text-box": "kzrd-text-box",
  "toggle-switch": "kzrd-toggle-switch",
  upload: "kzrd-upload",
  "user-control": "kzrd-user-control",
  "v-flex": "kzrd-v-flex",
};

/** For the types of other designers, which can thus still be selected, moved and deleted. */
export const fallbackTag = "kzrd-control";

/**
 * Gives a tag for every string: "label" becomes "kzrd-label", while a type without an entry, such
 * as "gauge", becomes "kzrd-control". The check for an own property matters because a plain object
 * also inherits names; "constructor" would otherwise yield a function instead of a tag. An entry
 * that is present but undefined, which the record's type permits, ends at the fallback as well.
 */
export const getTagName = (type: string): string =>
  (Object.hasOwn(componentMapping, type) && componentMapping[type]) || fallbackTag;
