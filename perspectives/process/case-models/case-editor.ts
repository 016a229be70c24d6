/*
 * Connects the case-modeler element to the shared model editor. Mounting waits for the element's
 * definition, adds the element to the page, registers what it may call, hands it the JSON and
 * resolves once it has loaded. After that, edits flow out through onChange, the returned object
 * reads the current model, and aborting the signal takes the element down. New cases get their
 * default model from the same modeler, so that path waits for the definition too.
 */
import { type JsonRecord, readRecord, readText } from "#base/json";
import { defineCaseModeler } from "#modelers/case";
import type { Editor, Modeler, MountOptions } from "#perspectives/process/models";
import { createModelRepository } from "#perspectives/process/process-models";
import { loadAndKeepNamespaces } from "#perspectives/process/services";
import { appContext } from "#shell/context";
import { embeddableHeaders, embeddableUrl } from "#shell/net";
import { caseKind, caseList, conversionPath, editedCase, validationPath } from "./case-kind.ts";

export const caseEditor: Editor = {
  kind: caseKind,
  list: caseList,
  listName: "Case Models",
  validationPath,
  // A missing setting allows saving; only an explicit false forbids it.
  canSave: (config) => config.case.allow_case_model_save !== false,
  nameOf: ({ properties }) => readText(readRecord(properties).name) || "Untitled case",
  mount: CaseModelerHost,
  close: editedCase.close,
};

/** The modeler supplies the default model. */
export async function newCase(key: string, name: string): Promise<JsonRecord> {
  await defineCaseModeler();
  const { getDefaultCASEJson } = globalThis as unknown as {
    getDefaultCASEJson(key: string, name: string, namespace: string): string;
  };
  // The global function returns JSON text with the case under "model", so {"model": {...}} is
  // unwrapped to the inner record.
  return readRecord(readRecord(JSON.parse(getDefaultCASEJson(key, name, ""))).model);
}

/** Shows a case in a new element, and resolves when that has loaded it. */
async function CaseModelerHost(
  place: HTMLElement,
  json: JsonRecord,
  { onChange, deploy, signal }: MountOptions,
): Promise<Modeler> {
  await defineCaseModeler();
  // The signal may have aborted during the wait. A listener added to an aborted signal is never
  // called, so without this check the element would stay in the page with nothing to remove it.
  signal.throwIfAborted();
  const element = Object.assign(document.createElement("case-modeler"), {
    id: "cmodeler",
    standalone: false,
  });
  element.setAttribute("load-user-config", "true");
  place.append(element);
  console.log("Loaded the case-modeler");
  // Registered before loading starts, so that an abort during loading cleans up as well.
  signal.addEventListener("abort", () => {
    // In this order: after the unloading, a reset reaches nobody, and the page would stay marked as unsaved.
    element.resetUndoRedo();
    element.unloadProcessModel();
    element.remove();
    console.log("Unloaded case modeler");
  });

  const showTargetNameSpaceAsDropdown = appContext().config.case.namespaces_dropdown === true;
  if (showTargetNameSpaceAsDropdown) element.registerNameSpaceProvider(loadAndKeepNamespaces);
  const repository = createModelRepository({
    canSave: caseEditor.canSave(appContext().config),
    save: deploy,
    close: () => caseEditor.close(),
  });
  // The spread comes first, so that the listModels below takes the place of the repository's own.
  element.registerModelRepository({
    ...repository,
    // A case can't be a task of itself.
    async listModels(kind, signal) {
      const models = (await repository.listModels(kind, signal)).map(readRecord);
      // Only cases are filtered, by the key in the JSON that was mounted: with "c1" open, the
      // cases c1 and c2 become just c2.
      return kind === "case" ? models.filter(({ key }) => key !== caseKind.keyOf(json)) : models;
    },
  });
  // Listen before the JSON is set and initialize runs. A load event fired earlier would be missed,
  // and the wait below would never end.
  const loaded = new Promise((resolve) => element.addEventListener("load", resolve, { once: true }));
  element.processModelJSON = json;
  element.initialize({
    endPointURLs: {
      validateProcessModel: embeddableUrl(validationPath),
      convertJsonToBPMNXml: embeddableUrl(conversionPath),
      importProcessModelXml: embeddableUrl(conversionPath),
      headers: embeddableHeaders(signal),
    },
    showValidation: false,
    showExport: true,
    showImport: true,
    customCSSURL: "",
    showTargetNameSpaceAsDropdown,
    helpDocumentLink: "/docs/Case_modeler_constructs_properties.pdf",
  });
  await loaded;

  // Added only after loading, so that change events fired while the model loads are not reported
  // as edits.
  element.addEventListener(
    "change",
    (event) => {
      // Anything but true counts as a change, also when the event says nothing about it.
      const { isInitialState } = readRecord((event as Event & { data?: unknown }).data);
      onChange(isInitialState !== true, readRecord(element.processModelJSON));
    },
    { signal },
  );
  return {
    element,
    read: () => readRecord(element.processModelJSON),
    showIssues: (validationErrors) => element.showErrors({ validationErrors }),
  };
}
