export { inputCell, outputCell } from "./cells.ts";
export { type DecisionModel, type FindTable, inRows, isDiagram, modelJson, readModel } from "./diagram.ts";
export { evaluate } from "./evaluate.ts";
export { fromXml } from "./from-xml.ts";
export type { Column, Table } from "./table.ts";
export { toXml } from "./to-xml.ts";
export { validate } from "./validate.ts";
