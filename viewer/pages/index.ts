export * from "./gesture-filter.ts";
export { PageContainer } from "./page-container.tsx";
export * from "./page-loading.ts";
export { layerPropsOf } from "./page-view.tsx";
export { PagesPanel, PageThumbnail, ThumbnailList } from "./pages-panel.tsx";
export type { PageArrangement } from "./pages-view.tsx";
export * from "./publications.ts";
export { thumbnailEpics, thumbnails } from "./thumbnails.ts";
export * from "./view-commands.ts";
