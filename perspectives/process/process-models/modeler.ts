import { create } from "zustand";
import { isSameJson, readRecord } from "#base/json";
import type { WorkflowModelerElement } from "#modelers/workflow";
import { refuseReplacement } from "#perspectives/process/models";
import { fromImportedModelJson, loadModelNamespaces } from "#perspectives/process/services";
import { appContext, notify } from "#shell/context";
import { embeddableHeaders, embeddableUrl } from "#shell/net";
import { closeModel, isSamePlace, keepChanges, nameOf, openedModel } from "./open-model.ts";
import { conversionPath, deployProcess, processKind, validationPath } from "./process-kind.ts";
import { createModelRepository, loadAclGroups, loadFormContent, loadForms } from "./providers/index.ts";
import type { OpenModel, Place } from "./stored-model.ts";

/*
 * The element that shows the open model. It outlives its screen: after a visit to another tab, the undo history
 * and the view are as they were.
 */

/** Pixels of window width below which the modeler's panels would leave too little of the canvas beside the debugger's. */
const wideWithDebugger = 1800;

interface Shown {
  modeler: WorkflowModelerElement | null;
  /** Where its model was opened. */
  place: Place | null;
  /** The model is loaded. */
  isReady: boolean;
  /** The developer has read the warning above it. */
  isWarned: boolean;
}

const nothing: Shown = { modeler: null, place: null, isReady: false, isWarned: false };
const useShown = create<Shown>(() => nothing);
let end = new AbortController();

/** Keeps the element in the page while its screen is unmounted. */
const hiddenHolder = Object.assign(document.createElement("div"), { hidden: true });

export const useIsReady = (): boolean => useShown((shown) => shown.isReady);

/** The modeler, once it has loaded the model of this place. */
export const useLoadedModeler = (model: Place): WorkflowModelerElement | null =>
  useShown(({ modeler, place, isReady }) => (isReady && place && isSamePlace(place, model) ? modeler : null));

export const useIsWarned = (): boolean => useShown((shown) => shown.isWarned);

export const setWarned = (): void => useShown.setState({ isWarned: true });

export const shownModeler = (): WorkflowModelerElement | null => useShown.getState().modeler;

/** Aborts when the shown modeler is removed. */
export const modelerSignal = (): AbortSignal => end.signal;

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
    document.body.append(hiddenHolder);
    hiddenHolder.append(modeler);
  };
}

/** The contents of forms that were chosen for tasks. A task gets its form once that has been read. */
const formsToAssign = new Set<Promise<object[]>>();

function readChosenForm(id: string): Promise<object[]> {
  const content = loadFormContent(id);
  formsToAssign.add(content);
  const end = () => formsToAssign.delete(content);
  content.then(end, end);
  return content;
}

export const isAssigningForms = (): boolean => formsToAssign.size > 0;

/** False if a task keeps another form than the chosen one, which the modeler says. */
export async function awaitForms(): Promise<boolean> {
  const read = await Promise.allSettled(formsToAssign);
  // The modeler goes on first.
  await new Promise((resolve) => setTimeout(resolve));
  return read.every(({ status }) => status === "fulfilled");
}

/** Includes uncommitted text in a field. */
export function hasChanges(): boolean {
  // Reading the model commits pending edits.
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
  // Reading the model commits pending edits, which then reach the recovery copy.
  void modeler?.processModelJSON;
  useShown.setState(nothing);
  end.abort();
  modeler?.unloadProcessModel();
  modeler?.remove();
}

function startModeler(modeler: WorkflowModelerElement, model: OpenModel): void {
  end = new AbortController();
  const { signal } = end;
  useShown.setState({ modeler, place: model });
  modeler.id = "wmodeler";
  /** The next load is of a model that this page has assigned. Any other load is an import in the modeler. */
  let isAssigned = true;
  modeler.addEventListener(
    "load",
    () => {
      isAssigned = !isAssigned && convertImported(modeler);
      useShown.setState({ isReady: true });
      // The modeler can't know that a model which it was assigned differs from the stored one.
      if (openedModel(model)?.isChanged) modeler.markChanged();
    },
    end,
  );
  modeler.addEventListener(
    "change",
    (event) => {
      const { isInitialState } = readRecord((event as Event & { data?: unknown }).data);
      const json = readRecord(modeler.processModelJSON);
      if (appContext().debug) console.log("Modeler debug", json);
      keepChanges(model, { json, isChanged: isInitialState !== true });
    },
    end,
  );
  modeler.registerNameSpaceProvider(loadModelNamespaces);
  modeler.registerFormsProvider(loadForms);
  modeler.registerFormContentProvider(readChosenForm);
  modeler.registerModelRepository(
    createModelRepository({
      canSave: appContext().config.process.allow_process_model_save !== false,
      async save(json) {
        const stored = await deployProcess(openedModel(model) ?? model, json, refuseReplacement);
        if (stored?.ok === false) throw new Error(stored.reason);
        if (stored) notify("success", `${nameOf(model)} is deployed.`);
        // The model stays open if it was edited meanwhile. Once it is closed, another one has its place.
        if (stored && !signal.aborted) keepChanges(model, { id: stored.data, key: processKind.keyOf(json) });
      },
      close() {
        modeler.resetUndoRedo();
        leaveModel(model);
      },
    }),
  );
  modeler.registerAclGroupsFn(loadAclGroups);
  modeler.registerAclInstances(loadAclGroups);

  modeler.initialize({
    showExport: true,
    showImport: true,
    showFormsList: true,
    showSidePanels: model.openIn !== "debug" || window.innerWidth >= wideWithDebugger,
    // There is no help document for processes.
    showHelp: false,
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

/**
 * An import arrives in the service's form, whose form references saving would corrupt. True if the model had to be
 * converted and assigned again.
 */
function convertImported(modeler: WorkflowModelerElement): boolean {
  const json = readRecord(modeler.processModelJSON);
  const converted = fromImportedModelJson(json);
  if (isSameJson(converted, json)) return false;
  modeler.processModelJSON = converted;
  return true;
}
