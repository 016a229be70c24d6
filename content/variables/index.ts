export * from "./variable.ts";
export { longValue, VariableTable, valueText } from "./variable-table.tsx";
