export type { DetailsTab, DetailsTabProps } from "./details-tab.ts";
export { openDetailsTab } from "./panel-store.ts";
