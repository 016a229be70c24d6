export { withConnectionLimit } from "./connection-limit.ts";
export { cancelDownload, downloadObject } from "./download.ts";
export { type FileSplit, splitFile, type TransferPart, totalProgress } from "./transfer-part.ts";
export { TransferTray } from "./transfer-tray.tsx";
export { addTransfer, endTransfer, type Transfer, updateTransfer } from "./transfers.ts";
