export { ComparePane } from "./compare-pane.tsx";
export { compare, compareEpics, startCompare } from "./comparison.ts";
