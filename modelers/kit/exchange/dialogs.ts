/*
 * Gives access to the exchange dialogs without importing them statically. Each wrapper awaits the
 * shared `loadExchange`, whose one dynamic import brings in all the dialogs together, and picks
 * its own from the result, so a new dialog needs an export in both modules.
 */
import { repeatableImport } from "#base/load";
import { dialogOnDemand } from "../on-demand.tsx";

export const loadExchange = repeatableImport(() => import("./all-dialogs.ts"));

export const ExportDialog = dialogOnDemand(async () => (await loadExchange()).ExportDialog);
export const ImportDialog = dialogOnDemand(async () => (await loadExchange()).ImportDialog);
export const IssuesDialog = dialogOnDemand(async () => (await loadExchange()).IssuesDialog);
export const ValidationDialog = dialogOnDemand(async () => (await loadExchange()).ValidationDialog);
export const DmnExportDialog = dialogOnDemand(async () => (await loadExchange()).DmnExportDialog);
export const DmnImportDialog = dialogOnDemand(async () => (await loadExchange()).DmnImportDialog);
export const DmnValidationDialog = dialogOnDemand(async () => (await loadExchange()).DmnValidationDialog);
