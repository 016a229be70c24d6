export { filesIn, filesOf, filesOfBin, filesOfType, hasMoreVersions } from "./files.ts";
export { useRemoval } from "./use-removal.ts";
