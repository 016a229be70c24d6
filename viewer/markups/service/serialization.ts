import { newId } from "#base/id";
import { readList, readRecord, readText } from "#base/json";
import { allOf, failure, mapResult, type Result, success } from "#base/result";
import { type Markup, markupVersion, pick, type Raster, type ServiceMarkup } from "../model/markup.ts";
import { toolOf, withBoundingBox } from "../tools/registry.ts";
import { markupSchemaValidator } from "./schemas.ts";

/** The fields that both forms have under the same name, whatever the type. */
const sharedFields = [
  "id",
  "type",
  "author",
  "title",
  "exportMetadata",
  "hyperlink",
  "tags",
  "pageExtents",
  "takeoff",
  "add",
  "scale",
  "points",
  "category",
  "groupId",
  "root",
  "parent",
  "stampName",
  "stampCategoryName",
  "stampExtents",
  "stampHeightInches",
  "stampToInches",
] as const;

const rasterFields = ["name", "mimeType", "bitDepth", "byteSize", "encoding"] as const;

/** By source and `uri`. An image keeps its id, so that a save that is tried again doesn't store it twice. */
const rasterIds = new Map<string, string>();

/** Checks a markup of the service form, with its children. GraphQL gives null for the fields that one lacks. */
export function parseMarkup(value: unknown): Result<ServiceMarkup> {
  const fields = Object.entries(readRecord(value)).filter(
    ([, field]) => field !== null && field !== undefined,
  );
  const record = Object.fromEntries(fields);
  const [problem] = markupSchemaValidator.validate(`${readText(record.type)}-${markupVersion}`, record);
  if (problem) return failure(problem);
  const markup = record as unknown as ServiceMarkup;
  if (!record.markups) return success(markup);
  return mapResult(allOf(readList(record.markups).map(parseMarkup)), (markups) => ({ ...markup, markups }));
}

/** The state form. Every version of a type is read alike, and an unknown type keeps its common fields. */
export function loadMarkup(stored: ServiceMarkup): Markup {
  const { pid = "", page, stroke, matrix, fill, markups } = stored;
  const { baseProperties, storage } = toolOf(stored.type);
  const [a = 1, c = 0, e = 0, b = 0, d = 1, f = 0] = matrix ?? [];
  return withBoundingBox({
    id: stored.id,
    type: stored.type,
    ...pick(stored, [...sharedFields, "deleted", "mimeType"]),
    pid,
    ...baseProperties,
    original: stored,
    ...convertTimes(stored, (seconds) => seconds * 1000),
    isDirty: Boolean(stored.isDirty),
    ...(markups && { markups: markups.map((child) => loadMarkup({ ...child, pid })) }),
    ...storage?.load?.(stored),
    ...(stroke && {
      strokeColor: stroke.color,
      strokeWidth: stroke.width,
      strokeStyle: stroke.style ?? "solid",
    }),
    ...(matrix && { matrix: { a, b, c, d, e, f } }),
    ...(page !== undefined && { index: page }),
    ...(fill && stored.type !== "highlight" && { fill }),
  });
}

/** The service form. Fields of the loaded markup that the viewer doesn't use go back unchanged. */
export function saveMarkup(
  context: { source: string; rasters: Record<string, Raster> },
  markup: Markup,
): ServiceMarkup {
  const { id, type, index, strokeColor, strokeWidth, strokeStyle, matrix: m, markups } = markup;
  const { baseProperties, storage } = toolOf(type);
  const raster = context.rasters[markup.rasterUri ?? ""];
  return {
    ...markup.original,
    id,
    type,
    ...pick(markup, [...sharedFields, "pid", "version", "fill", "inline"]),
    ...pick(baseProperties ?? {}, ["version"]),
    source: context.source,
    ...convertTimes(markup, (milliseconds) => Math.floor(milliseconds / 1000)),
    ...(markups && { markups: markups.map((child) => saveMarkup(context, child)) }),
    ...storage?.save?.(markup),
    ...(index !== undefined && { page: index }),
    ...(strokeColor &&
      strokeStyle && { stroke: { color: strokeColor, width: strokeWidth, style: strokeStyle } }),
    ...(m && { matrix: [m.a, m.c, m.e, m.b, m.d, m.f] }),
    ...(raster && pick(raster, ["name", "mimeType"])),
    isDirty: Boolean(markup.isDirty),
    deleted: Boolean(markup.deleted),
  };
}

export const loadRaster = (stored: ServiceMarkup, source: string): Raster => ({
  uri: stored.urn ?? "",
  dataImage: stored.dataImage ?? "",
  ...pick(stored, rasterFields),
  usedByFlag: { [source]: true },
});

export function saveRaster(raster: Raster, source: string): ServiceMarkup {
  const { uri: urn, dataImage } = raster;
  const id = rasterIds.get(`${source} ${urn}`) ?? newId();
  rasterIds.set(`${source} ${urn}`, id);
  return {
    id,
    type: "rasterData",
    version: markupVersion,
    source,
    urn,
    dataImage,
    ...pick(raster, rasterFields),
  };
}

function convertTimes(markup: Markup | ServiceMarkup, convert: (time: number) => number) {
  const { createdTimeStamp: created, modifiedTimeStamp: modified } = markup;
  return {
    ...(created !== undefined && { createdTimeStamp: convert(created) }),
    ...(modified !== undefined && { modifiedTimeStamp: convert(modified) }),
  };
}
