/** The fields of the pane for a control's property. They depend on the control's type and on the model schema. */
import type { DesignControl } from "#forms/definition";
import type { ControlDefinition } from "#forms/protocol";
import { doesControlSupportsPrecision, doesControlSupportsScale } from "../schema/index.ts";
import { type ContextWith, SCHEMA_ITEM_ID } from "../services/index.ts";
import { PropertiesPaneConfigService } from "./pane-config-service.ts";
import { button, field, integer, note, select, stack, toggle } from "./settings.ts";

type Context = ContextWith<"designer" | "strings" | "configurationManager" | "formSchemaManager">;

const typesWithOptions = ["select-box", "combo-box", "multi-select", "radio-group", "simple-list"];
const maskableTypes = ["text-box", "text-area", "datetime"];
const repeatableTypes = [...maskableTypes, "select-box", "combo-box", "user-control"];

/** The control that edits the default, by the type of the designed control. The other types have no default. */
const defaultEditors: Record<string, string | undefined> = {
  "text-box": "text-box",
  "text-area": "text-area",
  datetime: "datetime",
  "check-box": "toggle-switch",
  "toggle-switch": "toggle-switch",
  "select-box": "select-box",
  "radio-group": "select-box",
  "combo-box": "combo-box",
  "multi-select": "multi-select",
  "simple-list": "multi-select",
};

/** The path of a member of the working model. */
const pathOf = (key: string): string => `${SCHEMA_ITEM_ID}.${key}`;

/** `selection` has all the selected controls. What they can't share is left out. */
export function getUIConfigForFieldProperties(
  context: Context,
  control: DesignControl,
  selection: readonly DesignControl[],
): ControlDefinition {
  const { formSchemaManager, configurationManager, designer } = context;
  const { type, dataType, propertyPath, schemaId } = control.runtime;
  const model = formSchemaManager.getModelSchemaProperty(propertyPath);
  const isOwn = !model && !schemaId;
  const isAlone = selection.length === 1;
  const isOneProperty = selection.every(({ runtime }) => runtime.propertyPath === propertyPath);
  const hasOptions = typesWithOptions.includes(type);
  const hasScale = doesControlSupportsScale(dataType);
  const { dictionaryId } = formSchemaManager.getSettings(control);
  const isLockedBy = (modelValue: unknown) => ({ disabled: modelValue === true });

  const fields = [
    isAlone && field("text-box", pathOf("propertyPath"), "propertyName", { readOnly: !isOwn }),
    isAlone && !isOwn && !model && note("notFoundUpdateSchema", "color: var(--kzr-error-color);"),
    (isAlone || !model?.isRequired) && toggle(pathOf("required"), "required", isLockedBy(model?.isRequired)),
    toggle(pathOf("read_only"), "readOnly", isLockedBy(model?.keywords.readOnly)),
    isOwn && repeatableTypes.includes(type) && toggle(pathOf("repeating"), "repeating"),
    maskableTypes.includes(type) &&
      toggle(pathOf("masked"), "masked", isLockedBy(model?.keywords.qvFormat?.masked)),
    isAlone && isMaxLengthPropertySupported(context, control) && integer(pathOf("qvMaxLength"), "maxLength"),
    doesControlSupportsPrecision(dataType) &&
      integer(pathOf("precision"), hasScale ? "maxDigitsIncludingDecimals" : "maxDigits", {
        readOnly: !isOwn,
      }),
    hasScale && integer(pathOf("scale"), "maxDecimalDigits", { readOnly: !isOwn }),
    dataType === "currency" && field("type-ahead", pathOf("currencyCode"), "currency"),
    type === "user-control" && select(pathOf("dataSource"), "dataSource"),
    hasOptions &&
      designer?.getDictionaries &&
      !(model?.keywords.qvEnum ?? model?.keywords.qvOptions) &&
      field("type-ahead", pathOf("dictionaryId"), "dictionary"),
    hasOptions && !dictionaryId && button("addOptions"),
    // The entries of a dictionary are known only when the form runs.
    isOneProperty && !dictionaryId && getDefaultField(control),
    configurationManager.getConstraintsEnabled() && type in defaultEditors && button("additionalConstraints"),
  ];
  const definition = stack(fields.filter((entry) => typeof entry === "object"));
  new PropertiesPaneConfigService(context).localiseProperties(definition, control.runtime);
  return definition;
}

function isMaxLengthPropertySupported({ formSchemaManager }: Context, { runtime }: DesignControl) {
  const { type, dataType = "string", schemaId, propertyPath } = runtime;
  const isText = type === "text-box" ? dataType === "string" : type === "text-area" || type === "combo-box";
  const limit = formSchemaManager.getModelSchemaProperty(propertyPath)?.keywords.qvMaxLength;
  return isText && (!schemaId || limit !== undefined);
}

function getDefaultField({ runtime }: DesignControl): ControlDefinition | undefined {
  const { type, dataType, repeating } = runtime;
  const editor = defaultEditors[type];
  if (!editor) return undefined;
  if (editor === "toggle-switch") return toggle(pathOf("default"), "defaultValue", { repeating });
  return field(editor, pathOf("default"), "defaultValue", {
    dataType,
    repeating: repeating && editor !== "multi-select",
    useDefaultPlaceholder: type === "datetime",
  });
}
