export { isRightToLeft } from "./letters.ts";
export { isReadable, readablePattern } from "./readable.ts";
export { SearchField, SearchPane, SearchPanel, searchOptionNames } from "./search-pane.tsx";
export { findExpression, findTerm, searchEpics, searchFor } from "./searching.ts";
