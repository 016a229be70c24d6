/** @public */
export { type ApiCallStep, runCleanUpStep } from "./clean-up.ts";
export { isPublishing } from "./publication.ts";
export { publicationRequest, publicationsPath } from "./publication-request.ts";
export { createPublication } from "./requests.ts";
export * from "./stored-content.ts";
export { findThumbnails } from "./thumbnails.ts";
export { usePublication } from "./use-publication.ts";
