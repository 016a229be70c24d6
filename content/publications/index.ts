export { type ArtifactFile, findArtifactFile, findThumbnails } from "./artifacts.ts";
export {
  type ApiCallStep,
  markupIdOf,
  prepareCleanUp,
  prepareMarkupDeletion,
  publicationPath,
  runCleanUpStep,
  storedFilesPath,
} from "./clean-up.ts";
export * from "./markup-messages.ts";
export { isPublishing, type Publication, readPublication } from "./publication.ts";
export {
  type ExportFormat,
  exportTags,
  publicationRequest,
  publicationsPath,
} from "./publication-request.ts";
export {
  createPublication,
  exportPublication,
  fetchPublication,
  followPublication,
  isViewable,
  listPublications,
  queryPublications,
  requestPublication,
} from "./requests.ts";
export * from "./stored-content.ts";
export { usePublication } from "./use-publication.ts";
