export { defaultDocumentName, signatureCredentials, uploadDocument } from "./requests.ts";
