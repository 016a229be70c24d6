/** The form's layer of a property as the item manager holds it, and its way from and to the stored form. */
import { newHexId } from "#base/id";
import {
  type DesignControl,
  isDataGrid,
  type JsonSchema,
  mergeObjects,
  retypeDefault,
} from "#forms/definition";
import { getControlKind, getInitialValueForProperty, retypeProperty } from "./initial-schemas.ts";
import type { ModelProperty } from "./model-schema.ts";
import {
  getRangeKeywords,
  getRequiredKeywords,
  type PropertyDefinition,
  withExpressions,
} from "./property-definition.ts";
import { schemaIdOf } from "./schema-builders.ts";

const propertyModelSchemaId = schemaIdOf("designer/1.0.0", "PropertyModel");

export interface PropertyState extends PropertyDefinition {
  /** The kind of control that the keywords were written for; absent where the model schema gives the type. */
  controlKind?: string;
}

/** An edit replaces `state` as a whole, so that it is one undo entry whatever it touches. */
export interface PropertyModel {
  id: string;
  schemaId: string;
  data: { state: PropertyState };
}

export function createPropertyModel(state: PropertyState): PropertyModel {
  return { id: `sch-${newHexId()}`, schemaId: propertyModelSchemaId, data: { state } };
}

/** From what the form schema had about the control's property, if anything. */
export function readStoredProperty(
  config: DesignControl,
  model: ModelProperty | undefined,
  { definition, isRequired }: { definition: PropertyDefinition; isRequired: boolean },
): PropertyState {
  let keywords = { ...definition.keywords };
  // These follow the control's settings, and are added again on saving.
  const implied = {
    ...getRangeKeywords(config, {}),
    ...(isRequired && getRequiredKeywords(mergeObjects(model?.keywords ?? {}, keywords))),
  };
  for (const [key, value] of Object.entries(implied)) if (keywords[key] === value) delete keywords[key];
  if (model || config.runtime.schemaId) return { ...definition, keywords };
  if (!keywords.type)
    keywords = withOwnRowSchema(mergeObjects(getInitialValueForProperty(config) ?? {}, keywords));
  return { ...definition, keywords, controlKind: getControlKind(config) };
}

/** A table that is new, or a copy, must not share its rows' schema with another. */
export function withOwnRowSchema(keywords: JsonSchema): JsonSchema {
  if (!isDataGrid(keywords)) return keywords;
  return { ...keywords, items: { $ref: schemaIdOf("designer/1.0.0", `Row-${newHexId()}`) } };
}

/** The state for the control's present type. Since it is derived, undoing a change of type loses nothing. */
export function followControlType(state: PropertyState, config: DesignControl): PropertyState {
  const controlKind = getControlKind(config);
  const initial =
    state.controlKind && state.controlKind !== controlKind && getInitialValueForProperty(config);
  if (!initial || isDataGrid(initial)) return state;
  const localizations = Object.entries(state.localizations).map(([locale, overlay]) => [
    locale,
    retypeDefault(overlay, state.keywords, initial),
  ]);
  const keywords = retypeProperty(state.keywords, initial);
  return { ...state, controlKind, keywords, localizations: Object.fromEntries(localizations) };
}

/** `isRequired` is for a property that the form alone requires. */
export function toStoredProperty(
  config: DesignControl,
  { controlKind, ...definition }: PropertyState,
  model: ModelProperty | undefined,
  isRequired: boolean,
): PropertyDefinition {
  const property = mergeObjects(model?.keywords ?? {}, definition.keywords);
  const implied = Object.entries(isRequired ? getRequiredKeywords(property) : {}).filter(
    ([key]) => !(key in property),
  );
  return {
    ...definition,
    keywords: {
      ...getRangeKeywords(config, property),
      ...withExpressions(definition.keywords, property),
      ...Object.fromEntries(implied),
    },
  };
}
