export * as FormsUtils from "./forms-utils.ts";
export * from "./merge.ts";
export * from "./schema.ts";
export type { ValidationContext } from "./validation/data-context.ts";
export * from "./validation/validator.ts";
export * from "./values.ts";
