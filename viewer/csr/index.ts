export * from "./client-documents.ts";
export { csr } from "./csr-slice.ts";
