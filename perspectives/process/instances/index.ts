export { CommentList, Comments } from "./comment-list.tsx";
export { useDefinitions } from "./definitions.ts";
export { Suspended } from "./instance-columns.tsx";
export { InstanceDiagram } from "./instance-diagram.tsx";
export { InstancePicker } from "./instance-picker.tsx";
export { TerminateDialog } from "./terminate-dialog.tsx";
