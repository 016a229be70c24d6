export { type BannerSettings, bannerRecords, bannersToXml } from "./banners.ts";
export { ExportDialogs, exportModal } from "./export-dialog.tsx";
export { formatOf, readChoices } from "./export-form.ts";
export { exportDocument, exportEpics } from "./exporting.ts";
