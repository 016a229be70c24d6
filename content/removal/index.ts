export { filesIn, filesOf, filesOfBin, filesOfType } from "./files.ts";
export { useRemoval } from "./use-removal.tsx";
