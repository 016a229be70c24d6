export { fromXml, type Import, readDocument } from "./from-xml.ts";
export {
  type Box,
  bottom,
  boundingBox,
  center,
  centeredAt,
  holds,
  moved,
  movedBack,
  near,
  type Point,
  right,
} from "./model/geometry.ts";
export { isRecord, recordOf } from "./model/json-value.ts";
export { hasOuterLabel, storedLabel } from "./model/label-place.ts";
export { type Model, ModelProblem, readModel, readPoint, type Shape } from "./model/model.ts";
export type { BoundsJson, DiagramJson, Properties, ShapeJson } from "./model/model-json.ts";
export { aimOf, lineOf } from "./model/outline.ts";
export {
  isBoundaryEvent,
  isEdge,
  isFlowNode,
  rootStencil,
  stencilNamespace,
  stencils,
} from "./model/stencils.ts";
export { toXml } from "./to-xml.ts";
export { faultInExpressions, isExpression } from "./validate/expression.ts";
export { call, type Finding, nameInSentence } from "./validate/finding.ts";
export type { ValidationIssue } from "./validate/issue.ts";
export { findWrongExpressions, findWrongKey } from "./validate/process-rules.ts";
export { isGiven, isOn, textOf } from "./validate/property.ts";
export { findWrongIds } from "./validate/reference-rules.ts";
export { findIncomplete } from "./validate/step-rules.ts";
export { timeForms } from "./validate/time.ts";
export { validateModel, validateWith } from "./validate/validate.ts";
export { decodeXml, parseXml, withoutInvalidCharacters, XmlProblem } from "./xml/index.ts";
