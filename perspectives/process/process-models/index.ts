export { knownVariables } from "./known-variables.ts";
export { default as StartDialog } from "./start-dialog.tsx";
