export { TaskExecutionDialog, type TaskOverride } from "./task-execution-dialog.tsx";
