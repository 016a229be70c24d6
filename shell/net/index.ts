export * from "./api-request.ts";
export * from "./api-result.ts";
export { recordCallArray } from "./call-array.ts";
export * from "./call-log.ts";
export * from "./call-record.ts";
export {
  type Creation,
  changeOnce,
  createListed,
  createOnce,
  type Lookup,
  loadList,
  type Removal,
  removeOnce,
} from "./create-once.ts";
export { embeddableHeaders, embeddableUrl } from "./embeddables.ts";
export { failureReason } from "./error-text.ts";
export * from "./expected.ts";
export { readAdminPages, readPages } from "./pages.ts";
export { asSentence, rememberNames } from "./refusal.ts";
export * from "./run-request.ts";
export {
  maskAddress,
  maskHeaders,
  maskSecrets,
  maskTokens,
  renewTokenIn,
  restoreSecrets,
} from "./secrets.ts";
export { holdsValues } from "./sent-values.ts";
export { renewTokensWith } from "./token-renewal.ts";
export { send } from "./transport.ts";
