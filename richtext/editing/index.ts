export { keepBlanks, textBeside } from "./blanks.ts";
export { copyRange } from "./copying.ts";
export { deleteRange, deleteTo, type Unit } from "./deletion.ts";
export { breakLine, insertLines, insertNodes, insertText, takeLines } from "./insertion.ts";
export { liftItem } from "./items.ts";
export {
  createEmptyLine,
  extendToLine,
  isWithinText,
  normalizeLines,
  settle,
  topLevelNode,
  wrapInLine,
} from "./lines.ts";
export { leavesOf, restoreRange, type SavedRange, saveRange } from "./positions.ts";
export { selectedLines, wrapLines } from "./selected-lines.ts";
export {
  areaOf,
  atomAround,
  isAtom,
  isFrame,
  isInLabel,
  isIsolated,
  isPicture,
  textOnlyAround,
} from "./structure.ts";
