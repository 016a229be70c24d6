export { withConnectionLimit } from "./connection-limit.ts";
export { cancelDownload, downloadObject, readObjectContent } from "./download.ts";
export { splitFile, type TransferPart, totalProgress } from "./transfer-part.ts";
export { TransferTray } from "./transfer-tray.tsx";
export { addTransfer, endTransfer, updateTransfer } from "./transfers.ts";
