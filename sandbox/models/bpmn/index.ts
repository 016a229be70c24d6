export { fromXml, type Import } from "./from-xml.ts";
export { type Model, ModelProblem, readModel, type Shape } from "./model/model.ts";
export type { DiagramJson, LabelJson, Properties, ShapeJson } from "./model/model-json.ts";
export { toXml } from "./to-xml.ts";
export type { ValidationIssue } from "./validate/issue.ts";
export { validateModel } from "./validate/validate.ts";
