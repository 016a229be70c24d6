export { createWorkspace } from "./creation.ts";
export { defineTemplate, defineType } from "./definitions.ts";
export { type CaseNode, type Template, typesIn, type WorkspaceType } from "./records.ts";
export * from "./service.ts";
