export { layoutEpics } from "./sidebars.ts";
export { ViewerRoot } from "./viewer-root.tsx";
