import type { Matrix, Point } from "#base/matrix";
import { escapeXml } from "#base/xml";
import type { WorldBox } from "#viewer/services";
import type { Markup, MarkupsById, Raster } from "../model/markup.ts";

/** By their names in SVG. */
export type SvgAttributes = Record<string, string | number | undefined>;

/** An SVG element as data. The page shows it through React, and an export writes it as text. */
export interface SvgNode {
  tag: string;
  attributes: SvgAttributes;
  children: (SvgNode | string)[];
}

export interface RenderProps {
  markup: Markup;
  /** Page units to device pixels, with the page's rotation. */
  worldToDeviceMatrix: Matrix;
  world: WorldBox;
  backgroundColor?: string;
  /** The enclosing group or stamp. Its matrix applies between the page and the markup. */
  groupMarkup?: Markup;
  stampMarkup?: Markup;
  /** They go on the outer element last, so they win. */
  attributes?: SvgAttributes;
  /** Clockwise degrees by which the page turns after it is drawn. A mark that stands upright turns back. */
  laterRotation?: number;
  /** Screen pixels per device pixel. */
  scaleFactor?: number;
  markupsById?: MarkupsById;
  rasters?: Record<string, Raster>;
}

/** The id of every element that it draws starts with the markup's id. */
export type Renderer = (props: RenderProps) => SvgNode;

export const node = (tag: string, attributes: SvgAttributes, ...children: SvgNode["children"]): SvgNode => ({
  tag,
  attributes,
  children,
});

export const coordinates = ({ x, y }: Point): string => `${+x.toFixed(3)} ${+y.toFixed(3)}`;

export const pathData = (points: Point[], closed: boolean): string =>
  points.length === 0 ? "" : `M${points.map(coordinates).join(" L")}${closed ? " Z" : ""}`;

export function toSvgText(content: SvgNode | string): string {
  if (typeof content === "string") return escapeXml(content);
  const attributes = Object.entries(content.attributes).map(([name, value]) =>
    value === undefined ? "" : ` ${name}="${escapeXml(String(value))}"`,
  );
  return `<${content.tag}${attributes.join("")}>${content.children.map(toSvgText).join("")}</${content.tag}>`;
}
