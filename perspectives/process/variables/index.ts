export { AddVariablesDialog } from "./add-variables-dialog.tsx";
export { toVariableValue } from "./entered-value.ts";
export { saveVariable } from "./save-variable.ts";
export { VariableEditor } from "./variable-editor.tsx";
export { areComplete, VariableRows } from "./variable-rows.tsx";
