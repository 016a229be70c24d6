export { knownVariables } from "./known-variables.ts";
export { createModelRepository } from "./providers/index.ts";
export { scriptAction, startAction } from "./run-actions.tsx";
export { default as StartDialog } from "./start-dialog.tsx";
