/*
 * Draws highlights as SVG paths in a layer of their own above the shapes' drawing, one path for
 * each highlight id. The first plugin turns show and hide events into attributes of these paths.
 * The second one listens to the selection and sends such events under two fixed ids, so it draws
 * nothing without the first. What a path looks like depends on the style asked for, the number of
 * shapes and whether the single shape is an edge.
 */
import { type Bounds, CONFIG, type Point, svgNamespace } from "#diagram/core";
import type { Highlight, Plugin } from "#diagram/editor";
import { Edge, type Shape } from "#diagram/shapes";

/** Draws what "highlight.showHighlight" asks for, and marks the shapes of a selection of several. */
export const highlights: Plugin = {
  name: "DIAGRAM.Plugins.ShapeHighlighting",
  start(editor) {
    const { view } = editor;
    const layer = document.createElementNS(svgNamespace, "g");
    // Keeps a path after it is hidden, so that showing the same id again reuses the element.
    const paths = new Map<string, SVGPathElement>();
    view.marks.append(layer);

    editor.registerOnEvent("highlight.showHighlight", (highlight) => {
      const path = paths.get(highlight.highlightId) ?? document.createElementNS(svgNamespace, "path");
      paths.set(highlight.highlightId, path);
      // Puts a hidden path back, and moves one that is already shown to the top.
      layer.append(path);
      const attributes = { fill: "none", "pointer-events": "none", ...attributesOf(highlight) };
      for (const [name, value] of Object.entries(attributes)) path.setAttribute(name, `${value}`);
    });
    editor.registerOnEvent("highlight.hideHighlight", ({ highlightId }) => paths.get(highlightId)?.remove());
  },
};

/** Marks the shapes of a selection of several. */
export const highlightSelectedShapes: Plugin = {
  name: "DIAGRAM.Plugins.HighlightingSelectedShapes",
  start(editor) {
    const markAll = () => {
      const { selection, subSelection } = editor;
      const mark = (highlightId: string, shapes: readonly Shape[], opacity: number) =>
        shapes.length > 0
          ? editor.handleEvents({ type: "highlight.showHighlight", highlightId, elements: shapes, opacity })
          : editor.handleEvents({ type: "highlight.hideHighlight", highlightId });
      // Empty for a single shape, so that both marks are hidden below.
      const several = selection.length > 1 ? selection : [];
      const others = several.filter((shape) => shape !== subSelection);
      // With a, b and c selected and b as sub-selection, a and c are drawn at 0.4 and b at 0.9.
      // Without a sub-selection all are drawn at 0.9.
      mark("selection", others, subSelection ? 0.4 : 0.9);
      mark("subselection", several.length > 0 && subSelection ? [subSelection] : [], 0.9);
    };
    editor.registerOnEvent("selectionchanged", markAll);
    // A press may change the sub-selection alone.
    editor.registerOnEvent("mousedown", markAll);
  },
};

/**
 * Falls back with || and not ??, so an opacity or width of 0 counts as not given.
 */
function attributesOf({ highlightId, elements = [], style, color, opacity, strokewidth }: Highlight) {
  const [only] = elements;
  const stroke = color || CONFIG.SELECTION_HIGHLIGHT_COLOR;
  // Without shapes an empty path replaces the former one, so nothing is drawn.
  if (!only) return { d: "" };
  if (style === CONFIG.SELECTION_HIGHLIGHT_STYLE_RECTANGLE) {
    const width = strokewidth || CONFIG.BORDER_OFFSET;
    return {
      d: getPathRectangle(only.absoluteBounds, width),
      stroke,
      "stroke-width": width,
      "stroke-opacity": opacity || 0.2,
    };
  }
  // The rest of a selection may be a single edge, when the other shape is the sub-selection. It
  // still gets corners, like any other member of a selection.
  if (elements.length === 1 && only instanceof Edge && highlightId !== "selection") {
    return {
      d: getPathEdge(only.points),
      stroke,
      "stroke-width": CONFIG.OFFSET_EDGE_BOUNDS,
      "stroke-opacity": opacity || 0.2,
    };
  }
  // The corners of all shapes go into one path, since each piece starts with its own M.
  const marks = elements
    .map((shape) => getPathCorners(shape.absoluteBounds.widen(CONFIG.SELECTED_AREA_PADDING)))
    .join("");
  return { d: marks, stroke, "stroke-width": strokewidth || 2, "stroke-opacity": opacity || 1 };
}

/**
 * Two points 0, 0 and 5, 0 give "M0 0L5 0".
 */
const getPathEdge = (points: readonly Point[]) => `M${points.map(({ x, y }) => `${x} ${y}`).join("L")}`;

/** Inset so that a stroke of this width lies just inside the border. */
const getPathRectangle = ({ left, top, right, bottom }: Bounds, width: number) => {
  // A stroke is centered on its path. For a box from 0, 0 to 100, 80 and a width of 4 the path is
  // "M2 2H98V78H2Z".
  const half = width / 2;
  return `M${left + half} ${top + half}H${right - half}V${bottom - half}H${left + half}Z`;
};

/**
 * Draws an angle at each corner, with both arms along the border. With an arm of 8 the one at 0, 0
 * is "M0 8v-8h8".
 */
const getPathCorners = ({ left, top, right, bottom }: Bounds, arm = CONFIG.SELECTION_HIGHLIGHT_SIZE) =>
  `M${left} ${top + arm}v${-arm}h${arm}M${left} ${bottom - arm}v${arm}h${arm}` +
  `M${right} ${bottom - arm}v${arm}h${-arm}M${right} ${top + arm}v${-arm}h${-arm}`;
