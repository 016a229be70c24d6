import { themedFigure } from "#base/palette";
import { type Attributes, svgElement } from "#base/svg";
import { add, type Point } from "#diagram/core";
import { type AbstractShape, type Canvas, Edge, type Shape } from "#diagram/shapes";
import type { ShapeDrawing } from "./decorations.ts";
import { sharpPath } from "./line-path.ts";
import { group } from "./shape-view.ts";

/** One path for the whole diagram would be painted anew for each tile of the screen. */
const cellSize = 1000;

const boxStyle = {
  fill: themedFigure.task,
  stroke: themedFigure.taskLine,
};
const lineStyle = { fill: "none", stroke: themedFigure.flow };

/**
 * A whole diagram as boxes and lines. It stands in for the drawings of shapes where so many are in view that nobody
 * could read them.
 */
export class Overview {
  readonly element = group("overview");
  #isStale = true;

  constructor() {
    this.hide();
  }

  get isShown(): boolean {
    return !this.element.hasAttribute("display");
  }

  /** For when the diagram has changed. */
  invalidate(): void {
    this.#isStale = true;
  }

  hide(): void {
    this.element.setAttribute("display", "none");
  }

  show(canvas: Canvas): void {
    this.element.removeAttribute("display");
    if (!this.#isStale) return;
    this.#isStale = false;
    // What lies inside others is painted above them.
    const levels: Cells[] = [];
    const lines = new Cells();
    const read = ({ children }: AbstractShape, origin: Point, depth: number) => {
      for (const shape of children) {
        const corner = add(origin, shape.bounds.upperLeft);
        if (shape instanceof Edge) lines.add(corner, sharpPath(shape.points));
        else {
          const { width, height } = shape.bounds;
          levels[depth] ??= new Cells();
          levels[depth].add(corner, `M${corner.x} ${corner.y}h${width}v${height}h${-width}z`);
        }
        read(shape, corner, depth + 1);
      }
    };
    read(canvas, { x: 0, y: 0 }, 0);
    this.element.replaceChildren(
      ...levels.flatMap((level) => level.draw(boxStyle)),
      ...lines.draw(lineStyle),
    );
  }
}

/**
 * One shape as the overview shows it, for decorators to mark. It has the groups and the frame of a full drawing, and
 * its stroke keeps its width on the screen.
 */
export function drawOutline(shape: Shape): ShapeDrawing {
  const [root, stencils, me] = [group("outline"), group("stencils"), group("me")];
  if (shape instanceof Edge) me.append(outlinePart("path", { d: sharpPath(shape.points) }));
  else {
    const { left, top, width, height } = shape.absoluteBounds;
    stencils.setAttribute("transform", `translate(${left}, ${top})`);
    me.append(outlinePart("rect", { id: `outline-${shape.resourceId}-bg_frame`, width, height }));
  }
  stencils.append(me);
  root.append(stencils);
  return { shape, root, markers: [], isOutline: true };
}

const outlinePart = (tag: string, attributes: Attributes): SVGElement =>
  svgElement(tag, { ...attributes, fill: "none", "vector-effect": "non-scaling-stroke" });

/** Path data by the part of the canvas that it lies in. */
class Cells {
  readonly #data = new Map<string, string[]>();

  add({ x, y }: Point, data: string): void {
    const key = `${Math.floor(x / cellSize)} ${Math.floor(y / cellSize)}`;
    const cell = this.#data.get(key);
    if (cell) cell.push(data);
    else this.#data.set(key, [data]);
  }

  draw(style: Attributes): SVGElement[] {
    return Array.from(this.#data.values(), (data) =>
      svgElement("path", { ...style, "stroke-width": 2, d: data.join("") }),
    );
  }
}
