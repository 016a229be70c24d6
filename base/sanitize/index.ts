export { filterHttpUrl, sanitizeRichHtml, sanitizeStyleText, stripAllTags } from "./sanitize.ts";
