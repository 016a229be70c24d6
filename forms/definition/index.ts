export * as FormsUtils from "./forms-utils.ts";
export * from "./merge.ts";
export * from "./schema.ts";
export * from "./values.ts";
