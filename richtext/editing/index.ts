export { keepBlanks, textBeside } from "./blanks.ts";
export { copyRange } from "./copying.ts";
export { coverAtoms, deleteRange, deleteTo, leaveTouched, leaveTouchedAreas, type Unit } from "./deletion.ts";
export {
  breakLine,
  headings,
  insertLines,
  insertNodes,
  insertParagraphs,
  insertText,
} from "./insertion.ts";
export { liftItem } from "./items.ts";
export {
  createEmptyLine,
  extendToLine,
  isInline,
  isWithinText,
  neighborOf,
  normalizeLines,
  separateLine,
  settle,
  topLevelNode,
  wrapInLine,
} from "./lines.ts";
export { plainTextOf } from "./plain-text.ts";
export { selectedLines, takeLines, wrapLines } from "./selected-lines.ts";
export {
  areaOf,
  atomAround,
  frameAround,
  isAtom,
  isBlock,
  isFrame,
  isInLabel,
  isIsolated,
  isMarker,
  isPicture,
  leavesOf,
  textOnlyAround,
} from "./structure.ts";
