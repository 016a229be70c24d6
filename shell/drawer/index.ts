export { statusText } from "./call-text.ts";
export { ApiDrawer } from "./drawer.tsx";
export { setDrawerSize, toggleDrawer, useDrawer } from "./drawer-store.ts";
