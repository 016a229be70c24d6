/** The options of the pane fields whose choices depend on the control. */
import type { DesignControl } from "#forms/definition";
import { EMPTY_OPTION_CLASS, lastSegment, type Option } from "#forms/protocol";
import {
  type BaseSchemaService,
  isIntegerControlType,
  isNumberControlType,
  type UploadPreset,
} from "../schema/index.ts";
import type { ConfigurationManager } from "./configuration-manager.ts";
import type { StringLocalizationHelper } from "./strings.ts";

/** Keys of the section "autoComplete". A key is an autofill token in camel case. */
const multilineKeys = ["streetAddress"];
/**
 * Autofill keys that stand for whole numbers. A text area gets none of them, an integer field gets
 * nothing else, and other number fields get just the last one.
 */
const wholeNumberKeys = ["bdayDay", "bdayMonth", "bdayYear", "ccExpMonth", "ccExpYear", "transactionAmount"];

interface Services {
  strings: StringLocalizationHelper;
  configurationManager: ConfigurationManager;
  baseSchemaService: BaseSchemaService;
}

/** Nothing for a field whose options are those of its schema. */
export function getPaneOptions(
  services: Services,
  propertyPath: string,
  control: DesignControl,
): Option[] | undefined {
  if (propertyPath === "runtime.label.position") return getLabelPositionOptions(services, control);
  if (propertyPath === "runtime.autoCompleteToken") return getAutoCompleteTokenOptions(services, control);
  // Comparing the last segment alone finds the field at whatever depth the path puts it. A control
  // without file upload then gives an empty list, not undefined.
  if (lastSegment(propertyPath) !== "allowedFileExtensions") return undefined;
  const extensions = control.runtime.fileUpload?.allowedFileExtensions ?? [];
  return findExtensionsNotDefinedInPresets(
    extensions,
    services.configurationManager.presetsForFileUpload(),
  ).map((value) => ({ value, text: value }));
}

/** Only a check box or switch can have its label after it. */
function getLabelPositionOptions({ baseSchemaService }: Services, { runtime }: DesignControl): Option[] {
  // The cut below relies on the order in the schema: the first two positions suit every control,
  // and those after them, such as "row-reverse", put the label last.
  const options = baseSchemaService.getRuntimeLabelSchema().properties?.position?.qvOptions as Option[];
  return ["check-box", "toggle-switch"].includes(runtime.type) ? options : options.slice(0, 2);
}

function getAutoCompleteTokenOptions({ strings }: Services, { runtime }: DesignControl): Option[] {
  const fits = (key: string) => {
    if (runtime.type === "text-area") return !wholeNumberKeys.includes(key);
    if (!["text-box", "select-box", "combo-box"].includes(runtime.type)) return false;
    // The integer test has to come before the number test, which would otherwise narrow an integer
    // field to "transactionAmount" if it also accepts integers.
    if (isIntegerControlType(runtime.dataType)) return wholeNumberKeys.includes(key);
    return isNumberControlType(runtime.dataType) ? key === "transactionAmount" : !multilineKeys.includes(key);
  };
  // A hyphen goes before each capital and then all is lowered, so "addressLine1" becomes
  // "address-line1"; digits get no hyphen.
  const tokens = Object.entries(strings.getLocalisationsForControl("autoComplete"))
    .filter(([key]) => fits(key))
    .map(([key, text]) => ({ value: key.replace(/[A-Z]/g, "-$&").toLowerCase(), text }));
  // The empty choice comes first and is there even when no key fits the control.
  return [{ value: "", text: "", class: EMPTY_OPTION_CLASS }, ...tokens];
}

/**
 * Both sides are compared without a leading dot and in lower case, so ".PDF" counts as defined
 * when a preset has "pdf". What is returned keeps its own spelling.
 */
function findExtensionsNotDefinedInPresets(extensions: string[], presets: readonly UploadPreset[]): string[] {
  const normalize = (extension: string) => extension.replace(/^\./, "").toLowerCase();
  const defined = new Set(presets.flatMap((preset) => preset.extensions.map(normalize)));
  return extensions.filter((extension) => !defined.has(normalize(extension)));
}
