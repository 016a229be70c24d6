export { EmbeddedPanel } from "./embedded-panel.tsx";
export { awaitsList, followingLink, type PageQuery } from "./linked-list.ts";
export * from "./navigation.ts";
export * from "./perspective.ts";
export { keepPlace, leaveLink, readPlace } from "./place.ts";
export { type Screens, TabScreen } from "./tab-screen.tsx";
