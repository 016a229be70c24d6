export { appConfigPanel } from "./app-config-panel.ts";
export { openPage } from "./open-page.tsx";
