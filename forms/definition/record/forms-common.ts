export { findSchemaOfProperty, findSchemaWithId } from "../schema.ts";
export * from "./default-data.ts";
export * from "./design-tree.ts";
export { checkFormDefinitionIsValid } from "./form-definition.ts";
export * from "./localized-design.ts";
export * from "./localized-schemas.ts";
