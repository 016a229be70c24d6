/** What the model schema of a form says about a property. The designer only reads it. */
import { readList } from "#base/json";
import {
  type ExternalReference,
  type FormContent,
  FormsCommon,
  findDeclaringSchema,
  getSchemaProperty,
  isRequired,
} from "#forms/definition";
import { lastSegment } from "#forms/protocol";
import type { PropertyDefinition } from "./property-definition.ts";

export interface ModelProperty extends PropertyDefinition {
  isRequired: boolean;
}

/**
 * Gives undefined without content or when the holder lacks the property. readStoredProperty takes
 * that to mean that only the form has it, and then records a control kind unless the control has a
 * schemaId.
 */
export function findModelProperty(content: FormContent | undefined, path: string): ModelProperty | undefined {
  if (!content) return undefined;
  const { schema, additionalSchemas, localizations = {} } = content;
  const holder = findDeclaringSchema(content, path);
  const keywords = getSchemaProperty(holder, lastSegment(path));
  if (!keywords) return undefined;
  // A locale whose overlay says nothing about the property gets no entry, so mergeProperty adds
  // nothing for it.
  const overlays = Object.entries(localizations).flatMap(([locale, overlay]) => {
    const localized = FormsCommon.findSchemaLocalization(path, schema, additionalSchemas, overlay);
    return localized ? [[locale, localized]] : [];
  });
  // Entries are matched on the whole dotted path, not its last segment, and an empty entry is
  // passed over.
  const references = readList(schema.qvExternalReferences) as ExternalReference[];
  return {
    keywords,
    localizations: Object.fromEntries(overlays),
    reference: references.find((reference) => reference?.propertyPath === path),
    isRequired: isRequired(holder, lastSegment(path)),
  };
}
