export { filterHttpUrl, sanitizeStyleText } from "./addresses.ts";
export { createRichHtmlSanitizer, sanitizeRichHtml, stripAllTags } from "./sanitize.ts";
export { sanitizeSvg, sanitizeSvgStyle } from "./svg.ts";
