export type { DetailsTab, DetailsTabProps } from "./details-tab.ts";
export { dividerName, NameValueRow } from "./name-value-row.tsx";
export { openDetailsTab } from "./panel-store.ts";
