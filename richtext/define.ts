// The module that foreign pages import. The editor has no tag: a host makes it on an element of its own.
export * from "./index.ts";

// The editor comes before its controls: in this order, the script compresses better.

export * from "#richtext/ui";
