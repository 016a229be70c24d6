/** The pane of the property that the selected controls are bound to. */
import { readText } from "#base/json";
import type { DesignControl, JsonSchema } from "#forms/definition";
import { EMPTY_OPTION_CLASS, lastSegment, type Option } from "#forms/protocol";
import { openConstraintsDialog, openOptionsDialog, resolveTypeChange } from "../dialogs/index.ts";
import {
  createWorkingItem,
  doesControlSupportsHaveSchemaBackingProperty,
  type ValueCheck,
  validateDefaultValue,
  validateMaxLength,
  validatePropertyPath,
} from "../schema/index.ts";
import { type DesignerContext, SCHEMA_ITEM_ID } from "../services/index.ts";
import { getUIConfigForFieldProperties } from "./field-definition.ts";
import { addLimit, getCommonDefinition, getPropertyPaths, type Pane, withoutEmptyEntries } from "./pane.ts";

/** The first control is the current one. Nothing unless it has a property, and the controls have a setting in common. */
export function createFieldPane(context: DesignerContext, controls: DesignControl[]): Pane | undefined {
  if (!context.configurationManager.isFieldPropertiesSectionEnabled()) return undefined;
  const [control] = controls;
  const [current, ...others] = controls.map((selected) => describeProperty(context, selected, controls));
  if (!control || !current) return undefined;
  const definition = getCommonDefinition(current, others);
  if (getPropertyPaths(definition).length === 0) return undefined;
  const { qvOptions, qvEnum, precision, scale, currencyCode } =
    context.formSchemaManager.getSettings(control);
  return {
    ...current,
    itemId: SCHEMA_ITEM_ID,
    definition,
    renderKey: [qvOptions, qvEnum, precision, scale, currencyCode],
    getOptions: ({ data }) => getChoices(context, lastSegment(data.propertyPath)),
    async store(path, entered, transactionId) {
      const [key, value] = [lastSegment(path), withoutEmptyEntries(entered)];
      for (const selected of controls) {
        const problem = await findProblem(context, selected, key, value);
        if (problem) return problem;
      }
      for (const selected of controls) await storeSetting(context, selected, key, value, transactionId);
      return undefined;
    },
    press: (name) => (name === "addOptions" ? openOptionsDialog : openConstraintsDialog)(context, control),
  };
}

function describeProperty(context: DesignerContext, control: DesignControl, selection: DesignControl[]) {
  const { formSchemaManager } = context;
  const { type, propertyPath } = control.runtime;
  if (!propertyPath || !doesControlSupportsHaveSchemaBackingProperty(type)) return undefined;
  const { model, rootSchema, workingSchema } = createWorkingItem(formSchemaManager, control, SCHEMA_ITEM_ID);
  addLimits(context, control, workingSchema);
  return {
    definition: getUIConfigForFieldProperties(context, control, selection),
    data: model.data,
    schema: rootSchema,
    additionalSchemas: [workingSchema],
  };
}

/** The digits include the decimals, and a form may only shorten the model's maximum length. */
function addLimits({ formSchemaManager }: DesignerContext, control: DesignControl, schema: JsonSchema): void {
  const { precision, scale } = formSchemaManager.getSettings(control);
  const model = formSchemaManager.getModelSchemaProperty(control.runtime.propertyPath)?.keywords;
  addLimit(schema, "scale", "qvMaximum", precision);
  addLimit(schema, "precision", "qvMinimum", scale || 1);
  addLimit(schema, "qvMaxLength", "qvMaximum", model?.qvMaxLength);
}

async function getChoices(
  { designer, strings }: DesignerContext,
  key: string,
): Promise<Option[] | undefined> {
  const none = { value: "", text: "", class: EMPTY_OPTION_CLASS };
  const { users, groups, usersAndGroups } = strings.getLocalisationsForControl("propertiesPane");
  if (key === "dictionaryId") return [none, ...((await designer?.getDictionaries?.()) ?? [])];
  if (key === "currencyCode") {
    const names = new Intl.DisplayNames(strings.currentLocale, { type: "currency" });
    const codes = Intl.supportedValuesOf("currency");
    return [none, ...codes.map((value) => ({ value, text: `${value} – ${names.of(value)}` }))];
  }
  if (key !== "dataSource") return undefined;
  const builtIn = [
    { value: "users", text: users },
    { value: "groups", text: groups },
    { value: "usersandgroups", text: usersAndGroups },
  ];
  // A host may give a source's key for its text.
  return (designer?.externalDataSources ?? builtIn).map(
    (source) => builtIn.find(({ value }) => value === source.value && value === source.text) ?? source,
  );
}

/** What the host's validator says of the name, or of the default under the changed setting. */
async function findProblem(context: DesignerContext, control: DesignControl, key: string, value: unknown) {
  const check = getCheck(context.formSchemaManager.getMergedProperty(control), key, value);
  if (!check) return undefined;
  const { schema, additionalSchemas, model } = check;
  const { itemManagerHelper, strings } = context;
  const { data } = await itemManagerHelper.validateModelData(
    schema,
    SCHEMA_ITEM_ID,
    additionalSchemas,
    model,
  );
  if (data.length === 0) return undefined;
  const isOfField = key === "propertyPath" || key === "default";
  return isOfField ? data[0]?.message : strings.getLocalisationsForControl("propertiesPane").defaultMustFit;
}

function getCheck(property: JsonSchema, key: string, value: unknown): ValueCheck | undefined {
  // Constraints and the like are about what a user enters.
  const { qvExpressions, const: constant, ...keywords } = property;
  if (key === "propertyPath") return validatePropertyPath(readText(value));
  if (key === "default") return validateDefaultValue(keywords, value);
  if (typeof value !== "number" || !property.default) return undefined;
  if (key === "qvMaxLength") return validateMaxLength(property.default, value, property.type === "array");
  return validateDefaultValue(
    { ...keywords, qvFormat: { ...property.qvFormat, [key]: value } },
    property.default,
  );
}

async function storeSetting(
  context: DesignerContext,
  control: DesignControl,
  key: string,
  value: unknown,
  transactionId: string,
): Promise<void> {
  const { itemManagerHelper: helper, formSchemaManager } = context;
  const changeAllOfProperty = async () => {
    for (const { id } of helper.getAllModelsThatHasSamePropertyPath(control.runtime.propertyPath))
      await helper.change(`runtime.${key}`, value === true, id, transactionId);
  };
  switch (key) {
    case "propertyPath":
      if (value) await helper.updatePropertyName(readText(value), control, transactionId);
      return;
    case "read_only":
      return helper.change("runtime.readOnly", value === true, control.id, transactionId);
    case "required":
      return changeAllOfProperty();
    case "repeating":
      if (control.runtime.repeating === value) return;
      if (await resolveTypeChange(context, control, value === true, transactionId))
        await changeAllOfProperty();
      return;
    default:
      // A number format can't do without its digits: the emptied field gets its value back.
      if (value === null && (key === "precision" || key === "scale")) return;
      await formSchemaManager.updateProperty(control, { [key]: value }, transactionId);
      if (key === "precision" || key === "scale") await followNumberFormat(context, control, transactionId);
  }
}

/** The default placeholders of all controls of the property show its digits. */
async function followNumberFormat(
  { itemManagerHelper: helper }: DesignerContext,
  { runtime }: DesignControl,
  transactionId: string,
): Promise<void> {
  for (const { id, data } of helper.getAllModelsThatHasSamePropertyPath(runtime.propertyPath)) {
    const placeholder = helper.getDefaultPlaceholder(data);
    if (placeholder) await helper.change("runtime.placeholder", placeholder, id, transactionId);
  }
}
