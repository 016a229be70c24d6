export { Canvas } from "./canvas.ts";
export { Diagram, type DiagramChange } from "./diagram.ts";
export type { Dock, Docker } from "./docker.ts";
export { borderPlace, getAbsoluteReferencePoint, getMagnets } from "./docking.ts";
export { Edge } from "./edge.ts";
export {
  edgeLabelWidth,
  type LabelPlace,
  placeBesideEdge,
  placeLevelOnEdge,
  placeOnEdge,
} from "./edge-label-place.ts";
export type { EdgeEnd, Edit, EditCommand } from "./edit.ts";
export type { DiagramJson, LabelJson, ShapeJson } from "./model-json.ts";
export { inFlowOrder, writeProperties, writeShape } from "./model-writer.ts";
export { Node } from "./node.ts";
export { renewResourceIds } from "./renew-ids.ts";
export { AbstractShape, type Parent, provideId, Shape, type Values } from "./shape.ts";
export type { SerializedEntry } from "./stencil-hooks.ts";
export { storedAlignment } from "./stored-labels.ts";
