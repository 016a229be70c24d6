export { isRightToLeft } from "./letters.ts";
export { findDrawnAgain, isReadable, readablePattern } from "./readable.ts";
export { SearchField, SearchPane, SearchPanel, searchOptionNames } from "./search-pane.tsx";
export { findExpression, findTerm, hitsOf, searchEpics, searchFor } from "./searching.ts";
