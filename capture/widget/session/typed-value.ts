import { FieldValidation, localizeNumberText } from "#capture/library";
import type { LocatedValue } from "../api/host.ts";
import type { WidgetDocumentInput } from "../api/input.ts";
import { loadBatch } from "./load-batch.ts";
import { toHostEvent } from "./messages.ts";

export interface TypedValue extends LocatedValue {
  /** Why the field doesn't take the text, which is the value then. */
  error: string;
}

/**
 * What a host gets for a text that a user has typed beside the widget: the same as for one typed on the page.
 * @param row 0 for a plain field
 * @param pageIndex the page that the user sees
 */
export function readTypedValue(
  input: WidgetDocumentInput,
  { name, row, text, pageIndex }: { name: string; row: number; text: string; pageIndex: number },
): TypedValue | undefined {
  const { documents, unit } = loadBatch([input], "Pixel");
  const [node] = documents;
  const documentField = node?.document?.getField(name);
  const value = documentField?.data.get(row);
  if (!node || !documentField || !value) return undefined;
  const pages = [...node.children];
  const shown = pages.splice(pageIndex, 1);
  const error = FieldValidation.enterText(text, { documentField, index: row }, [...shown, ...pages]);
  const data = {
    name,
    value: value.value,
    pageIndex: Math.max(value.pageId, 0),
    rectangle: value.locationRect.toJson(),
    mustConfirm: false,
  };
  const event = toHostEvent({ messageId: "WidgetFieldValueChanged", data }, node.document, unit);
  if (event?.[0] !== "fieldValueChanged") return undefined;
  const { name: _, ...located } = event[1];
  const isRefused = error?.message && !error.isOutOfRange;
  return { ...located, ...(isRefused && { value: text }), error: error?.message ?? "" };
}

/** A stored number with the document's signs, so that `readTypedValue` reads it back: "1.125" is a thousand in German. */
export const writeStoredNumber = (value: string, locale: string): string =>
  /^-?\d+\.\d+$/.test(value) ? localizeNumberText(value, false, locale) : value;

/** Why fields don't take the values of a document. The row of a plain field is 0. */
export function findErrors(input: WidgetDocumentInput): { name: string; row: number; error: string }[] {
  const fields = loadBatch([input], "Pixel").documents[0]?.document?.nodeList ?? [];
  return fields.flatMap(({ name, data }) =>
    [...data].flatMap(({ fieldError }, row) =>
      fieldError?.message ? [{ name, row, error: fieldError.message }] : [],
    ),
  );
}
