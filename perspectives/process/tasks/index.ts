export { DebuggerTaskFormDialog, TaskExecutionDialog, type TaskOverride } from "./task-execution-dialog.tsx";
export { TaskList } from "./task-list.tsx";
