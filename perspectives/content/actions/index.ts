export { downloadAction } from "./download-action.ts";
export type { BrowseAction, ObjectAction } from "./object-action.ts";
export { viewAction } from "./panel-actions.ts";
export { deleteAction } from "./removal-actions.tsx";
