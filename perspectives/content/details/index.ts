export type { DetailsTab } from "./details-tab.ts";
export { openDetailsTab } from "./panel-store.ts";
