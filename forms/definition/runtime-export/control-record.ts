/** The runtime record of one control, without its children. */
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import type { ControlDefinition } from "#forms/protocol";
import type { DesignControl, RuntimeSettings } from "../record/design-control.ts";
import { deepCopy } from "../values.ts";
import { getFontStyle, getRuntimeBorderStyles, hasAllSides, processLabelStyle } from "./styles.ts";

/** A named set of file extensions that an upload control can allow. */
export interface UploadPreset {
  /**
   * An upload selects a preset by this text, which has to match exactly, case included.
   */
  name: string;
  extensions: readonly string[];
}

/**
 * Nothing in the conversion falls back on this list. A caller that wants these presets has to pass
 * them in the configuration.
 */
export const defaultUploadPresets: readonly UploadPreset[] = [
  { name: "documents", extensions: ["pdf", "doc", "docx", "odt", "rtf", "txt"] },
  { name: "spreadsheets", extensions: ["csv", "ods", "xls", "xlsx"] },
  { name: "images", extensions: ["gif", "jpeg", "jpg", "png", "tif", "tiff", "webp"] },
];

/** What the conversion reads of a designer's configuration or a client's `commonConfig`. */
export interface ExportConfiguration {
  controls?: { upload?: { presets?: readonly UploadPreset[] } };
}

type UploadSettings = NonNullable<RuntimeSettings["fileUpload"]>;

/** Members that only the designer reads, or that reach the controls in another form. */
const designMembers = [
  ...["parentId", "panelIndex", "schemaId", "displayName", "maxSnapRows", "controls", "width", "height"],
  ...["gridChild", "input", "section", "table", "user", "urlControl", "layoutTextStyle", "autoCompleteToken"],
];

/** Settings that need no conversion keep their names. */
export function getJsonForControl(control: DesignControl, configuration?: ExportConfiguration) {
  // The spreads below take nested records from this copy, so a later change to the runtime record
  // cannot reach the stored design.
  const runtime = deepCopy(control.runtime);
  const { table, fileUpload } = runtime;
  // Later entries win, so the converted values have to follow the spreads. A converted null counts
  // too: it overwrites the raw member, such as the `border` object, and is dropped at the end,
  // whereas without the entry the raw object would stay in the record.
  const record: ControlDefinition = {
    ...Object.fromEntries(Object.entries(runtime).filter(([name]) => !designMembers.includes(name))),
    ...runtime.gridChild,
    ...runtime.section,
    ...(runtime.type === "user-control" && runtime.user),
    ...(table && { ...table, singleSelection: !table.allowMultipleSelection }),
    ...getUrlData(control),
    id: control.id,
    type: getRuntimeType(control),
    propertyPath: getPropertyPath(control),
    border: getBorder(control),
    borderRadius: runtime.border?.borderRadius || null,
    labelStyle: getLabelStyle(control),
    textStyle: getFontStyle(runtime.input),
    autoComplete: runtime.autoCompleteToken || null,
    fileUpload: fileUpload && getBuildUploadConfig(control, fileUpload, configuration),
  };
  return removeNullsFromJSON(record);
}

/** Leaves out the values that the upload control assumes. */
export function getBuildUploadConfig(
  control: DesignControl,
  upload: UploadSettings,
  configuration?: ExportConfiguration,
): JsonRecord {
  // Null marks what to leave out: a count of 1, the unit "MB", drag and drop that is on. A count
  // of 3 or a drag and drop of false stays. Both text styles are null unless the control itself
  // has a label, whatever the upload's own texts hold.
  return removeNullsFromJSON({
    maxFileCount: upload.maxFileCount === 1 ? null : upload.maxFileCount,
    maxFileSize: upload.maxFileSize,
    maxFileSizeUnit: upload.maxFileSizeUnit === "MB" ? null : upload.maxFileSizeUnit,
    enableDragAndDrop: upload.enableDragAndDrop === true ? null : upload.enableDragAndDrop,
    border: getRuntimeBorderStyles(control, upload.browseButtonBorder),
    dragAndDropTextStyle: processLabelStyle(control, "12px", upload.dragAndDropText),
    dragAndDropText: upload.dragAndDropText?.text || null,
    buttonText: upload.button?.text || null,
    buttonStyle: processLabelStyle(control, "14px", upload.button),
    supportedFileTypes: control.runtime.type === "upload" ? getFileTypes(upload, configuration) : null,
  });
}

/**
 * Null for other types is spread as nothing, so it overwrites no member of their records.
 */
export function getUrlData({ runtime }: DesignControl) {
  if (runtime.type !== "link" && runtime.type !== "iframe") return null;
  const settings = readRecord(runtime.urlControl);
  // An empty list of sandbox options gives the empty text, which stays in the record; a setting
  // that is no list gives null and drops out.
  return {
    url: readText(settings.useFreeText ? settings.freeTextUrl : settings.pickerUrl),
    referrerPolicy: settings.referrerPolicy || null,
    sandbox: Array.isArray(settings.sandboxOptions) ? settings.sandboxOptions.join(" ") : null,
    link: deepCopy(settings.link) ?? null,
  };
}

/** The designer gives labels and links their own id as path. They show their own text, not a property's value. */
function getPropertyPath({ id, runtime: { type, propertyPath } }: DesignControl): string {
  // A label "l" with the path "l" gets "", which is not null and so stays in the record. With the
  // path "total" it keeps its binding.
  return ["label", "link"].includes(type) && propertyPath === id ? "" : propertyPath;
}

/**
 * Changes only the type in the record. The walk over the tree still tests the design's own type,
 * such as "table" or "iframe".
 */
function getRuntimeType({ runtime: { type }, designer }: DesignControl): string {
  if (type === "canvas") return "form-container";
  return type === "select-box" && designer.disableTypeAhead !== true ? "type-ahead" : type;
}

/** A side that is off must also lose the control's own border. */
function getBorder(control: DesignControl): string | null {
  const { border, noBorder } = control.runtime;
  const styles = getRuntimeBorderStyles(control, border);
  // The reset has to come first, because later declarations override it: with only a red top side
  // the text is "border: 0;border-top: 1px solid red;". With every side off, `styles` is null and
  // the reset stands alone.
  return border && !noBorder && !hasAllSides(border) ? `border: 0;${styles ?? ""}` : styles;
}

function getLabelStyle(control: DesignControl): string | null {
  const { label, layoutTextStyle } = control.runtime;
  // Only this text style brings a size of 28px and bold type, and a size or weight set on the
  // label's font still wins. Elsewhere the empty default size yields no font-size declaration.
  if (!label || layoutTextStyle !== "kzrd-label-h1") return processLabelStyle(control, "", label);
  const font = { ...label.font, weight: label.font?.weight || "bold" };
  return processLabelStyle(control, "28px", { ...label, font });
}

function getFileTypes(upload: UploadSettings, configuration?: ExportConfiguration): string | null {
  const presets = configuration?.controls?.upload?.presets;
  // Without configured presets the upload's own extensions are not listed either. An empty list of
  // presets does let them through.
  if (!presets) return null;
  // The order follows the configuration, not the upload's selection, and a selected name that is
  // not configured adds nothing.
  const selected = presets.filter(({ name }) => readList(upload.presets).includes(name));
  const extensions = [
    ...selected.flatMap((preset) => preset.extensions),
    ...readList(upload.allowedFileExtensions),
  ];
  // The set keeps the first of equal extensions: "csv" from a preset and again from the upload
  // appears once, at the preset's place.
  return [...new Set(extensions)].join(", ");
}

/**
 * Looks at the top level only, so nulls inside nested records stay. False, 0 and the empty text
 * are values and stay too.
 */
function removeNullsFromJSON<T extends JsonRecord>(record: T): T {
  return Object.fromEntries(
    Object.entries(record).filter(([, value]) => value !== null && value !== undefined),
  ) as T;
}
