import { CONFIG } from "./config.ts";
import { type Anchors, readAnchors } from "./figure-part.ts";
import type { Point } from "./geometry.ts";
import { ancestorsIn, diagramAttribute, elementsIn } from "./view-markup.ts";

export type VerticalAlign = "top" | "middle" | "bottom";
export type HorizontalAlign = "left" | "center" | "right";

const edgePositions = [
  "starttop",
  "startmiddle",
  "startbottom",
  "midtop",
  "midbottom",
  "endtop",
  "endbottom",
] as const;

/** Where along an edge a label stands. */
export type EdgePosition = (typeof edgePositions)[number];

export const isEdgePosition = (value: unknown): value is EdgePosition =>
  edgePositions.some((position) => position === value);

/** Which point of the text lies at the label's place. */
export interface Alignment {
  readonly verticalAlign: VerticalAlign;
  readonly horizontalAlign: HorizontalAlign;
}

/** A text element of a view: where the view puts the label of a shape. */
export interface FigureLabel extends Alignment {
  /** What is copied for each shape: the drawing of a node, or on an edge the text element itself. */
  readonly root: Element;
  /** The position of the text element among the elements of `root`, in document order. */
  readonly index: number;
  /** Properties and stored models name the label by it; empty for a text without an id. */
  readonly id: string;
  readonly place: Point;
  /** The alignments that the view itself gives; the others are defaults. */
  readonly given: Partial<Alignment>;
  readonly anchors: Anchors;
  readonly rotation: number;
  /** The id of the element whose width the lines must fit. */
  readonly fit: string | undefined;
  readonly edgePosition: EdgePosition | undefined;
  /** Whether the text stays horizontal on an edge and wraps there, while others turn with the line. */
  readonly isLevel: boolean;
  /** Whether the node grows when an edit makes the lines higher than the element that they fit. */
  readonly growsNode: boolean;
  /** Whether the node stays as it is and such lines are drawn smaller. */
  readonly shrinks: boolean;
  readonly offsetTop: number;
  readonly offsetBottom: number;
  readonly text: string;
  readonly fontSize: number;
}

export function readLabel(element: Element, root: Element): FigureLabel {
  const words = (diagramAttribute(element, "align") ?? "").split(/[\s,]+/);
  const verticalAlign = words.find(isVertical);
  const horizontalAlign = words.find(isHorizontal);
  const position = diagramAttribute(element, "edgePosition")?.toLowerCase();
  const integer = (name: string, fallback: number) => {
    const value = Number.parseInt(diagramAttribute(element, name) ?? "", 10);
    return Number.isNaN(value) ? fallback : value;
  };
  const number = (name: string) => Number.parseFloat(element.getAttribute(name) ?? "") || 0;
  // Text must not inherit the stroke or the spacing of the group around it.
  element.setAttribute("stroke-width", "0pt");
  element.setAttribute("letter-spacing", "0px");
  return {
    root,
    index: elementsIn(root).indexOf(element),
    id: element.getAttribute("id") ?? "",
    place: { x: number("x"), y: number("y") },
    verticalAlign: verticalAlign ?? "bottom",
    horizontalAlign: horizontalAlign ?? "left",
    given: { ...(verticalAlign && { verticalAlign }), ...(horizontalAlign && { horizontalAlign }) },
    anchors: readAnchors(element),
    rotation: Number.parseFloat(diagramAttribute(element, "rotate") ?? "") || 0,
    fit: diagramAttribute(element, "fittoelem"),
    edgePosition: isEdgePosition(position) ? position : undefined,
    isLevel: diagramAttribute(element, "level")?.toLowerCase() === "yes",
    growsNode: diagramAttribute(element, "grow")?.toLowerCase() === "yes",
    shrinks: diagramAttribute(element, "shrink")?.toLowerCase() === "yes",
    offsetTop: integer("offsetTop", CONFIG.OFFSET_EDGE_LABEL_TOP),
    offsetBottom: integer("offsetBottom", CONFIG.OFFSET_EDGE_LABEL_BOTTOM),
    text: element.textContent ?? "",
    fontSize: getInheritedFontSize(element, root) || CONFIG.LABEL_DEFAULT_LINE_HEIGHT,
  };
}

/** Style sheets don't count. */
function getInheritedFontSize(element: Element, root: Element): number {
  const sizes = ancestorsIn(element, root).map((each) => each.getAttribute("font-size"));
  return Number.parseFloat(sizes.find(Boolean) ?? "");
}

export const isVertical = (value: unknown): value is VerticalAlign =>
  value === "top" || value === "middle" || value === "bottom";

export const isHorizontal = (value: unknown): value is HorizontalAlign =>
  value === "left" || value === "center" || value === "right";

/** Whether text that is rotated by these degrees runs up or down. */
export const isRotatedSideways = (degrees: number): boolean => degrees % 180 !== 0 && degrees % 90 === 0;
