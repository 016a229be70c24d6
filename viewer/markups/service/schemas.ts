import { isRecord, readRecord } from "#base/json";
import { markupVersion } from "../model/markup.ts";
import { toolOf, tools } from "../tools/registry.ts";

type Check = (value: unknown) => boolean;

const text: Check = (value) => typeof value === "string";
const number: Check = (value) => Number.isFinite(value);
const positive: Check = (value) => number(value) && Number(value) > 0;
const flag: Check = (value) => typeof value === "boolean";
const wholeUpTo = (limit: number): Check => {
  return (value) => Number.isInteger(value) && Number(value) >= 0 && Number(value) <= limit;
};
const optional = (check: Check): Check => {
  return (value) => value === undefined || check(value);
};
const listOf = (item: Check, length?: number): Check => {
  return (value) => Array.isArray(value) && value.every(item) && (length ?? value.length) === value.length;
};
const recordOf = (fields: Record<string, Check>): Check => {
  return (value) => isRecord(value) && Object.entries(fields).every(([name, check]) => check(value[name]));
};
const each = (names: string, check: Check) =>
  Object.fromEntries(names.split(/\s+/).map((name) => [name, check]));
const point = recordOf(each("x y", number));

/** The fields of the service form, but for a group's children. The markup queries select exactly these. */
export const markupFields: Record<string, Check> = {
  ...each(
    `id type version source author title hyperlink parent root groupId category fill color font foregroundColor
    backgroundColor text comment redactionColor takeoffColor system units takeoff stampName stampCategoryName
    rasterUri urn dataImage name mimeType encoding`,
    text,
  ),
  ...each("createdTimeStamp modifiedTimeStamp bitDepth byteSize", number),
  ...each("size scale stampHeightInches stampToInches imageWidth imageHeight", positive),
  ...each("deleted inline italic bold underline", flag),
  ...each("exportMetadata add status", () => true),
  ...each("pageExtents stampExtents", recordOf(each("llx lly urx ury", number))),
  ...each("rectangles adds peeks", listOf(listOf(point, 4))),
  page: wholeUpTo(Number.POSITIVE_INFINITY),
  precision: wholeUpTo(10),
  measureType: (value) => ["length", "area", "count"].some((type) => type === value),
  tags: Array.isArray,
  reasons: listOf(text),
  points: listOf(point),
  matrix: listOf(number, 6),
  stroke: recordOf({ color: text, style: optional(text), width: optional(number) }),
};

/** The fields that a markup of each "<type>-<version>" can't do without. */
const requiredFields = new Map(
  Object.keys(tools).map((type) => [`${type}-${markupVersion}`, toolOf(type).storage?.required ?? []]),
);

export const markupSchemaValidator = {
  /** What is wrong with a markup by the schema "<type>-<version>". Without one, only the fields' types count. */
  validate(key: string, markup: unknown): string[] {
    const record = readRecord(markup);
    const missing = ["id", "type", ...(requiredFields.get(key) ?? [])].filter((name) => !(name in record));
    const wrong = Object.entries({ ...markupFields, markups: Array.isArray }).filter(
      ([name, check]) => name in record && !check(record[name]),
    );
    return [
      ...missing.map((name) => `The markup has no "${name}"`),
      ...wrong.map(([name]) => `The markup's "${name}" is invalid`),
    ];
  },
};
