import { type Attributes, svgElement } from "#base/svg";
import type { WorkflowModelerElement } from "#modelers/workflow";
import type { ActivityStatus } from "#perspectives/process/debugger/run";
import { tokens } from "#shell/theme";
import { disc, statusIcons } from "./statuses.ts";

/*
 * What the debugger adds to the drawing of a shape. All sizes are in canvas units, so overlays move and zoom with their
 * shapes. An overlay is left out if the drawing lacks what it needs.
 */

/** Changes a drawing, and returns what undoes that. */
export type Overlay = Parameters<WorkflowModelerElement["decorateShape"]>[1];
type Drawing = Parameters<Overlay>[0];

const { figure } = tokens;
const strokeWidth = "3";
const nothing = () => {};

/** Several overlays as one. */
export const combine =
  (overlays: readonly Overlay[]): Overlay =>
  (drawing) => {
    const undos = overlays.map((overlay) => overlay(drawing));
    return () => undoAll(undos);
  };

export const colourBorder =
  (colour: string): Overlay =>
  (drawing) => {
    const frame = ownPart(drawing)?.querySelector<SVGElement>('[id$="bg_frame"]');
    return frame ? setStyles(frame, { stroke: colour, "stroke-width": strokeWidth }) : nothing;
  };

/** Colors a flow and its arrowhead. */
export const colourLine =
  (colour: string): Overlay =>
  (drawing) => {
    const lines = [...(ownPart(drawing)?.querySelectorAll<SVGElement>("path:not(.hit)") ?? [])];
    const ends = lines.map((line) => line.getAttribute("marker-end"));
    const heads = drawing.markers
      .filter(({ id }) => ends.includes(`url(#${id})`))
      .flatMap((marker) => marker.querySelector("path") ?? []);
    const undos = [
      ...lines.map((line) => setStyles(line, { stroke: colour, "stroke-width": strokeWidth })),
      ...heads.map((head) => setStyles(head, { stroke: colour, fill: colour })),
    ];
    return () => undoAll(undos);
  };

/** @param takesPress keeps the modeler from selecting and dragging the shape */
export const drawHoverBox =
  (setSelectedAct: (resourceId: string) => void, takesPress: boolean): Overlay =>
  (drawing) => {
    const { resourceId, bounds } = drawing.shape;
    const box = svgElement("rect", {
      id: `hoverbox_${resourceId}`,
      fill: figure.hover,
      opacity: 0.3,
      width: bounds.width + 10,
      height: bounds.height + 10,
      transform: "translate(-5, -5)",
      rx: 6,
      ry: 6,
    });
    const fill = (colour: string) => () => box.style.setProperty("fill", colour, "important");
    box.addEventListener("pointerenter", fill(figure.hoverOver));
    box.addEventListener("pointerleave", fill(figure.hover));
    // A press that reaches the modeler may never become a click on the box: the modeler captures the pointer.
    box.addEventListener("pointerdown", (event) => {
      if (event.button !== 0) return;
      if (takesPress) event.stopPropagation();
      setSelectedAct(resourceId);
    });
    box.addEventListener("click", (event) => event.stopPropagation());
    // Below the shapes inside it, which have boxes of their own.
    ownPart(drawing)?.after(box);
    return () => box.remove();
  };

export const drawBreakpointMarker =
  (colour: string): Overlay =>
  (drawing) => {
    const { resourceId, bounds } = drawing.shape;
    const marker = svgElement("circle", {
      id: `breakpoint_${resourceId}`,
      r: 5,
      fill: colour,
      opacity: 0.8,
      transform: `translate(${bounds.width - 10}, 10)`,
      // From afar, it would be less than a pixel wide.
      ...(drawing.isOutline && { stroke: colour, "stroke-width": 6, "vector-effect": "non-scaling-stroke" }),
    });
    return add(drawing, marker);
  };

export const drawStatusIcon =
  (status: ActivityStatus): Overlay =>
  (drawing) => {
    const icon = statusIcons[status];
    const id = `status_icon_${drawing.shape.resourceId}`;
    if (!icon) return nothing;
    // The border would show through the sign.
    const backing = svgElement("path", { d: disc, fill: figure.task });
    const sign = svgElement("path", { id, ...icon, opacity: 0.6, "fill-rule": "evenodd" });
    return add(drawing, svgElement("g", { transform: "translate(-10, -10)" }, backing, sign));
  };

export const drawActivityBadge =
  (count: number): Overlay =>
  (drawing) =>
    add(drawing, badge(drawing, count, figure.passes, -10, drawing.shape.bounds.height - 15));

/** On the middle of the line, which the middle of a bent flow's box isn't. */
export const drawLineBadge =
  (count: number): Overlay =>
  (drawing) => {
    const line = ownPart(drawing)?.querySelector<SVGPathElement>('path[id$="_0"], path:only-child');
    if (!line) return nothing;
    const { x, y } = line.getPointAtLength(line.getTotalLength() / 2);
    return add(drawing, badge(drawing, count, figure.flowPasses, x - 12, y - 12));
  };

function badge({ shape: { resourceId } }: Drawing, count: number, fill: string, x: number, y: number) {
  const text: Attributes = { x: 9 - 2.5 * (`${count}`.length - 1), y: 15, stroke: "white", "font-size": 9 };
  return svgElement(
    "g",
    { id: `activity_icon_${resourceId}`, transform: `translate(${x}, ${y})` },
    svgElement("path", { id: `activity_circle_${resourceId}`, d: disc, fill, opacity: 0.6 }),
    svgElement("text", { id: `activity_text_${resourceId}`, fill: "white", ...text }, `${count}`),
  );
}

/** The shape's own figure, without the shapes inside it. */
const ownPart = ({ root }: Drawing) => root.querySelector<SVGGElement>(":scope > .stencils > .me");

function add(drawing: Drawing, element: SVGElement): () => void {
  ownPart(drawing)?.append(element);
  return () => element.remove();
}

function setStyles({ style }: SVGElement, values: Record<string, string>): () => void {
  const before = style.cssText;
  for (const [name, value] of Object.entries(values)) style.setProperty(name, value);
  return () => {
    style.cssText = before;
  };
}

function undoAll(undos: readonly (() => void)[]): void {
  for (const undo of undos.toReversed()) undo();
}
