/** The model and the schemas that the field-properties pane edits for one property. */
import type { DesignControl, JsonSchema } from "#forms/definition";
import type { ItemModel } from "#forms/items";
import { lastSegment } from "#forms/protocol";
import type { ModelProperty } from "./model-schema.ts";
import { getRangeKeywords, type PropertySettings } from "./property-definition.ts";
import { flag, integer, schemaIdOf, text } from "./schema-builders.ts";
import { getDefaultValueSchema, propertyNamePattern } from "./value-checks.ts";

const workingSchemaId = schemaIdOf("designer/1.0.0", "WorkingSchema");

/** What the form and its model say about the properties. */
interface Properties {
  getSettings(config: DesignControl, locale?: string): PropertySettings;
  getMergedProperty(config: DesignControl): JsonSchema;
  getModelSchemaProperty(path: string): ModelProperty | undefined;
  getLocalesOfProperty(config: DesignControl): string[];
}

export interface WorkingItem {
  /** Its data has one member, named like the item: the working model. So paths are `<item id>.default` and so on. */
  model: ItemModel;
  rootSchema: JsonSchema;
  /** For the schema cache. Its `default` has the property's type, format and allowed values. */
  workingSchema: JsonSchema;
}

/** A copy of the property's settings in the current form locale. Edits are stored with `updateProperty`. */
export function createWorkingItem(
  properties: Properties,
  config: DesignControl,
  itemId: string,
): WorkingItem {
  const { qvOptions, qvEnum, constraints, ...settings } = properties.getSettings(config);
  const { propertyPath, readOnly, required, repeating } = config.runtime;
  const model = properties.getModelSchemaProperty(propertyPath);
  const workingModel = {
    ...settings,
    propertyPath: lastSegment(propertyPath),
    read_only: readOnly === true || model?.keywords.readOnly === true,
    required: required === true || model?.isRequired === true,
    repeating,
  };
  const {
    qvExpressions,
    const: constant,
    readOnly: isReadOnly,
    ...defaultValue
  } = getDefaultValueSchema(properties.getMergedProperty(config));
  const rootSchema = {
    $id: schemaIdOf("designer/1.0.0", "PropertyMappingSchema"),
    title: "Type",
    type: "object",
    properties: { [itemId]: { type: "object", $ref: workingSchemaId } },
  };
  const workingSchema = {
    $id: workingSchemaId,
    title: "Type",
    type: "object",
    required: settings.dataSource ? ["dataSource"] : [],
    properties: {
      propertyPath: text({ pattern: propertyNamePattern }),
      qvMaxLength: integer({ qvMinimum: getLongestValueLength(properties, config), qvMaximum: 2147483647 }),
      read_only: flag(),
      required: flag(),
      repeating: flag(),
      masked: flag(),
      default: { ...defaultValue, ...getRangeKeywords(config, defaultValue) },
      dataSource: text({ qvMinLength: 1 }),
      dictionaryId: text(),
      constraintsErrorMessage: text(),
      precision: integer({ qvMinimum: 1, qvMaximum: 20 }),
      scale: integer({ qvMinimum: 0 }),
      currencyCode: text({ qvMinLength: 0 }),
    },
  };
  return {
    model: { id: itemId, schemaId: rootSchema.$id, data: { [itemId]: workingModel } },
    rootSchema,
    workingSchema,
  };
}

/** The lower bound of the maximum length: the minimum length, the allowed values and all locales' defaults have to fit. */
function getLongestValueLength(properties: Properties, config: DesignControl): number {
  const values = properties.getLocalesOfProperty(config).flatMap((locale) => {
    const { default: initial, qvEnum, qvOptions } = properties.getSettings(config, locale);
    return [initial ?? [], qvEnum, qvOptions.map(({ value }) => value)].flat();
  });
  const minimum = Number(properties.getMergedProperty(config).qvMinLength) || 1;
  return values.reduce<number>((longest, value) => Math.max(longest, String(value).length), minimum);
}
