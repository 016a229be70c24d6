// The module that foreign pages import. The viewer has no tag: a host names an element of its own.
export * from "#viewer/api";
export { ViewerEntry as default } from "#viewer/api";
