import { createRichHtmlSanitizer } from "#base/sanitize";
import { isEditorDataAttribute } from "./data-attributes.ts";
import { removeEditingMarks } from "./editing-marks.ts";
import { parseInert, parseWithoutForms, removeIndentation, serialize } from "./formatter.ts";

/** One of these schemes, or none. */
const addresses = /^(?:(?:ftps?|https?|mailto|tel|callto|sms|cid|xmpp):|(?![a-z][a-z\d+.-]*:))/i;

let sanitize: ((html: string) => DocumentFragment) | undefined;

/** The harmless part of the markup, as nodes. */
export function sanitizeToFragment(html: string): DocumentFragment {
  sanitize ??= createRichHtmlSanitizer({ addresses, keepsDataAttribute: isEditorDataAttribute });
  return sanitize(html);
}

/** The harmless part of the markup, as text. */
export function HtmlInputSanitizer(html: unknown): string {
  return typeof html === "string" && html !== "" ? serialize(sanitizeToFragment(html)) : "";
}

/** A stored document as nodes to edit: sanitized, without editing marks and without the formatter's indentation. */
export function parseDocument(html: string): DocumentFragment {
  const content = parsePiece(html);
  removeIndentation(content);
  return content;
}

/** The same for a piece of a document that is being edited, whose blanks all count. */
export function parsePiece(html: string): DocumentFragment {
  const parsed = parseWithoutForms(html);
  // The sanitizer would make editable elements read-only, and leave the texts of buttons.
  removeEditingMarks(parsed);
  let content = sanitizeToFragment(serialize(parsed));
  // Removing an element can leave a nesting that markup can't express, such as a block in a paragraph.
  const text = serialize(content.cloneNode(true) as DocumentFragment);
  // The sanitizer itself would leave a table in a paragraph, as pages without a doctype do.
  const reparsed = serialize(parseInert(text));
  if (reparsed !== text) content = sanitizeToFragment(reparsed);
  removeEditingMarks(content);
  return content;
}
