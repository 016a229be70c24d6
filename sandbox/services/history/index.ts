export * from "./comments.ts";
export { HistoryRecorder } from "./history-recorder.ts";
export { drawInstance } from "./instance-picture.ts";
export * from "./records.ts";
export { history } from "./service.ts";
export * from "./views.ts";
