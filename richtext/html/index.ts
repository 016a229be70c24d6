export { escapeHtml, HtmlOutputFormatter, parseInert, standsAlone } from "./formatter.ts";
export { sanitizeLinkUrl } from "./link-url.ts";
export {
  closestElement,
  hasContent,
  isBlank,
  isBlockElement,
  isElement,
  isText,
  textNodesOf,
  unwrap,
} from "./nodes.ts";
export { HtmlInputSanitizer, parseDocument, sanitizeToFragment } from "./sanitizer.ts";
