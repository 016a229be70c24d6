import { create } from "zustand";
import { readRecord } from "#base/json";
import type { WorkflowModelerElement } from "#modelers/workflow";
import { appContext } from "#shell/context";
import { embeddableHeaders, embeddableUrl } from "#shell/net";
import { conversionPath, validationPath } from "./model-services.ts";
import { closeModel, isSamePlace, keepChanges, openedModel } from "./open-model.ts";
import { loadAclGroups, loadFormContent, loadForms, loadNamespaces } from "./providers/index.ts";
import type { OpenModel, Place } from "./stored-model.ts";

/*
 * The element that shows the open model. It outlives its screen: who looks at an instance and comes back finds the
 * history of changes and the view as they were.
 */

interface Shown {
  modeler: WorkflowModelerElement | null;
  /** Where its model was opened. */
  place: Place | null;
  /** The model stands on the canvas. */
  isReady: boolean;
  /** The developer has read the warning above it. */
  isWarned: boolean;
}

const nothing: Shown = { modeler: null, place: null, isReady: false, isWarned: false };
const useShown = create<Shown>(() => nothing);
let end = new AbortController();

/** Keeps the element in the page while its screen is away. */
const parking = Object.assign(document.createElement("div"), { hidden: true });

export const useIsReady = (): boolean => useShown((shown) => shown.isReady);

export const useIsWarned = (): boolean => useShown((shown) => shown.isWarned);

export const setWarned = (): void => useShown.setState({ isWarned: true });

export const shownModeler = (): WorkflowModelerElement | null => useShown.getState().modeler;

/** Puts the modeler with the open model into its screen. The page must know its tag. */
export function placeModeler(screen: HTMLElement | null): (() => void) | undefined {
  const model = openedModel();
  if (!screen || !model) return;
  const { place } = useShown.getState();
  if (place && !isSamePlace(place, model)) removeModeler();
  const present = shownModeler();
  const modeler = present ?? document.createElement("workflow-modeler");
  if (!present) modeler.setAttribute("load-user-config", "true");
  screen.append(modeler);
  if (!present) startModeler(modeler, model);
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

/** Closes an open model. What isn't saved is lost. */
export function leaveModel(model: Place): void {
  const { place } = useShown.getState();
  if (place && isSamePlace(place, model)) removeModeler();
  closeModel(model);
}

function removeModeler(): void {
  const modeler = shownModeler();
  // Reading the model keeps what is being typed.
  void modeler?.processModelJSON;
  useShown.setState(nothing);
  end.abort();
  modeler?.unloadProcessModel();
  modeler?.remove();
}

function startModeler(modeler: WorkflowModelerElement, model: OpenModel): void {
  end = new AbortController();
  useShown.setState({ modeler, place: model });
  modeler.id = "wmodeler";
  modeler.addEventListener("load", () => useShown.setState({ isReady: true }), end);
  modeler.addEventListener(
    "change",
    (event) => {
      const { isInitialState } = readRecord((event as Event & { data?: unknown }).data);
      const json = readRecord(modeler.processModelJSON);
      if (appContext().debug) console.log("Modeler debug", json);
      // What the page was left with had changes already, though the modeler doesn't know.
      keepChanges(model, { json, isChanged: model.isChanged || isInitialState !== true });
    },
    end,
  );
  modeler.registerNameSpaceProvider(loadNamespaces);
  modeler.registerFormsProvider(loadForms);
  modeler.registerFormContentProvider(loadFormContent);
  modeler.registerAclGroupsFn(loadAclGroups);
  modeler.registerAclInstances(loadAclGroups);

  modeler.initialize({
    showExport: true,
    showImport: true,
    showFormsList: true,
    showTargetNameSpaceAsDropdown: appContext().config.process.namespaces_dropdown === true,
    endPointURLs: {
      validateProcessModel: embeddableUrl(validationPath),
      convertJsonToBPMNXml: embeddableUrl(conversionPath),
      importProcessModelXml: embeddableUrl(conversionPath),
      headers: embeddableHeaders(end.signal),
    },
  });
  modeler.processModelJSON = model.json;
}
