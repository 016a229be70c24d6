import { saveFile } from "#base/file";
import type { AppContext } from "#shell/context";
import type { ApiCallRecord } from "#shell/net";
import { brunoCollection } from "./bruno.ts";
import { buildCollection, type CollectionOptions } from "./collection.ts";
import { postmanCollection } from "./postman.ts";
import { type ExportSelection, selectRecordsForExport } from "./selection.ts";
import { workflowModel } from "./workflow.ts";

interface ExportForm {
  label: string;
  /** Name of the file, without its extension. */
  fileName: string;
  isCollection: boolean;
  build(
    records: readonly ApiCallRecord[],
    options: CollectionOptions,
    appCtx: AppContext,
    origin: string,
  ): object | Promise<object>;
}

/** What the drawer can be saved as. */
export const exportForms = {
  postman: {
    label: "Postman collection",
    fileName: "postmanCollectionExport",
    isCollection: true,
    build: async (...source) => postmanCollection(await buildCollection(...source)),
  },
  bruno: {
    label: "Bruno collection",
    fileName: "brunoCollectionExport",
    isCollection: true,
    build: async (...source) => brunoCollection(await buildCollection(...source)),
  },
  workflow: {
    label: "Workflow model",
    fileName: "generatedWFModel",
    isCollection: false,
    build: (records, _, appCtx) => workflowModel(records, appCtx),
  },
} satisfies Record<string, ExportForm>;

export type ExportOption = keyof typeof exportForms;

/** Saves the selected calls as a file for another tool. */
export async function exportApiDrawer(
  option: ExportOption,
  records: readonly ApiCallRecord[],
  selection: ExportSelection,
  options: CollectionOptions,
  appCtx: AppContext,
): Promise<void> {
  const form: ExportForm = exportForms[option];
  const selected = selectRecordsForExport(records, selection);
  const document = await form.build(selected, options, appCtx, window.location.origin);
  saveFile(`${form.fileName}.json`, JSON.stringify(document, null, 2), "text/plain");
}
