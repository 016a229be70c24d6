export { AddVariablesDialog } from "./add-variables-dialog.tsx";
export { VariableEditor } from "./variable-editor.tsx";
export { areComplete, VariableRows } from "./variable-rows.tsx";
