export { addTypedComment, CommentList, Comments } from "./comment-list.tsx";
export { Suspended } from "./instance-columns.tsx";
export { LoadedDiagram } from "./instance-diagram.tsx";
export { InstancePicker } from "./instance-picker.tsx";
export { InstanceState } from "./instance-state.tsx";
export { ModelChoice, ScopeBar, ScopeField } from "./list-scope.tsx";
export { linkToInstance } from "./open-instance.ts";
export { TerminateDialog } from "./terminate-dialog.tsx";
