import {
  type Box,
  bottom,
  boundingBox,
  center,
  type DiagramJson,
  moved,
  movedBack,
  near,
  type Point,
  type Properties,
  right,
  type ShapeJson,
} from "#sandbox/models/bpmn";
import { stencilSet } from "./stencils.ts";

interface Piece {
  id: string;
  properties: Properties;
  labels?: ShapeJson["labels"];
}

export interface CaseNode extends Piece {
  kind: string;
  /** On the canvas. */
  box: Box;
  parent?: CaseNode | undefined;
  /** The node on whose border a criterion sits. */
  host?: CaseNode;
  /** Its points in the model that was exported. They are kept unless it has been moved since. */
  exported?: Record<"upperLeft" | "lowerRight" | "docker", Point | undefined>;
}

export interface CaseEdge extends Piece {
  source: CaseNode;
  target: CaseNode;
  /** Where it is docked, relative to the source and the target; by default at their centers. */
  ends?: [Point, Point] | undefined;
  bends?: Point[];
}

/** Makes the model JSON of a case from shapes that are placed on the canvas. They keep their order. */
export function assembleCase(canvas: DiagramJson, pieces: readonly (CaseNode | CaseEdge)[]): DiagramJson {
  const nodes = pieces.filter((piece) => "box" in piece);
  const edges = pieces.filter((piece) => "source" in piece);
  const inside = (parent: CaseNode | undefined): ShapeJson[] =>
    pieces.flatMap((piece) => {
      if ("source" in piece) return parent ? [] : edgeJson(piece);
      return piece.parent === parent ? nodeJson(piece) : [];
    });
  const nodeJson = (node: CaseNode): ShapeJson => ({
    ...commonJson(node, node.kind),
    ...placeOf(node),
    childShapes: inside(node),
    outgoing: [
      ...nodes.filter(({ host }) => host === node),
      ...edges.filter(({ source }) => source === node),
    ].map(({ id }) => ({ resourceId: id })),
  });
  return {
    resourceId: "canvas",
    stencil: { id: "CMMNDiagram" },
    stencilset: stencilSet,
    bounds: boundsOf({
      x: 0,
      y: 0,
      width: Math.max(1200, ...nodes.map(({ box }) => right(box) + margin)),
      height: Math.max(1050, ...nodes.map(({ box }) => bottom(box) + margin)),
    }),
    ...canvas,
    childShapes: inside(undefined),
  };
}

const margin = 40;

function placeOf({ box, parent, host, exported }: CaseNode): Pick<ShapeJson, "bounds" | "dockers"> {
  const keep = (old: Point | undefined, now: Point, distance = 0.01) =>
    old && near(old, now, distance) ? old : now;
  const { upperLeft, lowerRight } = boundsOf(movedBack(box, parent?.box ?? { x: 0, y: 0 }));
  return {
    bounds: {
      lowerRight: keep(exported?.lowerRight, lowerRight),
      upperLeft: keep(exported?.upperLeft, upperLeft),
    },
    // A criterion is docked where it was dropped, which is near its center.
    dockers: host ? [keep(exported?.docker, movedBack(center(box), host.box), box.height)] : [],
  };
}

function edgeJson(edge: CaseEdge): ShapeJson {
  const { source, target, bends = [] } = edge;
  const middleOf = ({ box }: CaseNode) => movedBack(center(box), box);
  const [from, to] = edge.ends ?? [middleOf(source), middleOf(target)];
  const box = boundingBox([moved(from, source.box), ...bends, moved(to, target.box)]) ?? source.box;
  return {
    ...commonJson(edge, "Association"),
    bounds: boundsOf(box),
    childShapes: [],
    outgoing: [{ resourceId: target.id }],
    dockers: [from, ...bends, to],
    target: { resourceId: target.id },
  };
}

const commonJson = ({ id, properties, labels }: Piece, kind: string): ShapeJson => ({
  resourceId: id,
  properties,
  stencil: { id: kind },
  ...(labels && { labels }),
});

const boundsOf = ({ x, y, width, height }: Box) => ({
  lowerRight: moved({ x, y }, { x: width, y: height }),
  upperLeft: { x, y },
});
