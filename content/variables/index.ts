export * from "./variable.ts";
export { VariableTable, valueText } from "./variable-table.tsx";
