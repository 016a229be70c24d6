export {
  createRichHtmlSanitizer,
  filterHttpUrl,
  sanitizeRichHtml,
  sanitizeStyleText,
  sanitizeSvg,
  sanitizeSvgStyle,
  stripAllTags,
} from "./sanitize.ts";
