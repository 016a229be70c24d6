export { newHexId as generateGuid, newId as generateUuidV4 } from "#base/id";
export * from "./merge.ts";
export * from "./values.ts";
