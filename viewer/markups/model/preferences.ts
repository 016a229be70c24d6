/*
 * Keeps markup settings in the browser's local storage, as JSON under one key for each setting.
 * Reading checks the stored values and falls back to empty lists, false or default proportions, so
 * damaged data doesn't reach the callers. Adding a recent image only computes the new list, and
 * storing it is up to the caller.
 */
import { isRecord, readJson, readList, readNumber, readRecord } from "#base/json";
import { withStorage } from "#base/storage";
import { type Size, vLogger, type WorldBox } from "#viewer/services";
import { heightOf, type Raster } from "./markup.ts";

export interface MarkupPreferences {
  /** Newest last. */
  recentRasters: Raster[];
  /** The user's own redaction reasons. */
  reasonListCustom: string[];
  includeMarkupsInSearch: boolean;
}

const maximumRecentRasters = 4;

export function readPreferences(): MarkupPreferences {
  const rasters = readList(read("recentRasters"));
  // The first entry decides for the whole list: if it isn't an object, the stored list is emptied.
  // Malformed entries after a good first one are merely left out of the result.
  if (rasters.length > 0 && !isRecord(rasters[0])) write("recentRasters", []);
  const isRaster = (value: unknown): value is Raster =>
    isRecord(value) && typeof value.uri === "string" && typeof value.dataImage === "string";
  return {
    recentRasters: isRecord(rasters[0]) ? rasters.filter(isRaster) : [],
    reasonListCustom: readList(read("reasonListCustom")).filter((reason) => typeof reason === "string"),
    includeMarkupsInSearch: read("defaultIncludeMarkupsInSearch") === true,
  };
}

export function writePreferences(changes: Partial<MarkupPreferences>): void {
  for (const [name, value] of Object.entries(changes)) {
    // This setting's stored key differs from its field name, and readPreferences relies on the
    // same key.
    write(name === "includeMarkupsInSearch" ? "defaultIncludeMarkupsInSearch" : name, value);
  }
}

export function addRecentRaster(
  { recentRasters }: Pick<MarkupPreferences, "recentRasters">,
  { usedByFlag, ...raster }: Raster,
): { newRecentRasters: Raster[]; removedRecentRaster?: Raster } {
  // A known image keeps its place, and the same array comes back.
  if (recentRasters.some(({ uri }) => uri === raster.uri)) return { newRecentRasters: recentRasters };
  // With fewer than four images, at(-4) is undefined, so nothing counts as removed.
  return {
    newRecentRasters: [...recentRasters, raster].slice(-maximumRecentRasters),
    removedRecentRaster: recentRasters.at(-maximumRecentRasters),
  };
}

/** A square of a twelfth of the page's width, on the first page that asks. Later pages keep its proportions. */
export function reviewMarkDefaultSize(world: WorldBox): Size {
  const key = "lastReviewMarkProportions";
  const [width, height] = [world.urx - world.llx, heightOf(world)];
  const stored = readRecord(read(key));
  // Zero also falls back to the default, which keeps the divisions below finite.
  const px = readNumber(stored.px) || 12;
  const py = readNumber(stored.py) || (12 * height) / width;
  if (px !== stored.px || py !== stored.py) write(key, { px, py });
  return { width: width / px, height: height / py };
}

/** Null where the text doesn't parse or the page has no storage. */
const read = (key: string): unknown => readJson(withStorage((storage) => storage.getItem(key))) ?? null;

function write(key: string, value: unknown): void {
  // Storage can be full or blocked. The setting is then lost, but the caller goes on.
  try {
    localStorage.setItem(key, JSON.stringify(value));
  } catch (error) {
    vLogger.warn(`Unable to store ${key}`, error);
  }
}
