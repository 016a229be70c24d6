export { SearchField, SearchPane, SearchPanel, searchOptionNames } from "./search-pane.tsx";
export { searchEpics, searchFor } from "./searching.ts";
