export { fromXml } from "./from-xml.ts";
export {
  isBoundaryEvent,
  isEdge,
  isFlowNode,
  rootStencil,
  stencilNamespace,
  stencils,
} from "./language/stencils.ts";
export {
  type Box,
  bottom,
  boundingBox,
  center,
  centeredAt,
  moved,
  type Point,
  right,
} from "./model/geometry.ts";
export { hasOuterLabel, storedLabel } from "./model/label-place.ts";
export { type Model, ModelProblem, readModel, readPoint, type Shape } from "./model/model.ts";
export type { BoundsJson, DiagramJson, Properties, ShapeJson } from "./model/model-json.ts";
export { outlineCrossing } from "./model/outline.ts";
export { toXml } from "./to-xml.ts";
export type { ValidationIssue } from "./validate/issue.ts";
export { validateModel } from "./validate/validate.ts";
export { decodeXml, parseXml, XmlProblem } from "./xml/index.ts";
