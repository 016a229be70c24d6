export { Chronicle } from "./chronicle.ts";
export * from "./comments.ts";
export { drawInstance } from "./instance-picture.ts";
export * from "./records.ts";
export { history } from "./service.ts";
export * from "./views.ts";
