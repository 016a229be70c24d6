/*
 * Decides which `data-` attributes stay in loaded markup. A table pairs each permitted name with a
 * check of its value, and `isEditorDataAttribute` looks up the name and runs that check; the
 * sanitizer gets this function as `keepsDataAttribute`.
 */
import { sanitizeLinkUrl } from "./link-url.ts";

type ValueCheck = (value: string) => boolean;

const matches = (pattern: RegExp) => (value: string) => pattern.test(value);
const oneOf =
  (...values: string[]) =>
  (value: string) =>
    values.includes(value);
/**
 * From 1 to 999 without a leading zero, so "0", "05" and "1e9" all fail.
 */
const span = matches(/^[1-9]\d{0,2}$/);
const id = matches(/^[\w.:@-]{1,128}$/);
/**
 * Comparing with the sanitized form rejects an address that sanitizing would alter, such as one
 * with a blank in front. Relative addresses pass.
 */
const webAddress: ValueCheck = (value) =>
  sanitizeLinkUrl(value) === value && !/^(mailto|tel|ftp):/i.test(value);

/** The only `data-` attributes that survive loading, each with a check of its value. */
const dataAttributes: Record<string, ValueCheck> = {
  // Tables
  "data-colspan": span,
  "data-rowspan": span,
  "data-cell-index": matches(/^\d{1,4}$/),
  "data-lazy-url": webAddress,
  "data-lazy-format": oneOf("json", "csv"),
  "data-lazy-delimiter": matches(/^[^<>]{1,8}$/),
  "data-lazy-headers": oneOf("true", "false"),
  "data-import-url": webAddress,
  "data-import-selector": matches(/^[^<]{1,500}$/),

  // Blocks
  "data-block-type": oneOf("text", "container", "split"),
  "data-direction": oneOf("horizontal", "vertical"),

  // Charts
  "data-chart-type": oneOf("bar", "line", "pie", "doughnut", "area", "radar", "scatter", "bubble"),
  "data-chart-data": isJsonStructure,
  "data-chart-options": isJsonStructure,

  // Annotations
  "data-comment-id": id,
  "data-footnote-id": id,
  "data-user-id": matches(/^[^<>]*$/),
};

export function isEditorDataAttribute(name: string, value: string): boolean {
  return dataAttributes[name]?.(value) ?? false;
}

function isJsonStructure(value: string): boolean {
  try {
    const parsed: unknown = JSON.parse(value);
    // JSON such as `5` or `"a"` parses but has no structure. `typeof null` is "object", hence the
    // second test.
    return typeof parsed === "object" && parsed !== null;
  } catch {
    return false;
  }
}
