import { readRecord } from "#base/json";
import type { WorkflowModelerElement } from "#modelers/workflow";
import { appContext, useAppContext } from "#shell/context";
import { embeddableHeaders, embeddableUrl } from "./endpoints.ts";
import { conversionPath, validationPath } from "./model-services.ts";
import { keepChanges, opened, setModeler } from "./open-model.ts";
import { loadAclGroups, loadFormContent, loadForms, loadNamespaces } from "./providers/index.ts";

/** Hands the open model to an element that has come to the page, and follows it until the element goes. */
export function startModeler(modeler: WorkflowModelerElement): () => void {
  const end = new AbortController();
  const wasChanged = opened().model?.isChanged ?? false;
  modeler.addEventListener("load", () => setModeler(modeler), end);
  modeler.addEventListener(
    "change",
    (event) => {
      const { isInitialState } = readRecord((event as Event & { data?: unknown }).data);
      const json = readRecord(modeler.processModelJSON);
      if (appContext().debug) console.log("Modeler debug", json);
      // What the page was left with had changes already, though the modeler doesn't know.
      keepChanges({ json, isChanged: wasChanged || isInitialState !== true });
    },
    end,
  );

  modeler.registerNameSpaceProvider(loadNamespaces);
  modeler.registerFormsProvider(loadForms);
  modeler.registerFormContentProvider(loadFormContent);
  modeler.registerAclGroupsFn(loadAclGroups);
  modeler.registerAclInstances(loadAclGroups);

  const headers = embeddableHeaders();
  const stopRenewing = useAppContext.subscribe(() => Object.assign(headers, embeddableHeaders()));
  modeler.initialize({
    showExport: true,
    showImport: true,
    showFormsList: true,
    showTargetNameSpaceAsDropdown: appContext().config.process.namespaces_dropdown === true,
    endPointURLs: {
      validateProcessModel: embeddableUrl(validationPath),
      convertJsonToBPMNXml: embeddableUrl(conversionPath),
      importProcessModelXml: embeddableUrl(conversionPath),
      headers,
    },
  });
  modeler.processModelJSON = opened().model?.json;

  return () => {
    end.abort();
    stopRenewing();
    setModeler(null);
    modeler.unloadProcessModel();
  };
}
