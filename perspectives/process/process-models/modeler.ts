import { create } from "zustand";
import { readRecord } from "#base/json";
import type { WorkflowModelerElement } from "#modelers/workflow";
import { appContext, useAppContext } from "#shell/context";
import { embeddableHeaders, embeddableUrl } from "./endpoints.ts";
import { conversionPath, validationPath } from "./model-services.ts";
import { closeModel, keepChanges, openedModel, openModel } from "./open-model.ts";
import { loadAclGroups, loadFormContent, loadForms, loadNamespaces } from "./providers/index.ts";

/*
 * The element that shows the open model. It outlives its screen: who looks at an instance and comes back finds the
 * history of changes and the view as they were.
 */

interface Shown {
  modeler: WorkflowModelerElement | null;
  /** The model stands on the canvas. */
  isReady: boolean;
  /** The developer has read the warning above it. */
  isWarned: boolean;
}

const nothing: Shown = { modeler: null, isReady: false, isWarned: false };
const useShown = create<Shown>(() => nothing);
let end = new AbortController();

/** Keeps the element in the page while its screen is away. */
const parking = Object.assign(document.createElement("div"), { hidden: true });

export const useIsReady = (): boolean => useShown((shown) => shown.isReady);

export const useIsWarned = (): boolean => useShown((shown) => shown.isWarned);

export const setWarned = (): void => useShown.setState({ isWarned: true });

export const shownModeler = (): WorkflowModelerElement | null => useShown.getState().modeler;

/** Puts the modeler into its screen. The page must know its tag. */
export function placeModeler(screen: HTMLElement | null): (() => void) | undefined {
  if (!screen) return;
  const present = shownModeler();
  const modeler = present ?? document.createElement("workflow-modeler");
  if (!present) modeler.setAttribute("load-user-config", "true");
  screen.append(modeler);
  if (!present) startModeler(modeler);
  return () => {
    if (shownModeler() !== modeler) return;
    document.body.append(parking);
    parking.append(modeler);
  };
}

/** Also counts what is being typed. */
export function hasChanges(): boolean {
  // Reading the model puts it there.
  void shownModeler()?.processModelJSON;
  return openedModel()?.isChanged === true;
}

/** Opens a model in place of the one before, which can only be one of another tenant. */
export function showModel(...model: Parameters<typeof openModel>): void {
  leaveModel();
  openModel(...model);
}

/** Closes the open model. What isn't saved is lost. */
export function leaveModel(): void {
  const modeler = shownModeler();
  useShown.setState(nothing);
  end.abort();
  modeler?.unloadProcessModel();
  modeler?.remove();
  closeModel();
}

function startModeler(modeler: WorkflowModelerElement): void {
  const model = openedModel();
  end = new AbortController();
  useShown.setState({ modeler });
  modeler.id = "wmodeler";
  modeler.addEventListener("load", () => useShown.setState({ isReady: true }), end);
  modeler.addEventListener(
    "change",
    (event) => {
      const { isInitialState } = readRecord((event as Event & { data?: unknown }).data);
      const json = readRecord(modeler.processModelJSON);
      if (appContext().debug) console.log("Modeler debug", json);
      // What the page was left with had changes already, though the modeler doesn't know.
      keepChanges({ json, isChanged: model?.isChanged === true || isInitialState !== true });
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
  end.signal.addEventListener("abort", stopRenewing);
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
  modeler.processModelJSON = model?.json;
}
