// The module that foreign pages import. It has no tag: a host makes the objects that it needs.
export { normSequenceNames, ZUR } from "#capture/engines/norm";
export * as Table from "#capture/engines/table";
export * from "./index.ts";
