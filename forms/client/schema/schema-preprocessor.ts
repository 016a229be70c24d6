export { isPropertyType } from "#forms/definition";
export { isPropertyTypeSupported } from "./design-builder.ts";
export * from "./preprocessor.ts";
export * from "./scaffold.ts";
export { updateUIDesignPropertyLocalizations } from "./schema-change.ts";
