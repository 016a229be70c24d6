import { Bounds, CONFIG, type EdgeStencil, isPointInLine, midPoint, type Point } from "#diagram/core";
import type { Docker } from "./docker.ts";
import { Shape } from "./shape.ts";

/** A line through its dockers: the first is the source end, the last the target end, the others are bend points. */
export class Edge extends Shape {
  static #count = 0;
  /** Rises with each edge that is read or drawn. */
  readonly number = Edge.#count++;
  readonly stencil: EdgeStencil;
  readonly dockers: readonly [Docker, ...Docker[], Docker];

  constructor(resourceId: string, stencil: EdgeStencil) {
    const points = stencil.figure.points;
    super(resourceId, stencil, Bounds.around(points));
    this.stencil = stencil.shapeStencil;
    const [first = { x: 0, y: 0 }, ...rest] = points;
    const last = rest.pop() ?? first;
    this.dockers = [{ point: first }, ...rest.map((point) => ({ point })), { point: last }];
  }

  getSource(): Shape | undefined {
    return this.dockers[0].dock?.shape;
  }

  getTarget(): Shape | undefined {
    return this.dockers.at(-1)?.dock?.shape;
  }

  getEnd(end: "source" | "target"): Shape | undefined {
    return end === "source" ? this.getSource() : this.getTarget();
  }

  get points(): Point[] {
    return this.dockers.map(({ point }) => point);
  }

  /** Where other edges that dock at this one meet its line. */
  get meetingPoint(): Point {
    const points = this.points;
    const half = Math.floor(points.length / 2);
    const [before, after] = [points[half - 1], points[half]];
    return before && after ? midPoint(before, after) : this.dockers[0].point;
  }

  isPointIncluded(point: Point): boolean {
    const points = this.points;
    return points.some((end, index) => {
      const start = points[index - 1];
      return start !== undefined && isPointInLine(point, start, end, CONFIG.OFFSET_EDGE_BOUNDS);
    });
  }
}
