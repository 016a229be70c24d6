/** Which fields of a pane apply to a control, and what they offer. The rules go by path, so they hold for a host's panes too. */
import { ControlConfigBuilder, type DesignControl, getNestedProperty } from "#forms/definition";
import { doesControlSupportsPrecision, isIntegerControlType, isNumberControlType } from "../schema/index.ts";
import type { Choice, ContextWith } from "../services/index.ts";

type Context = ContextWith<"designer" | "strings" | "configurationManager">;

/** A table shows a column's label as its heading. */
const headingPaths = ["displayName", "label.text", "label.alignment", "label.font"].map(
  (key) => `runtime.${key}`,
);

/** False for a setting that has no effect on the control as it is now. */
export function isSettingShown(
  context: ContextWith<"configurationManager" | "itemManagerHelper">,
  control: DesignControl,
  path: string,
): boolean {
  const { runtime } = control;
  const parentType = context.itemManagerHelper.getParentConfig(control)?.runtime.type;
  const hasDropArea = runtime.fileUpload?.enableDragAndDrop !== false;
  if (parentType === "table" && !headingPaths.includes(path)) {
    if (ControlConfigBuilder.isDeleteColumn(control) || path.startsWith("runtime.label.")) return false;
  }
  switch (path) {
    case "runtime.dataType":
      // The model schema gives the type of its properties.
      return !runtime.schemaId;
    case "runtime.useDefaultPlaceholder":
      return runtime.type === "datetime" || doesControlSupportsPrecision(runtime.dataType);
    case "runtime.placeholder":
      return runtime.useDefaultPlaceholder !== true;
    case "runtime.title.text":
      return runtime.type !== "form-container" || parentType === "tabs" || parentType === "accordion";
    case "runtime.border":
      return runtime.noBorder !== true;
    case "runtime.autoHeight":
      return runtime.scrollToSection !== true;
    case "runtime.section.rowsToDisplay":
      return runtime.type === "section" || (runtime.autoHeight === true && runtime.scrollToSection !== true);
    case "runtime.table.allowMultipleSelection":
      return runtime.table?.showCheckColumn === true;
    case "runtime.backgroundColor":
    case "runtime.fileUpload.dragAndDropText.text":
    case "runtime.fileUpload.dragAndDropText.font":
      return hasDropArea;
    case "runtime.urlControl.useFreeText":
      return getAddressSettings(context, control).allowText;
    case "runtime.urlControl.freeTextUrl":
      return usesFreeText(context, control);
    case "runtime.urlControl.pickerUrl":
      return !usesFreeText(context, control);
    case "runtime.urlControl.sandboxOptions":
      return context.configurationManager.getIFrameSandboxOptions().length > 0;
    default:
      return true;
  }
}

/** Where the host allows no choice, an address is typed only if there is no list to pick from. */
export function usesFreeText(context: ContextWith<"configurationManager">, control: DesignControl): boolean {
  const { allowText, urls } = getAddressSettings(context, control);
  if (!allowText) return toChoices(urls).length === 0;
  return getNestedProperty(control.runtime, "urlControl.useFreeText") === true;
}

export function getChoices(context: Context, control: DesignControl, path: string): Choice[] | undefined {
  const strings = context.strings.getLocalisationsForControl("propertiesPane");
  const alignments = [
    { value: "flex-start", text: strings.alignStart },
    { value: "center", text: strings.alignCenter },
    { value: "flex-end", text: strings.alignEnd },
  ];
  switch (path) {
    case "runtime.type":
    case "runtime.dataType":
      return getTypeOptions(context, control);
    case "runtime.urlControl.pickerUrl":
      return toChoices(getAddressSettings(context, control).urls);
    case "runtime.urlControl.referrerPolicy":
      return toChoices(getAddressSettings(context, control).referrerPolicies);
    case "runtime.urlControl.sandboxOptions":
      return toChoices(context.configurationManager.getIFrameSandboxOptions());
    case "runtime.flexLayout.alignItems":
      return alignments;
    case "runtime.flexLayout.justifyContent":
      return [
        ...alignments,
        { value: "space-between", text: strings.spaceBetween },
        { value: "space-around", text: strings.spaceAround },
      ];
    default:
      return undefined;
  }
}

function getTypeOptions({ strings }: Context, { runtime: { type, dataType } }: DesignControl): Choice[] {
  const names = strings.getLocalisationsForControl("designerControlToolBoxControls");
  const { sectionCollapsible, containerNonCollapsible } =
    strings.getLocalisationsForControl("propertiesPane");
  const choices = (texts: Record<string, string>) =>
    Object.entries(texts).map(([value, text]) => ({ value, text }));
  if (isIntegerControlType(dataType))
    return choices({ integer: names.integer, bigint: names.bigInteger, numeric: names.numeric });
  if (isNumberControlType(dataType)) return choices({ number: names.double, decimal: names.decimal });
  if (type === "text-box" || type === "text-area")
    return choices({ "text-box": names.textBox, "text-area": names.textArea });
  if (type === "datetime") return choices({ date: names.date, dateTime: names.datetime });
  if (type === "section" || type === "control-container")
    return choices({ section: sectionCollapsible, "control-container": containerNonCollapsible });
  return [];
}

function getAddressSettings(
  { configurationManager: manager }: ContextWith<"configurationManager">,
  { runtime }: DesignControl,
) {
  const isFrame = runtime.type === "iframe";
  return {
    urls: isFrame ? manager.getIFrameUrlList() : manager.getLinkUrlList(),
    referrerPolicies: isFrame
      ? manager.getIFrameReferrerPoliciesList()
      : manager.getLinkReferrerPoliciesList(),
    allowText: isFrame ? manager.getIframeSectionAllowText() : manager.getLinkSectionAllowText(),
  };
}

/** A host's list has addresses or choices, and may be malformed. */
function toChoices(entries: readonly Partial<Choice & { url: string; displayName: string }>[]): Choice[] {
  if (!Array.isArray(entries)) return [];
  return entries.flatMap(({ url, displayName, value, text }) => {
    if (url) return { value: url, text: displayName || url };
    return value ? { value, text: text || value } : [];
  });
}
