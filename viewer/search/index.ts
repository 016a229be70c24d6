export { isReadable } from "./readable.ts";
export { SearchField, SearchPane, SearchPanel, searchOptionNames } from "./search-pane.tsx";
export { findTerm, searchEpics, searchFor } from "./searching.ts";
