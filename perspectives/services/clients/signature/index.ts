export * from "./document.ts";
export * from "./requests.ts";
export * from "./signer.ts";
