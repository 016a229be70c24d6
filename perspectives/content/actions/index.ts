export { downloadAction } from "./download-action.ts";
export type { BrowseAction, ObjectAction } from "./object-action.ts";
export { viewAction } from "./panel-actions.ts";
export { deleteObjectAction } from "./removal-actions.tsx";
