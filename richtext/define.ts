// The module that foreign pages import. The editor has no tag: a host makes it on an element of its own.
export * from "#richtext/ui";
export * from "./index.ts";
