export { newHexId as generateTransactionId, newHexId, newId } from "./id.ts";
