// The module that foreign pages import. It has no tag: a host makes its own items, and shows them with the controls.
export * as Culture from "#base/culture";
export * from "#forms/definition";
export * from "./index.ts";
