export { CodeEditor } from "./code-editor.tsx";
export { findJsonError } from "./json-error.ts";
export { JsonViewer } from "./json-viewer.tsx";
export { changedLines } from "./line-changes.ts";
export { SearchableJson } from "./searchable-json.tsx";
export { useVisibleRows } from "./visible-rows.ts";
