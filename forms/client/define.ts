/** The client registers the tags of designer and controls itself, when it first shows them. */
export * from "./index.ts";
