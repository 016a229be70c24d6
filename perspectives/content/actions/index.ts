export { downloadAction } from "./download-action.ts";
export type { BrowseAction, ObjectAction } from "./object-action.ts";
export { deleteAction } from "./removal-actions.tsx";
