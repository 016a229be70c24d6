export { addTypedComment, CommentList, Comments } from "./comment-list.tsx";
export { createFoundInstances, findInstances, InstanceName, nameOfInstance } from "./found-instances.ts";
export { Suspended } from "./instance-columns.tsx";
export { LoadedDiagram } from "./instance-diagram.tsx";
export { InstancePicker } from "./instance-picker.tsx";
export { InstanceState } from "./instance-state.tsx";
export { ModelChoice, ScopeBar, ScopeField } from "./list-scope.tsx";
export { linkToInstance } from "./open-instance.ts";
export { TerminateDialog } from "./terminate-dialog.tsx";
