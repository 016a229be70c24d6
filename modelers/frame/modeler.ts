import { createElement, Fragment, type ReactNode } from "react";
import { createStore } from "zustand";
import { newId } from "#base/id";
import { copyJson, readRecord, readText } from "#base/json";
import { keysText } from "#base/keys";
import { readOwnStencilSet, readStencilSet, type StencilSet } from "#diagram/core";
import { Editor, type Plugin } from "#diagram/editor";
import { renameShapes } from "#diagram/plugins";
import type { DiagramJson } from "#diagram/shapes";
import type { StencilSetJson } from "#diagram/stencilsets";
import { type ChangeTracker, trackChanges } from "./change-tracker.ts";
import { type BaseModelData, EditorManager, invalidModel } from "./editor-manager.ts";
import { busEvents, mirrorEvents } from "./event-bus.ts";
import { modelerCommands } from "./modeler-commands.ts";
import type { Endpoints, ModelerConfig } from "./modeler-config.ts";
import type { ModelerKind } from "./modeler-kind.ts";
import type { PageGlobals } from "./page-globals.ts";
import type { PageNamespace } from "./page-namespace.ts";
import { guardRoute } from "./popups/unsaved-changes.tsx";
import { readModel } from "./read-model.ts";
import { takePageKeys } from "./shortcuts.ts";
import { ToastService } from "./toast-service.ts";

/** The state that React renders. */
export interface ModelerState {
  /** `undefined` before the first model and after a refused one. */
  readonly editor: Editor | undefined;
  /** Incremented when the diagram, the selection or the state of a command changes. */
  readonly revision: number;
  /** Why there is no editor. */
  readonly refusal: string | undefined;
  readonly isStandalone: boolean;
  /** What the user has opened. */
  readonly dialog: ReactNode;
  /** What has come up by itself, over the dialog. */
  readonly notice: ReactNode;
  /** The `modelType` of the open model; "form" has its own toolbar. */
  readonly modelType: string | undefined;
}

export interface ModelerOptions {
  readonly kind: ModelerKind;
  readonly config: ModelerConfig;
  readonly root: ShadowRoot;
  readonly page: PageNamespace;
  readonly pageGlobals: PageGlobals;
  readonly isStandalone: boolean;
  /** Input errors go to the host as events. */
  readonly hostShowsErrors: boolean;
}

/** Otherwise a dialog would take over what was entered in one of the same kind that it replaces. */
const withOwnState = (dialog: ReactNode): ReactNode => createElement(Fragment, { key: newId() }, dialog);

/** The payload of a reset that one modeler has already done. The other modelers on the page must ignore it. */
const completedReset = Object.freeze({});

/** The editor manager of a started element: owns the current editor, the open dialog and the toasts. */
export class Modeler extends EditorManager {
  readonly kind: ModelerKind;
  readonly config: ModelerConfig;
  readonly root: ShadowRoot;
  readonly page: PageNamespace;
  readonly pageGlobals: PageGlobals;
  readonly hostShowsErrors: boolean;
  readonly state;
  readonly toastService = new ToastService();
  /** The editor's container, which React doesn't manage. */
  readonly canvasArea = document.createElement("div");
  endpoints: Endpoints;
  /** The user has chosen to leave the present changes behind. */
  ignoreChanges = false;
  /** The object that the host assigned, until the user imports another model. */
  assignedModel: unknown;
  #stencilData: StencilSetJson;
  #stencilSet: StencilSet;
  readonly #lifetime = new AbortController();
  readonly #changeTracking = trackChanges(
    () => this.pendingEdits.commit(),
    (isInitialState) => {
      this.ignoreChanges = false;
      this.root.dispatchEvent(new CustomEvent("modelChange", { detail: { isInitialState } }));
    },
  );
  readonly #modelerPlugin: Plugin = {
    name: "Modeler",
    start: (editor) => {
      for (const command of modelerCommands(this, editor)) editor.addCommand(command);
      editor.registerOnEvent("selectionchanged", () => this.refresh());
      editor.registerOnEvent("commands.changed", () => this.refresh());
    },
  };
  /** A refused model is handed back to the host unchanged, so that saving loses nothing. */
  #refused: DiagramJson | undefined;

  constructor({ kind, config, root, page, pageGlobals, isStandalone, hostShowsErrors }: ModelerOptions) {
    super();
    this.page = page;
    this.pageGlobals = pageGlobals;
    this.hostShowsErrors = hostShowsErrors;
    this.kind = kind;
    this.config = config;
    this.root = root;
    this.endpoints = config.endPointURLs ?? {};
    this.canvasArea.id = "canvasHelpWrapper";
    this.#stencilData = config.customPaletteJSON ?? kind.stencilSet;
    this.#stencilSet = config.customPaletteJSON
      ? readStencilSet(copyJson(config.customPaletteJSON))
      : readOwnStencilSet(kind.stencilSet);
    this.state = createStore<ModelerState>(() => ({
      editor: undefined,
      revision: 0,
      refusal: undefined,
      isStandalone,
      dialog: undefined,
      notice: undefined,
      modelType: undefined,
    }));
    guardRoute(this);
  }

  getEditor(): Editor | undefined {
    return this.state.getState().editor;
  }

  /** Aborted by `dispose`. */
  get signal(): AbortSignal {
    return this.#lifetime.signal;
  }

  get #tracker(): ChangeTracker | undefined {
    return this.getEditor()?.service(this.#changeTracking);
  }

  /** The open model's stencil set, or else the one for the next model. */
  get stencilSet(): StencilSet {
    return this.getEditor()?.diagram.stencilSet ?? this.#stencilSet;
  }

  getStencilData(): StencilSetJson {
    return this.#stencilData;
  }

  /** Takes the stencil set for the next `bootEditor`. Throws if it is faulty. */
  setStencilData(stencilData: StencilSetJson): void {
    this.#stencilSet = readStencilSet(copyJson(stencilData));
    this.#stencilData = stencilData;
  }

  /** Records where the user leaves for another model. */
  addHistoryItem(stepId: string, base = this.baseModelData): void {
    if (!base) return;
    const { modelId: id, name = "", key = "" } = base;
    const currentId = this.getCurrentModelId();
    const subProcess = currentId !== this.getModelId() && { subProcessId: currentId };
    this.page.editorHistory.push({ id, name, key, stepId, type: "bpmnmodel", ...subProcess });
  }

  /** Opens and announces the model of `setModelData`. If it is refused, returns the reason and keeps the current one. */
  bootEditor(): string | undefined {
    const refusal = this.#open(this.baseModelData ?? this.kind.modelData);
    if (refusal !== undefined) return refusal;
    this.assignedModel = undefined;
    this.announceLoad();
    return undefined;
  }

  /** Replaces the current model. If the new one is refused, returns the reason and keeps the current one. */
  #open(data: BaseModelData): string | undefined {
    const model = readModel(data.model);
    if (!model) return invalidModel;
    if (!this.#stencilSet.root) return "The palette has no stencils.";
    let problem: string | undefined;
    let isOpen = false;
    const host = document.createElement("div");
    host.id = "canvasSection";
    host.className = "canvas-wrapper";
    // Attached first, because the editor only draws what is in the viewport.
    this.canvasArea.append(host);
    const { CONFIG } = this.kind.diagramGlobal;
    CONFIG.CANVAS_WIDTH = Math.max(
      CONFIG.CANVAS_WIDTH,
      this.root.getElementById("modeler")?.offsetWidth ?? 0,
    );
    const accept = (editor: Editor) => {
      if (problem) return;
      isOpen = true;
      this.getEditor()?.dispose();
      host.previousElementSibling?.remove();
      this.#refused = undefined;
      this.baseModelData = data;
      this.setModelId(data.modelId);
      const modelType = readText(readRecord(model).modelType);
      this.state.setState(({ revision }) => ({
        editor,
        modelType,
        refusal: undefined,
        revision: revision + 1,
      }));
      this.#connect(editor);
    };
    const editor = new Editor({
      host,
      id: data.modelId,
      model,
      stencilSet: this.#stencilSet,
      variant: {
        canvasSize: { width: CONFIG.CANVAS_WIDTH, height: CONFIG.CANVAS_HEIGHT },
        keepsStructure: this.kind.keepsStructure,
        plugins: [...this.kind.plugins, this.#changeTracking, this.#modelerPlugin],
        navigateToProcess: (processId) => this.page.TOOLBAR.ACTIONS.navigateToProcess(processId),
      },
      showProblem: (text) => {
        if (isOpen) this.showProblem(text);
        else problem = text;
      },
      // Before the editor raises an event, so that hosts can still listen for all of them.
      onLoaded: accept,
    });
    if (problem) {
      editor.dispose();
      host.remove();
      return problem;
    }
    editor.view.scrollToContent();
    // In a frame, keys would go on to the page around it.
    if (parent !== window) window.focus();
    // Also in the query of a hash route.
    const [parameter] = /[?&]subProcessId=[^&#]*/.exec(location.href) ?? [];
    this.edit(new URLSearchParams(parameter).get("subProcessId") ?? "");
    return undefined;
  }

  /** Opens a model that the host has assigned. A refusal also closes the previous one, which the host must not save. */
  show(json: unknown): boolean {
    this.assignedModel = json;
    const refusal = this.#open({ ...this.kind.modelData, model: json });
    if (refusal === undefined) return true;
    this.getEditor()?.dispose();
    this.#refused = json as DiagramJson;
    this.canvasArea.replaceChildren();
    this.state.setState({ editor: undefined, refusal });
    return false;
  }

  /** Opens a model that the user has imported. It counts as an unsaved change. */
  replace(json: unknown): string | undefined {
    const refusal = this.#open({ ...(this.baseModelData ?? this.kind.modelData), model: json });
    if (refusal !== undefined) return refusal;
    this.assignedModel = undefined;
    this.announceLoad();
    this.markChanged();
    return undefined;
  }

  markChanged(): void {
    this.#tracker?.markChanged();
  }

  /** Tells the element that the model is on the canvas. */
  announceLoad(): void {
    this.root.dispatchEvent(new CustomEvent("modelerLoaded"));
  }

  override getModel(): DiagramJson | undefined {
    return super.getModel() ?? this.#refused;
  }

  /** Commits pending edits, then runs an editor command. */
  run(command: string): void {
    this.pendingEdits.commit();
    this.getEditor()?.run(command);
    this.refresh();
  }

  canRun(commandId: string): boolean {
    const editor = this.getEditor();
    return editor?.commands.find(({ id }) => id === commandId)?.canRun(editor) ?? false;
  }

  hasUnsavedChanges(): boolean {
    return this.#tracker?.hasChanges() ?? false;
  }

  /** Marks the model as saved, clears the undo history and announces it on the bus. */
  resetUndoRedo(): void {
    this.#resetHistory();
    this.page.eventBus.dispatch(busEvents.EVENT_TYPE_UNDO_REDO_RESET, completedReset);
  }

  /** Re-renders the toolbar and the panels. */
  refresh(): void {
    this.state.setState(({ revision }) => ({ revision: revision + 1 }));
  }

  /** Replaces the open dialog, if any. */
  openDialog(dialog: ReactNode): void {
    this.state.setState({ dialog: withOwnState(dialog) });
  }

  /** For a dialog that the user hasn't asked for just now: the open one keeps its entries below it. */
  openNotice(notice: ReactNode): void {
    this.state.setState({ notice: withOwnState(notice) });
  }

  closeDialog(): void {
    this.#close({ dialog: undefined });
  }

  closeNotice(): void {
    this.#close({ notice: undefined });
  }

  #close(closed: Partial<ModelerState>): void {
    this.state.setState(closed);
    // A closing dialog can't give the focus back to an editor that was replaced meanwhile.
    this.focusIfLost();
  }

  /** Focuses the canvas if the control that has the focus disappears with the next frame. */
  focusIfLost(): void {
    requestAnimationFrame(() => {
      if (document.activeElement === document.body) this.getEditor()?.view.focus();
    });
  }

  /** Reports an input error as a toast, or as an event if the host shows errors itself. */
  showProblem(text: string): void {
    if (this.hostShowsErrors) {
      const detail = { type: "error", message: text };
      this.root.dispatchEvent(new CustomEvent(this.kind.errorEvent, { detail }));
    } else this.toastService.error(text);
  }

  dispose(): void {
    this.#lifetime.abort();
    this.toastService.clear();
    this.getEditor()?.dispose();
    if (this.page.editorManager === this) {
      this.page.editorManager = undefined;
      this.page.eventBus.editor = undefined;
    }
    this.state.setState({ editor: undefined });
  }

  #resetHistory(): void {
    this.pendingEdits.commit();
    this.#tracker?.reset();
    this.refresh();
  }

  /** Connects a new editor to the element's events and to the page namespace. */
  #connect(editor: Editor): void {
    const { page } = this;
    const canvas = editor.view.element;
    canvas.id = "diagramcanvas";
    // The canvas has keys of its own, which a screen reader passes on to an application.
    canvas.role = "application";
    canvas.ariaLabel = "Diagram";
    canvas.ariaDescription = `Alt and an arrow key go to the next shape, Alt Enter to its edges. ${keysText("mod+L")} connects two selected shapes.`;
    const unregister = this.pendingEdits.register(() => editor.service(renameShapes)?.commit());
    editor.signal.addEventListener("abort", unregister);
    page.editorManager = this;
    takePageKeys(this);
    page.eventBus.editor = editor;
    const onReset = (payload: unknown) => {
      if (payload !== completedReset && page.editorManager === this) this.#resetHistory();
    };
    page.eventBus.addListener(busEvents.EVENT_TYPE_UNDO_REDO_RESET, onReset, undefined, editor.signal);
    mirrorEvents(page.eventBus, editor);
    page.eventBus.dispatch(busEvents.EVENT_TYPE_EDITOR_LOADED, {});
  }
}
