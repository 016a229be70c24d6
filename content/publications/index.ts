export { type ApiCallStep, runCleanUpStep } from "./clean-up.ts";
export { type Publication, readPublication } from "./publication.ts";
export { createPublication, findPublications, followPublication } from "./requests.ts";
export { contentAddress, publishingTarget, type StoredContent } from "./stored-content.ts";
export { findThumbnails, type Thumbnails } from "./thumbnails.ts";
