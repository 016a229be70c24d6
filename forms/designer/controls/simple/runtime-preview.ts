/** A runtime control that shows a control of the design, with the design in place of a form's data. */
import {
  ComponentMapper,
  type ControlElement,
  type OwnLocalization,
  RuntimeMessageHelper,
} from "#forms/controls";
import { type DesignControl, ExportJsonToRuntime } from "#forms/definition";
import {
  type ControlDefinition,
  type Option,
  type ResponseData,
  type RuntimeRequest,
  UI_RUNTIME,
} from "#forms/protocol";
import type { ContextWith } from "../../services/index.ts";

/** All that the preview of a control shows. */
export interface PreviewData {
  definition: ControlDefinition;
  options: Option[];
  currencyCode: string | undefined;
  isMasked: boolean;
}

/** The types whose options show without a popup. */
const listTypes = ["radio-group", "simple-list"];

export function getPreviewData(
  context: ContextWith<"strings" | "configurationManager" | "itemManagerHelper" | "formSchemaManager">,
  config: DesignControl,
): PreviewData {
  const { configurationManager, formSchemaManager, itemManagerHelper, strings } = context;
  const presets = configurationManager.presetsForFileUpload();
  const record = ExportJsonToRuntime.getJsonForControl(config, { controls: { upload: { presets } } });
  const settings = config.runtime.propertyPath ? formSchemaManager.getSettings(config) : undefined;
  const options = settings?.qvOptions.length
    ? settings.qvOptions
    : (settings?.qvEnum ?? []).map((value) => ({ value, text: String(value) }));
  const noOptions = [{ value: "none", text: strings.getLocalisationsForControl("radio-group").emptyItem }];
  const isList = listTypes.includes(config.runtime.type);
  const isCurrency = config.runtime.dataType === "currency";
  const pattern = config.runtime.useDefaultPlaceholder
    ? itemManagerHelper.getComputedPlaceholder(config, itemManagerHelper.getReaderRegion())
    : undefined;
  const definition = {
    ...record,
    // A type without a registered control shows as a labeled box.
    type: new ComponentMapper().getTagNameForType(record.type) ? record.type : "text-area",
    // Only a control with a property asks for options and currency.
    propertyPath: isList || isCurrency ? "value" : "",
    placeholder: pattern ?? config.runtime.placeholder,
    useDefaultPlaceholder: false,
    repeating: false,
    ...(typeof record.url === "string" && { url: getEncodedUrl(record.url) }),
  };
  return {
    definition,
    options: isList ? ((options.length > 0 ? options : noOptions) as Option[]) : [],
    currencyCode: settings?.currencyCode,
    isMasked: settings?.masked === true,
  };
}

/** The control takes neither the focus nor the pointer. */
export function createPreview(
  type: string | undefined,
  localization: OwnLocalization,
  getData: () => PreviewData,
): ControlElement {
  const preview = document.createElement(
    new ComponentMapper().getTagNameForType(type) ?? "div",
  ) as ControlElement;
  preview.inert = true;
  preview.setAttribute("exportparts", "kzr-separator-hr-css-part: kzrd-separator-hr-css-part");
  preview.qz5SingletonSendMessageHelper = new RuntimeMessageHelper(
    async (request) => ({
      transactionId: request.transactionId,
      target: UI_RUNTIME,
      source: request.target,
      response: true,
      data: answer(request, getData()),
    }),
    localization,
  );
  return preview;
}

/** The address that the canvas may load. Placeholders for properties have no value at design time. */
export function getEncodedUrl(url: string): string {
  if (url.trim() === "") return "";
  const address = url.replace(/\?.*/, (query) => query.replace(/\$\{[^}]*\}/g, ""));
  const parsed = URL.parse(address, location.href);
  return parsed && !["javascript:", "data:", "vbscript:"].includes(parsed.protocol) ? parsed.href : "";
}

function answer({ data }: RuntimeRequest, { options, currencyCode }: PreviewData): ResponseData {
  if (data.type === "getProp") return { action: "setValue", value: "", options };
  if (data.event === "openDrop") return { action: "setOptions", options };
  if (data.event === "getSchemaValue") return { action: "setSchemaValue", value: currencyCode };
  return { action: "" };
}
