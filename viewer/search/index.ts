export { isRightToLeft } from "./letters.ts";
export { findMissed, hasPartsOf, isReadable, isSplit, readablePattern } from "./readable.ts";
export { SearchField, SearchPane, SearchPanel, searchOptionNames } from "./search-pane.tsx";
export { findExpression, findTerm, hitsOf, searchEpics, searchFor } from "./searching.ts";
