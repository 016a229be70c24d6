export { signatureCredentials, uploadDocument } from "./requests.ts";
