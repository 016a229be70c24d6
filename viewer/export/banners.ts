import { type JsonRecord, readRecord, readText } from "#base/json";
import { compose, invert, rotation, toTransform, translation } from "#base/matrix";
import { messageOf } from "#base/result";
import type { Attributes } from "#base/svg";
import { escapeXml } from "#base/xml";
import {
  embedLine,
  measureText,
  type PageRef,
  regexMatches,
  rotatedSize,
  type WorldBox,
  worldToDevice,
} from "#viewer/services";
import { app, content, type ViewerState } from "#viewer/store";

export interface Banner {
  /** May name `{page}`, `{totalPages}`, `{title}`, `{user}`, `{date}`, `{time}` and `{integrationData.<key>}`. */
  text?: string;
  /** From 0 to 1. */
  opacity?: number | string;
  /** Points. */
  size?: number;
  font?: string;
  bold?: boolean;
  italic?: boolean;
  underline?: boolean;
  color?: string;
}

/** By location: "Watermark", or a name such as "TopLeft" or "BottomCenter". */
export type BannerSettings = Record<string, Banner>;

type Flag = "bold" | "italic" | "underline";

/** The banners of one page, with their texts expanded. */
type BannerRecord = Record<
  string,
  Omit<Banner, Flag> & Record<Flag, "true" | "false"> & { text: string; opacity: number }
>;

const watermark = "Watermark";
const bannersNamespace = "urn:orvessa:publishing:banners";
const placeholder = /\{([\w.]+)\}/g;

/** Points. */
const [margin, bannerSize, watermarkSize] = [18, 10, 72];

/** The share of the room that a text may fill, since the service's fonts may be wider than those here. */
const fillable = 0.8;

/** One record for each page, by default for those of the page list. A publication's tags are its integration data. */
export async function bannerRecords(
  state: ViewerState,
  settings: BannerSettings,
  pages: PageRef[] = content.select(state).pageList,
): Promise<BannerRecord[]> {
  const { pids, byPid } = content.select(state);
  const { integrationDataResolver: resolve, userName: user = "" } = app.select(state);
  const texts = Object.values(settings).map(({ text }) => readText(text));
  const fields = texts.flatMap((text) =>
    regexMatches(/\{integrationData\.(\w+)\}/g, text).map(([, field = ""]) => field),
  );
  const integrationDataOf = async (pid: string): Promise<JsonRecord> => {
    const integrationData: JsonRecord = Object.assign({}, ...(byPid[pid]?.tags ?? []));
    try {
      return { ...integrationData, ...(await resolve?.({ fields, integrationData }, pid)) };
    } catch (error) {
      return { ...integrationData, failure: messageOf(error) };
    }
  };
  const resolved = await Promise.all(pids.map(integrationDataOf));
  const now = new Date();
  const [date, time] = [now.toLocaleDateString(), now.toLocaleTimeString()];
  return pages.map(({ pid, index }) => {
    const { pageCount: totalPages, source } = byPid[pid] ?? {};
    const integrationData = resolved[pids.indexOf(pid)];
    const context = {
      page: index + 1,
      totalPages,
      title: source?.filenameHint,
      user,
      date,
      time,
      integrationData,
    };
    const valueAt = (path: string) =>
      path.split(".").reduce<unknown>((value, key) => readRecord(value)[key], context);
    const recordOf = ({
      text,
      opacity = 1,
      size,
      font,
      color,
      bold,
      italic,
      underline,
    }: Banner): BannerRecord[string] => ({
      text: readText(text).replace(placeholder, (whole, path: string) =>
        valueAt(path) === undefined ? whole : readText(valueAt(path)),
      ),
      opacity: Number(opacity),
      size,
      font,
      color,
      bold: `${Boolean(bold)}`,
      italic: `${Boolean(italic)}`,
      underline: `${Boolean(underline)}`,
    });
    return Object.fromEntries(
      Object.entries(settings).map(([location, banner]) => [location, recordOf(banner)]),
    );
  });
}

export function bannersToXml(records: BannerRecord[]): string {
  const contentOf = ({ text, opacity, ...style }: BannerRecord[string]) =>
    element("Text", style, escapeXml(text));
  const groups = records.map(({ [watermark]: mark, ...others }, page) => {
    const banners = Object.entries(others)
      .filter(([, { text }]) => text !== "")
      .map(([location, banner]) => element("Banner", { location }, contentOf(banner)));
    const marks = mark ? element(watermark, { opacity: mark.opacity }, contentOf(mark)) : "";
    const published = element("PublishBanners", {}, marks + element("Banners", {}, banners.join("")));
    return element("BannersPageGroup", { min_page: page, max_page: page }, published);
  });
  const attributes = {
    xmlns: bannersNamespace,
    "xmlns:xsi": "http://www.w3.org/2001/XMLSchema-instance",
    "xmlns:schemaLocation": `${bannersNamespace} BannersAndWatermarks.xsd`,
    version: "1.0",
  };
  return `<?xml version="1.0" encoding="utf-8"?>${element("BannersAndWatermarks", attributes, groups.join(""))}`;
}

/** SVG elements for the unrotated page, placed so that they stand upright after its rotation. */
export function drawBanners(record: BannerRecord, world: WorldBox, degrees: number): string {
  const { width, height } = rotatedSize(world, degrees);
  const toPage = compose(worldToDevice(world, 1, 0), invert(worldToDevice(world, 1, degrees)));
  const sizeOn = (line: ReturnType<typeof lineOf>) => fittingLineSize(record, line, width - 2 * margin);
  const sizes = { top: sizeOn("top"), middle: sizeOn("middle"), bottom: sizeOn("bottom") };
  const draw = ([location, banner]: [string, BannerRecord[string]]) => {
    const isWatermark = location === watermark;
    const style = styleOf(banner);
    const line = lineOf(location);
    const anchor = anchorOf(location);
    const size =
      banner.size || (isWatermark ? fittingSize(banner.text, style, Math.hypot(width, height)) : sizes[line]);
    const x = { start: margin, middle: width / 2, end: width - margin }[anchor];
    const y = { top: margin + size / 2, middle: height / 2, bottom: height - margin - size / 2 }[line];
    const slope = isWatermark ? (-Math.atan2(height, width) * 180) / Math.PI : 0;
    const attributes = {
      transform: toTransform(compose(toPage, translation(x, y), rotation(slope))),
      // Centers the text on its line.
      y: size * 0.35,
      "text-anchor": anchor,
      "font-size": size,
      ...style,
      "text-decoration": banner.underline === "true" ? "underline" : undefined,
      fill: banner.color || (isWatermark ? "rgba(128,128,128,0.35)" : "#000000"),
      opacity: banner.opacity,
    };
    return banner.text === "" ? "" : element("text", attributes, escapeXml(embedLine(banner.text)));
  };
  return Object.entries(record).map(draw).join("");
}

const lineOf = (location: string) =>
  /top/i.test(location) ? "top" : /bottom/i.test(location) ? "bottom" : "middle";

const anchorOf = (location: string) =>
  /left/i.test(location) ? "start" : /right/i.test(location) ? "end" : "middle";

const styleOf = ({ font, bold, italic }: BannerRecord[string]) => ({
  "font-family": font || "sans-serif",
  "font-weight": bold === "true" ? "bold" : "normal",
  "font-style": italic === "true" ? "italic" : "normal",
});

/** Long banners that share a line are smaller, so that none runs into another or off the page. */
function fittingLineSize(record: BannerRecord, line: ReturnType<typeof lineOf>, room: number): number {
  const widths = { start: 0, middle: 0, end: 0 };
  for (const [location, banner] of Object.entries(record)) {
    if (location === watermark || lineOf(location) !== line || banner.text === "") continue;
    const attributes = { ...styleOf(banner), "font-size": banner.size || bannerSize };
    widths[anchorOf(location)] = measureText(banner.text, attributes).width;
  }
  const { start, middle, end } = widths;
  const needed = Math.max(start + end, middle && middle + 2 * Math.max(start, end));
  return Math.min(bannerSize, (bannerSize * fillable * room) / needed);
}

/** A long watermark is smaller, so that its ends stay on the page. */
function fittingSize(text: string, style: Attributes, diagonal: number): number {
  const { width } = measureText(text, { ...style, "font-size": watermarkSize });
  return Math.min(watermarkSize, (watermarkSize * fillable * diagonal) / width);
}

function element(
  name: string,
  attributes: Record<string, string | number | undefined>,
  children: string,
): string {
  const written = Object.entries(attributes).map(([key, value]) =>
    value === undefined ? "" : ` ${key}="${escapeXml(String(value))}"`,
  );
  return `<${name}${written.join("")}${children ? `>${children}</${name}>` : "/>"}`;
}
