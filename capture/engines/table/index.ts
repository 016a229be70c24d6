export { TableCell } from "./cells/cell.ts";
export { TableLine } from "./cells/line.ts";
export { ColumnDescription, type Cutter, type TableItemType } from "./columns/column-description.ts";
export { CompletionMemory, TableAutoCompletion, TableAutoCompletionJS } from "./completion.ts";
export { Extract } from "./extract.ts";
export type { TableModel } from "./model/table-model.ts";
export {
  type Box,
  type FullText,
  FulltextContainerSimple,
  type OcrWord,
  textHeightOf,
  toRectangle,
} from "./page/fulltext.ts";
export { GraphicalLine, GraphicalLineComparerByQuality } from "./page/graphical-cell.ts";
export { Rectangle } from "./page/rectangle.ts";
export { AlgorithmEnum, TableParams, type Trace } from "./params.ts";
export { DeserializeModels } from "./storage/deserialize.ts";
export { Dump, SerializeModels } from "./storage/serialize.ts";
export { ComputeModel } from "./training/train-model.ts";
export { TrainTable } from "./training/train-table.ts";
