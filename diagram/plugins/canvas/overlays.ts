/*
 * Shows overlays, which restyle shapes by CSS rules, put an SVG element on each of them, or both.
 * Whatever is shown under an id is collected in one map entry, so that hiding the id can undo it
 * all. Marks are placed when they are shown and again after each change of the diagram, so they
 * follow their shapes. The helpers below work out the place of a mark and the text of the rules.
 */
import type { Point } from "#diagram/core";
import type { Overlay, OverlayPosition, Plugin } from "#diagram/editor";
import { Edge, type Shape } from "#diagram/shapes";
import { group } from "#diagram/view";

/** Fractions of a box's width and height. */
const places: Record<OverlayPosition, readonly [number, number]> = {
  NW: [0, 0],
  N: [0.5, 0],
  NE: [1, 0],
  E: [1, 0.5],
  SE: [1, 1],
  S: [0.5, 1],
  SW: [0, 1],
  W: [0, 0.5],
  START: [0, 0],
  END: [1, 1],
};

interface Mark {
  readonly element: SVGElement;
  readonly shape: Shape;
  readonly position: OverlayPosition | undefined;
}

/** Restyles shapes or adds an element to them, from "overlay.show" until "overlay.hide". */
export const overlays: Plugin = {
  name: "DIAGRAM.Plugins.Overlay",
  start(editor) {
    const { view, diagram } = editor;
    const layer = group("overlays");
    view.marks.append(layer);
    // Marks stay listed here while their shape is deleted; otherwise undo could not bring them
    // back.
    const shown = new Map<string, { removeStyles: (() => void)[]; marks: Mark[] }>();
    const place = ({ element, shape, position }: Mark) => {
      // A deleted shape takes its marks along, and undo brings them back.
      if (diagram.shapes.find(shape.resourceId) !== shape) {
        element.remove();
        return;
      }
      // Appends only what is not in the document, so that placing marks again leaves their order
      // alone.
      if (!element.isConnected) layer.append(element);
      // Absolute coordinates are needed, as the marks lie in a common layer and not inside their
      // shapes.
      const { x, y } = placeOn(shape, position);
      element.setAttribute("transform", `translate(${x}, ${y})`);
    };

    editor.registerOnEvent("overlay.show", (overlay) => {
      const { id, shapes, attributes, node, nodePosition, dontCloneNode } = overlay;
      // Showing an id again adds to what it already shows, and one hide removes all of it.
      const { removeStyles, marks } = shown.get(id) ?? { removeStyles: [], marks: [] };
      shown.set(id, { removeStyles, marks });
      if (attributes) {
        const rules = shapes.map((shape) => rulesFor(shape, attributes)).join("");
        removeStyles.push(view.addStyles(rules, { restyleStencils: true }));
      }
      const position = nodePosition?.toUpperCase() as OverlayPosition | undefined;
      for (const shape of node ? shapes : []) {
        // A copy for each shape lets one node mark several. Without copying, the element can stand
        // at one place only, but keeps its listeners.
        const element = (dontCloneNode ? node : node?.cloneNode(true)) as SVGElement;
        const mark = { element, shape, position };
        place(mark);
        marks.push(mark);
      }
    });
    editor.registerOnEvent("overlay.hide", ({ id }) => {
      const { removeStyles, marks } = shown.get(id) ?? { removeStyles: [], marks: [] };
      for (const remove of removeStyles) remove();
      for (const { element } of marks) element.remove();
      shown.delete(id);
    });
    // After each change of the diagram.
    editor.registerOnEvent("selectionchanged", ({ force }) => {
      // Changes of the selection alone come without force and move no shape.
      if (force) for (const { marks } of shown.values()) marks.forEach(place);
    });
  },
};

function placeOn(shape: Shape, position: OverlayPosition | undefined): Point {
  if (shape instanceof Edge) {
    const [start, end] = [shape.points[0], shape.points.at(-1)];
    // On an edge, no position means its start. Positions other than START and END fall through to
    // the box around the edge.
    if (start && (position ?? "START") === "START") return start;
    if (end && position === "END") return end;
  }
  const { left, top, width, height } = shape.absoluteBounds;
  // For a box at 200, 100 of 100 by 80, SE gives 200 + 1 * 100, 100 + 1 * 80, so 300, 180.
  const [across, down] = places[position ?? "NW"];
  return { x: left + across * width, y: top + down * height };
}

/** Arrow heads take the color of their line, and texts stay readable. */
function rulesFor({ resourceId }: Shape, attributes: NonNullable<Overlay["attributes"]>): string {
  // Ids may hold characters that have a meaning in selectors, hence the escape.
  const drawing = `#svg-${CSS.escape(resourceId)} > .stencils > .me`;
  const { stroke, fill } = attributes;
  return [
    // Some views have a frame that only holds the label.
    rule(`${drawing} :not([fill="none"][stroke="none"])`, attributes),
    stroke ? rule(`[data-edge="${CSS.escape(resourceId)}"] *`, { ...attributes, fill: stroke }) : "",
    rule(`${drawing} :is(text, text *)`, { stroke: "none", ...(fill && { fill: "black" }) }),
  ].join("");
}

/** Setting the values on a style object drops invalid ones. */
function rule(selector: string, attributes: Readonly<Record<string, string>>): string {
  // The element is never added to the document; it only lends its style object. A stroke of "red"
  // with a fill that is no color gives "selector { stroke: red; }".
  const { style } = document.createElement("i");
  for (const [name, value] of Object.entries(attributes)) style.setProperty(name, value);
  return `${selector} { ${style.cssText} }\n`;
}
