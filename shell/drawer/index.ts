export { ApiDrawer } from "./drawer.tsx";
export { type DrawerSize, setDrawerSize, toggleDrawer, useDrawer } from "./drawer-store.ts";
