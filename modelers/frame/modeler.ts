import type { ReactNode } from "react";
import { createStore } from "zustand";
import { readOwnStencilSet, readStencilSet, type StencilSet } from "#diagram/core";
import { Editor, type Plugin } from "#diagram/editor";
import type { DiagramJson } from "#diagram/shapes";
import type { StencilSetJson } from "#diagram/stencilsets";
import { PendingEdits } from "#modelers/kit";
import { ChangeTracker } from "./change-tracker.ts";
import { busEvents, mirrorEvents } from "./event-bus.ts";
import { modelerCommands } from "./modeler-commands.ts";
import type { Endpoints, ModelerConfig } from "./modeler-config.ts";
import type { ModelerKind } from "./modeler-kind.ts";
import type { PageNamespace } from "./page-namespace.ts";
import { readModel } from "./read-model.ts";

export interface Message {
  readonly id: number;
  readonly text: string;
}

/** What the panels draw. */
export interface ModelerState {
  /** Nothing before the first model, and while a model that can't be shown is kept for the host. */
  readonly editor: Editor | undefined;
  /** Grows with each change of the diagram, the selection or what commands can do. */
  readonly revision: number;
  /** Why there is no editor. */
  readonly refusal: string | undefined;
  readonly isStandalone: boolean;
  readonly dialog: ReactNode;
  /** The last one shows. */
  readonly messages: readonly Message[];
}

export interface ModelerOptions {
  readonly kind: ModelerKind;
  readonly config: ModelerConfig;
  readonly root: ShadowRoot;
  /** What hosts listen to and call. */
  readonly page: PageNamespace;
  readonly isStandalone: boolean;
  /** The host shows wrong inputs itself. */
  readonly hostShowsErrors: boolean;
  onChange(isInitialState: boolean): void;
  /** The user has put another model in place of the host's. */
  onReplace(): void;
}

/** How long a message stays, in milliseconds. */
const messageTime = 5000;

/** Stored models don't name their canvas, so it has one name in all of them. */
const canvasId = "1";

let messageCount = 0;

/** A running modeler: one diagram at a time, with all that stands around it. */
export class Modeler {
  readonly kind: ModelerKind;
  readonly config: ModelerConfig;
  readonly root: ShadowRoot;
  readonly state;
  /** Holds the part of the page that the editor draws in. */
  readonly canvasArea = document.createElement("div");
  readonly pendingEdits = new PendingEdits();
  endpoints: Endpoints;
  readonly #options: ModelerOptions;
  readonly #stencilSet: StencilSet;
  readonly #timers = new Set<ReturnType<typeof setTimeout>>();
  #tracker: ChangeTracker | undefined;
  /** A model that can't be shown goes back to the host as it came, so that nothing is lost. */
  #refused: DiagramJson | undefined;

  constructor(options: ModelerOptions) {
    const { kind, config, root, isStandalone } = options;
    this.#options = options;
    this.kind = kind;
    this.config = config;
    this.root = root;
    this.endpoints = config.endPointURLs ?? {};
    this.canvasArea.id = "canvasHelpWrapper";
    this.#stencilSet = config.customPaletteJSON
      ? readStencilSet(structuredClone(config.customPaletteJSON))
      : builtIn(kind.stencilSet);
    this.state = createStore<ModelerState>(() => ({
      editor: undefined,
      revision: 0,
      refusal: undefined,
      isStandalone,
      dialog: undefined,
      messages: [],
    }));
  }

  get editor(): Editor | undefined {
    return this.state.getState().editor;
  }

  get stencilSet(): StencilSet {
    return this.#stencilSet;
  }

  /** Opens a model in place of the present one. If it can't be shown, the result says why, and the present one stays. */
  open(json: unknown): string | undefined {
    const model = readModel(json);
    if (!model) return "This is no model that can be opened.";
    let problem: string | undefined;
    let isOpen = false;
    const host = document.createElement("div");
    host.id = "canvasSection";
    host.className = "canvas-wrapper";
    // In its place before anything is drawn, since what is out of view waits.
    const before = this.canvasArea.firstElementChild;
    this.canvasArea.append(host);
    const editor = new Editor({
      host,
      id: canvasId,
      model,
      stencilSet: this.#stencilSet,
      variant: {
        canvasSize: this.kind.canvasSize,
        keepsStructure: this.kind.keepsStructure,
        plugins: [mirrorEvents(this.#options.page.eventBus), ...this.kind.plugins, this.#ownPlugin()],
        navigateToProcess: (processId) => this.#navigate(processId),
      },
      showProblem: (text) => {
        if (isOpen) this.showProblem(text);
        else problem = text;
      },
    });
    isOpen = true;
    if (problem) {
      editor.dispose();
      host.remove();
      return problem;
    }
    this.editor?.dispose();
    before?.remove();
    this.#refused = undefined;
    this.#tracker = new ChangeTracker(editor, this.#options.onChange);
    this.#options.page.eventBus.editor = editor;
    this.state.setState(({ revision }) => ({ editor, refusal: undefined, revision: revision + 1 }));
    // Links to a process can name the part that matters.
    this.navigateTo(new URLSearchParams(location.search).get("subProcessId") ?? "");
    return undefined;
  }

  /** As `open`, for a model that the host has made the present one: the old one would now be a wrong answer. */
  show(json: unknown): boolean {
    const refusal = this.open(json);
    if (refusal === undefined) return true;
    this.editor?.dispose();
    this.#tracker = undefined;
    this.#refused = json as DiagramJson;
    this.canvasArea.replaceChildren();
    this.state.setState({ editor: undefined, refusal });
    return false;
  }

  /** As `open`, for a model that the user brings. */
  replace(json: unknown): string | undefined {
    const refusal = this.open(json);
    if (refusal === undefined) this.#options.onReplace();
    return refusal;
  }

  toJson(): DiagramJson | null {
    this.pendingEdits.commit();
    return this.editor?.toJson() ?? this.#refused ?? null;
  }

  /** Runs a command of the editor. What is being typed belongs to the model before that. */
  run(command: string): void {
    this.pendingEdits.commit();
    this.editor?.run(command);
    this.refresh();
  }

  /** As `run`, for the toolbar and the host, which the page hears of. */
  runTool(command: string): void {
    this.run(command);
    const { eventBus, TOOLBAR_CONFIG } = this.#options.page;
    const type = busEvents.EVENT_TYPE_TOOLBAR_BUTTON_CLICKED;
    const toolbarItem = TOOLBAR_CONFIG.items.find(({ action }) => action.endsWith(`.${command}`));
    eventBus.dispatch(type, { type, toolbarItem });
  }

  /** The host has stored the model. */
  resetHistory(): void {
    this.pendingEdits.commit();
    this.#tracker?.reset();
    this.refresh();
  }

  /** Draws the panels anew. */
  refresh(): void {
    this.state.setState(({ revision }) => ({ revision: revision + 1 }));
  }

  /** Selects the shape with the resource id and brings it into view. The id of the canvas shows the whole process. */
  navigateTo(resourceId: string): void {
    const { editor } = this;
    if (!editor) return;
    const shape = editor.diagram.shapes.find(resourceId);
    if (shape) {
      editor.select([shape]);
      editor.view.scrollTo(shape);
    } else if (resourceId === editor.diagram.canvas.resourceId) editor.select([]);
  }

  /** Shows a dialog in place of the one before. It closes itself by `closeDialog`. */
  openDialog(dialog: ReactNode): void {
    this.state.setState({ dialog });
  }

  closeDialog(): void {
    this.state.setState({ dialog: undefined });
  }

  /** Tells the user, or the host that wants to tell the user itself, why something didn't work. */
  showProblem(text: string): void {
    if (this.#options.hostShowsErrors) {
      const detail = { type: "error", message: text };
      this.root.dispatchEvent(new CustomEvent(this.kind.errorEvent, { detail }));
    } else this.showMessage(text);
  }

  /** @returns takes the message away before its time */
  showMessage(text: string): () => void {
    const message: Message = { id: ++messageCount, text };
    const remove = () => {
      clearTimeout(timer);
      this.#timers.delete(timer);
      this.state.setState(({ messages }) => ({ messages: messages.filter((other) => other !== message) }));
    };
    const timer = setTimeout(remove, messageTime);
    this.#timers.add(timer);
    this.state.setState(({ messages }) => ({ messages: [...messages, message] }));
    return remove;
  }

  /** Leaves nothing behind in the page. */
  dispose(): void {
    for (const timer of this.#timers) clearTimeout(timer);
    this.editor?.dispose();
    const { eventBus } = this.#options.page;
    if (eventBus.editor === this.editor) eventBus.editor = undefined;
    this.state.setState({ editor: undefined });
  }

  #ownPlugin(): Plugin {
    return {
      name: "Modeler",
      start: (editor) => {
        for (const command of modelerCommands(this, editor)) editor.addCommand(command);
        editor.events.on("selectionchanged", () => this.refresh());
        editor.events.on("commands.changed", () => this.refresh());
      },
    };
  }

  #navigate(processId: string): void {
    const type = busEvents.EVENT_TYPE_NAVIGATE_TO_PROCESS;
    this.#options.page.eventBus.dispatch(type, { type, processId });
  }
}

const builtInSets = new WeakMap<StencilSetJson, StencilSet>();

/** Reading a stencil set takes a while, and all modelers of a kind can share the result. */
function builtIn(json: StencilSetJson): StencilSet {
  const set = builtInSets.get(json) ?? readOwnStencilSet(json);
  builtInSets.set(json, set);
  return set;
}
