export {
  createRichHtmlSanitizer,
  filterHttpUrl,
  sanitizeRichHtml,
  sanitizeStyleText,
  stripAllTags,
} from "./sanitize.ts";
