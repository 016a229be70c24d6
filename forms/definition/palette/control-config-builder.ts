export * from "../record/design-control.ts";
export { buildAvailableComponents, getConfigForDeleteColumn, getControlByType } from "./palette.ts";
export * from "./table-columns.ts";
export * from "./type-defaults.ts";
