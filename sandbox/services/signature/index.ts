export { brandingsIn } from "./brandings.ts";
export { Documents, type SignatureDocument, type Signer, type Status } from "./documents.ts";
export { signatureScript } from "./page-script.ts";
export { signature } from "./service.ts";
export { answerText } from "./signing.ts";
