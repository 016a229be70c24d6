export { type ApiCallStep, runCleanUpStep } from "./clean-up.ts";
export { isPublishing, type Publication } from "./publication.ts";
export { createPublication } from "./requests.ts";
export { contentAddress, type StoredContent } from "./stored-content.ts";
export { findThumbnails, type Thumbnails } from "./thumbnails.ts";
export { usePublication } from "./use-publication.ts";
