import { diagramNamespace } from "../namespaces.ts";
import { lineWidth, paint } from "./paint.ts";

type Attributes = Record<string, string | number>;

/** An SVG element as text. Attributes with the prefix "dg" tell the editor how the element behaves. */
export function element(name: string, attributes: Attributes, ...content: string[]): string {
  const written = Object.entries(attributes).map(([key, value]) => ` ${key}="${value}"`);
  const head = `<${name}${written.join("")}`;
  return content.length > 0 ? `${head}>${content.join("")}</${name}>` : `${head}/>`;
}

export const rect = (x: number, y: number, width: number, height: number, more: Attributes) =>
  element("rect", { x, y, width, height, ...more });

export const circle = (cx: number, cy: number, r: number, more: Attributes) =>
  element("circle", { cx, cy, r, ...more });

export const path = (d: string, more: Attributes) => element("path", { d, ...more });

/** A place where edges can dock; `anchors` names the sides that it keeps its distance to. */
export interface Magnet {
  x: number;
  y: number;
  anchors?: string;
}

interface NodeFrame {
  /** The first one takes new edges. */
  magnets: Magnet[];
  /** The point by which the node sits on the border of another one. */
  docker?: { x: number; y: number };
  minimumSize?: { width: number; height: number };
}

/** The view of a node. All that is drawn stands in one group; nothing may reach beyond the outline. */
export function nodeView({ magnets, docker, minimumSize }: NodeFrame, ...drawing: string[]): string {
  const places = magnets.map(({ x, y, anchors }, index) =>
    element("dg:magnet", {
      "dg:cx": x,
      "dg:cy": y,
      ...(anchors && { "dg:anchors": anchors }),
      ...(index === 0 && { "dg:default": "yes" }),
    }),
  );
  const size = minimumSize && { "dg:minimumSize": `${minimumSize.width} ${minimumSize.height}` };
  return view(
    element("dg:magnets", {}, ...places),
    docker ? element("dg:docker", { "dg:cx": docker.x, "dg:cy": docker.y }) : "",
    element("g", { ...size }, ...drawing),
  );
}

export const edgeLine = (more: Attributes) =>
  path("M0 0L100 0", {
    fill: "none",
    stroke: paint.flow,
    "stroke-width": lineWidth,
    "stroke-linejoin": "round",
    ...more,
  });

/** The view of an edge: markers for its ends, then its line and label. */
export const edgeView = (markers: string[], ...drawing: string[]) =>
  view(element("defs", {}, ...markers), element("g", {}, ...drawing));

const view = (...content: string[]) =>
  element("svg", { xmlns: "http://www.w3.org/2000/svg", "xmlns:dg": diagramNamespace }, ...content);

/** The center, then the middle of each side. */
export const sideMagnets = (width: number, height: number): Magnet[] => [
  { x: width / 2, y: height / 2 },
  { x: 0, y: height / 2, anchors: "left" },
  { x: width / 2, y: 0, anchors: "top" },
  { x: width, y: height / 2, anchors: "right" },
  { x: width / 2, y: height, anchors: "bottom" },
];
