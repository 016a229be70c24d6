import { readList, readNumber, readRecord, readText, textOrJson } from "#base/json";
import { readUimData } from "#perspectives/services/clients/capture";
import { readRectangle } from "./payloads.ts";

export interface ShownValue {
  value: string;
  /** Left, top, width and height in screen pixels; empty for a value without a place. */
  rect: number[];
  /** From 0. */
  pageId: number;
  error: string;
}

export interface ShownValues {
  fields: Record<string, ShownValue>;
  rows: Record<string, ShownValue>[];
}

/** Says nothing that the user could act on. */
const genericError = "Code=FieldValidationFailed(2210).";

/**
 * The values of a UimData, or of the service answer that holds one.
 * @param scale screen pixels per inch of the page
 */
export function readShownValues(source: unknown, scale: number): ShownValues {
  const values: ShownValues = { fields: {}, rows: [] };
  for (const node of readList(readRecord(readUimData(source)).nodeList).map(readRecord)) {
    const [name, data] = [readText(node.name), readList(node.data)];
    if (!node.isArray) values.fields[name] = readValue(data[0], scale);
    else
      for (const [row, cell] of data.entries())
        values.rows[row] = { ...values.rows[row], [name]: readValue(cell, scale) };
  }
  return values;
}

function readValue(json: unknown, scale: number): ShownValue {
  const { value, locationRect, pageId, fieldError } = readRecord(json);
  const { left, top, width, height } = readRectangle(locationRect);
  const error = readText(readRecord(fieldError).message);
  return {
    value: textOrJson(value),
    rect: locationRect ? [left, top, width + 2, height + 2].map((length) => (length / 96) * scale) : [],
    pageId: readNumber(pageId) ?? 0,
    error: error === genericError ? "" : error,
  };
}
