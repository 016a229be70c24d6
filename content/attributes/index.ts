export { type Attribute, readAttribute, textAttribute } from "./attribute.ts";
export { TraitChoice, TypeChoice } from "./definition-choice.tsx";
export { clearDefinitionCache, isBaseType, isPlainType, withLastingTraits } from "./definitions.ts";
export { FieldRow } from "./field-row.tsx";
export { storedText } from "./field-value.ts";
export { ObjectFields } from "./object-fields.tsx";
export { mergeMembers, type ObjectMembers, storedMembers } from "./object-model.ts";
export { AttributeValues, TraitValues } from "./stored-values.tsx";
export { useObjectForm } from "./use-object-form.ts";
