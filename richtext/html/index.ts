export { removeEditingMarks, replaceLegacyElements } from "./editing-marks.ts";
export { escapeHtml, HtmlOutputFormatter, parseInert, serialize, standsAlone } from "./formatter.ts";
export { sanitizeLinkUrl } from "./link-url.ts";
export {
  changeTag,
  closestElement,
  emptyCopyOf,
  hasContent,
  isBlank,
  isBlockElement,
  isElement,
  isText,
  textNodesOf,
  unwrap,
} from "./nodes.ts";
export { HtmlInputSanitizer, parseDocument, parsePiece, sanitizeToFragment } from "./sanitizer.ts";
export { type CellArea, layOutCells, type TableGrid, textsByColumn } from "./table-grid.ts";
export { typedDocument } from "./typed-document.ts";
