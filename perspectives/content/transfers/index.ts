export { type FileSplit, splitFile, type TransferPart, totalProgress } from "./transfer-part.ts";
export { TransferParts } from "./transfer-parts.tsx";
