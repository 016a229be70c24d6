import { cleanUpText } from "#base/intl";
import { readList, readNumber, readRecord } from "#base/json";
import { numberOf } from "#base/number";
import { allOf, failure, type Result, success } from "#base/result";
import type { Publication } from "#content/publications";

/** Redacts whole pages. The comment is written on them; the link and the note go into the export's log. */
export type ScriptRow = Record<"comment" | "hyperlink" | "lognote" | "pages", string>;

/** Redacts a rectangle, in points from the top left corner of each page. */
export type ZoneRow = ScriptRow & Record<"left" | "top" | "right" | "bottom", string>;

export interface PageSize {
  width: number;
  height: number;
}

/** The sizes of a publication's pages in points; none if the service doesn't tell them. */
export const pageSizesOf = ({ artifacts }: Publication): PageSize[] =>
  readList(artifacts?.find(({ name }) => name === "docInfo")?.content.pages)
    .map(readRecord)
    .map(({ width, height }) => ({ width: readNumber(width) ?? 0, height: readNumber(height) ?? 0 }));

interface Zone {
  covers(page: number): boolean;
  /** Left, top, right and bottom. */
  edges: number[];
  comment: string;
}

/**
 * The pages of an export with the rows' redactions. A row that would cover nothing is a failure, since the user would
 * take its content for removed.
 */
export function redactedPages(rows: (ScriptRow | ZoneRow)[], sizes: PageSize[]): Result<object[]> {
  const zones = allOf(rows.map((row) => readZone(row, sizes)));
  if (!zones.ok) return zones;
  return success(
    sizes.map((size, index) => {
      const boxes = zones.data.filter(({ covers }) => covers(index + 1)).map((zone) => boxOn(size, zone));
      const labels = boxes.filter(({ comment }) => comment !== "").map(labelOf);
      const viewBox = `0 0 ${size.width} ${size.height}`;
      return {
        index,
        redactions: boxes.map(({ left, top, right, bottom }) => ({
          llx: left,
          lly: size.height - bottom,
          urx: right,
          ury: size.height - top,
        })),
        ...(labels.length > 0 && {
          overlay: `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${viewBox}">${labels.join("")}</svg>`,
        }),
      };
    }),
  );
}

function readZone(row: ScriptRow | ZoneRow, sizes: PageSize[]): Result<Zone> {
  const ranges = (cleanUpText(row.pages).trim() || `1-${sizes.length}`).split(/[,、]/).map((part) => {
    const [, from = "0", to = from] = /^\s*(\d+)\s*(?:-\s*(\d+)\s*)?$/.exec(part) ?? [];
    return { first: Math.min(Number(from), Number(to)), last: Math.max(Number(from), Number(to)) };
  });
  if (ranges.some(({ first, last }) => first < 1 || last > sizes.length))
    return failure(`"${row.pages}" must name pages from 1 to ${sizes.length}.`);
  const zone = {
    covers: (page: number) => ranges.some(({ first, last }) => first <= page && page <= last),
    edges:
      "left" in row
        ? [row.left, row.top, row.right, row.bottom].map((digits) => numberOf(digits) ?? Number.NaN)
        : [],
    comment: row.comment,
  };
  const boxes = sizes.filter((_, index) => zone.covers(index + 1)).map((size) => boxOn(size, zone));
  return boxes.every(({ left, top, right, bottom }) => left < right && top < bottom)
    ? success(zone)
    : failure("A zone needs four numbers that enclose a part of each of its pages.");
}

function boxOn({ width, height }: PageSize, { edges, comment }: Zone) {
  const [left = 0, top = 0, right = width, bottom = height] = edges;
  return {
    left: Math.max(left, 0),
    top: Math.max(top, 0),
    right: Math.min(right, width),
    bottom: Math.min(bottom, height),
    comment,
  };
}

function labelOf({ left, top, right, bottom, comment }: ReturnType<typeof boxOn>): string {
  const size = Math.min(12, (bottom - top) * 0.8);
  const text = comment.replace(/[&<>]/g, (character) => `&#${character.charCodeAt(0)};`);
  const place = `x="${(left + right) / 2}" y="${(top + bottom) / 2 + size / 3}" text-anchor="middle"`;
  return `<text ${place} font-family="sans-serif" font-size="${size}" fill="#fff">${text}</text>`;
}
