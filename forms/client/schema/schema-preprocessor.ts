export { isPropertyType, isPropertyTypeSupported } from "#forms/definition";
export * from "./preprocessor.ts";
export * from "./scaffold.ts";
export { updateUIDesignPropertyLocalizations } from "./schema-change.ts";
