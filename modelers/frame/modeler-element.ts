import { createElement, type DetailedHTMLProps, type HTMLAttributes } from "react";
import { flushSync } from "react-dom";
import { createRoot, type Root } from "react-dom/client";
import { isRecord, isSameJson, storedValue } from "#base/json";
import { themedFigure } from "#base/palette";
import type { DiagramJson } from "#diagram/shapes";
import type { StencilSetJson } from "#diagram/stencilsets";
import type { Decorator } from "#diagram/view";
import { adoptFonts, attachRoot, createStyleSheet, ReadModels } from "#modelers/kit";
import { drawOnPaper } from "./draw-on-paper.ts";
import { openIssues } from "./exchange/exchange-commands.tsx";
import { readIssues, type ValidationIssue } from "./exchange/validation-issue.ts";
import type { ModelRepository } from "./model-repository.ts";
import { Modeler } from "./modeler.ts";
import type { Endpoints, ModelerConfig } from "./modeler-config.ts";
import type { ModelerKind } from "./modeler-kind.ts";
import { PageGlobals } from "./page-globals.ts";
import type { PageNamespace } from "./page-namespace.ts";
import dialogRules from "./panel/dialogs.css?inline";
import listenerRules from "./panel/listener-popups.css?inline";
import panelRules from "./panel/panel.css?inline";
import serviceTaskRules from "./panel/service-task-popups.css?inline";
import taskPopupRules from "./panel/task-popups.css?inline";
import { createModal, type ModalConfig, type ModalScope, type ModalService } from "./popups/create-modal.tsx";
import { triggerComponentEvents } from "./toolbar-actions.ts";
import frameRules from "./view/frame.css?inline";
import { ModelerView } from "./view/modeler-view.tsx";

const styleSheet = createStyleSheet(
  `.canvas-wrapper { --canvas: ${themedFigure.canvas}; }`,
  frameRules,
  panelRules,
  dialogRules,
  taskPopupRules,
  listenerRules,
  serviceTaskRules,
);

/** The attributes of a modeler's tag in JSX. */
export interface ModelerProps<Tag> extends DetailedHTMLProps<HTMLAttributes<Tag>, Tag> {
  /** Waits for `initialize`. */
  readonly "load-user-config"?: string;
  readonly standalone?: "true" | "false";
  /** Reports input errors as events on the shadow root. */
  readonly vscode?: "true" | "false";
}

export interface ModelerEvents {
  /** A model is open. */
  load: Event;
  /** The model has changed. `isInitialState` is true if nothing is unsaved. */
  change: Event & { data: { isInitialState: boolean } };
}

/** The element that hosts place, configure and hand a model to. Each kind of modeler has its own tag. */
export abstract class ModelerElement extends HTMLElement {
  static readonly observedAttributes = ["standalone"];

  readonly defaultConfig: ModelerConfig;
  readonly defaultModel: DiagramJson;
  /** A value for the host's use; the modeler ignores it. */
  context: unknown;
  /** @internal */
  protected readonly pageGlobals = new PageGlobals();
  readonly #kind: ModelerKind;
  readonly #page: PageNamespace;
  readonly #root = attachRoot(this);
  readonly #container = document.createElement("div");
  readonly #paper = document.createElement("div");
  #isLazy = false;
  /** Set on the first start and kept while the element is detached. */
  #config: ModelerConfig | undefined;
  #modeler: Modeler | undefined;
  #view: Root | undefined;
  #model: unknown;
  #isModelNew = false;
  readonly #readModels = new ReadModels();
  /** The model that a detached element keeps has unsaved changes. */
  #isModelChanged = false;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** Takes away the outline that `selectStencil` gave last. */
  #removeOutline: (() => void) | undefined;

  /** @internal */
  constructor(kind: ModelerKind, page: PageNamespace) {
    super();
    this.#kind = kind;
    this.#page = page;
    this.defaultConfig = { ...kind.defaultConfig };
    this.defaultModel = structuredClone(kind.defaultModel);
    this.pageGlobals.set("rootEle", this.#root);
    this.pageGlobals.set("DIAGRAM", kind.diagramGlobal);
    this.#container.id = "modeler";
    this.#container.className = "qv-modeler";
    this.#root.adoptedStyleSheets = [styleSheet];
    this.#paper.className = "paper";
    // What both drawings define is found in the first one, and paper shows only that.
    this.#root.append(this.#paper, this.#container);
    this.pageGlobals.set(
      "_internalCreateModal",
      (config: ModalConfig, modalService?: ModalService, scope?: ModalScope) =>
        this.#modeler && createModal(this.#modeler, config, modalService, scope),
    );
    for (const action of ["undo", "redo"] as const) this.addEventListener(action, () => this[action]());
    this.#relayEvents();
    this.#upgradeModelProperty();
  }

  connectedCallback(): void {
    this.pageGlobals.restore();
    adoptFonts(this.#kind.fonts);
    const standalone = this.getAttribute("standalone");
    this.setAttribute("standalone", standalone === "" || standalone === "true" ? "true" : "false");
    this.#isLazy = (this.getAttribute("load-user-config") ?? "false") !== "false";
    // An element that is only moved within the page keeps running.
    if (this.#modeler) return;
    if (this.#config) this.#start(this.#config);
    else if (!this.#isLazy) this.#start({ ...this.defaultConfig, ...(this.standalone && standaloneConfig) });
  }

  disconnectedCallback(): void {
    this.pageGlobals.withdraw();
    queueMicrotask(() => this.isConnected || this.#stop());
  }

  attributeChangedCallback(): void {
    this.#modeler?.state.setState({ isStandalone: this.standalone });
  }

  get standalone(): boolean {
    return this.getAttribute("standalone") !== "false";
  }

  set standalone(isStandalone: boolean) {
    this.setAttribute("standalone", `${isStandalone}`);
  }

  get initialized(): boolean {
    return this.#config !== undefined;
  }

  /** `null` before the modeler has started. */
  get processModelJSON(): DiagramJson | null {
    if (!this.#modeler) return this.#config ? (this.#model as DiagramJson) : null;
    this.#openModel();
    const model = this.#modeler.getModel() ?? null;
    if (isRecord(model)) this.#readModels.add(model);
    return model;
  }

  /**
   * Takes the model or its JSON text. Assigning the very same object again has no effect, and neither has assigning
   * what was read last, as controlled components do.
   */
  set processModelJSON(given: unknown) {
    const model = storedValue(given);
    if (!this.#isModelNew && isRecord(model)) {
      if (model === this.#modeler?.assignedModel) return;
      if (this.#readModels.has(model) && isSameJson(model, this.#modeler?.getJSON())) return;
    }
    this.#model = model;
    this.#isModelNew = true;
    this.#isModelChanged = false;
    if (this.#modeler) this.#schedule();
  }

  /** The host's own stencil set. */
  get paletteJSON(): StencilSetJson | null | undefined {
    return this.#config?.customPaletteJSON ?? null;
  }

  /** Starts an element that has `load-user-config`. Returns `null` if it has started already or starts by itself. */
  initialize(config?: Partial<ModelerConfig>): null | undefined {
    if (!this.#isLazy || this.#config) return null;
    this.#start({ ...this.defaultConfig, ...config });
    return undefined;
  }

  populateEndpoints(endpoints?: Omit<Endpoints, "headers"> | null): void {
    if (!this.#modeler) return;
    const { validateProcessModel, convertJsonToBPMNXml, importProcessModelXml } = endpoints ?? {};
    const given = Object.entries({ validateProcessModel, convertJsonToBPMNXml, importProcessModelXml });
    this.#modeler.endpoints = {
      ...this.#modeler.endpoints,
      ...Object.fromEntries(given.filter(([, url]) => url)),
    };
  }

  /** Opens the validation dialog with the host's issues. */
  showErrors(errors?: { validationErrors?: readonly ValidationIssue[] } | null): void {
    if (typeof errors !== "object" || errors === null) return;
    if (this.#modeler) openIssues(this.#modeler, readIssues(errors.validationErrors));
  }

  undo(): void {
    if (this.#modeler) triggerComponentEvents(this.#modeler, "undo");
  }

  redo(): void {
    if (this.#modeler) triggerComponentEvents(this.#modeler, "redo");
  }

  /** The host calls this after `load` if the model that it assigned has unsaved changes. */
  markChanged(): void {
    this.#modeler?.markChanged();
  }

  /** The host calls this after it has saved the model. */
  resetUndoRedo(): void {
    this.#modeler?.resetUndoRedo();
  }

  /** Removes all listeners from the event bus. */
  unloadProcessModel(): void {
    this.#page.eventBus.listeners = {};
  }

  /** Outlines an element of the shadow tree and brings it into view. */
  selectStencil(id: string): void {
    this.#removeOutline?.();
    const resourceId = /^svg-(.*)/s.exec(id)?.[1];
    const element = (resourceId && this.revealShape(resourceId)) || this.#root.getElementById(id);
    this.#removeOutline =
      resourceId && element ? this.decorateShape(resourceId, ({ root }) => outline(root)) : outline(element);
    element?.scrollIntoView({ block: "nearest", inline: "nearest" });
  }

  /** Brings a shape into view and returns its group. In a large model that is in the page only while near the view. */
  revealShape(resourceId: string): SVGGElement | undefined {
    const editor = this.#modeler?.getEditor();
    const shape = editor?.diagram.shapes.find(resourceId);
    return shape && editor?.view.reveal(shape);
  }

  /** Scrolls a shape into the middle, at the present zoom. With `ifNeeded`, one that is wholly in view stays. */
  centerShape(resourceId: string, { ifNeeded = false } = {}): void {
    const editor = this.#modeler?.getEditor();
    const shape = editor?.diagram.shapes.find(resourceId);
    if (!editor || !shape) return;
    if (ifNeeded) editor.view.scrollTo(shape);
    else editor.view.center(shape.absoluteBounds.center);
  }

  /**
   * Marks a shape whenever it is drawn, until the returned function is called or another model is opened. It works
   * from the `load` event on.
   */
  decorateShape(resourceId: string, decorator: Decorator): () => void {
    return this.#modeler?.getEditor()?.view.decorate(resourceId, decorator) ?? (() => {});
  }

  /** @param provider gives a list of { id, display_name, name }, or a promise of one */
  registerNameSpaceProvider(provider?: () => unknown): () => unknown {
    return this.registerProvider("getNameSpacesFn", provider);
  }

  /** Gives the reference pickers their lists of processes, cases and decision tables. */
  registerModelRepository(repository: ModelRepository): void {
    this.registerProvider("getModelRepository", () => repository);
  }

  /**
   * `undefined` before the start and while the element is detached.
   * @internal
   */
  protected get modeler(): Modeler | undefined {
    return this.#modeler;
  }

  /** @internal */
  protected registerProvider<Provider extends (...values: never[]) => unknown>(
    name: string,
    provider: Provider = (() => undefined) as unknown as Provider,
  ): Provider {
    this.pageGlobals.set(name, provider);
    return provider;
  }

  /** Throws if the host's palette is faulty; the host can then start again with another one. */
  #start(config: ModelerConfig): void {
    this.#modeler = new Modeler({
      kind: this.#kind,
      config,
      root: this.#root,
      page: this.#page,
      pageGlobals: this.pageGlobals,
      isStandalone: this.standalone,
      hostShowsErrors: this.getAttribute("vscode") === "true",
    });
    this.#config = config;
    this.#root.querySelector("link")?.remove();
    if (config.customCSSURL) this.#root.append(stylesheetLink(config.customCSSURL));
    this.#isModelNew = true;
    drawOnPaper(this.#paper, this.#modeler);
    this.#schedule();
  }

  /** Deferred, so that a host can assign a model and add listeners right after the start. */
  #schedule(): void {
    this.#timer ??= setTimeout(() => {
      this.#timer = undefined;
      const modeler = this.#modeler;
      if (!modeler) return;
      this.#view ??= createRoot(this.#container);
      flushSync(() => this.#view?.render(createElement(ModelerView, { modeler })));
      flushSync(() => this.#openModel());
      if (modeler.getEditor()) modeler.announceLoad();
      if (this.#isModelChanged) modeler.markChanged();
      this.#isModelChanged = false;
    });
  }

  /** Turns the shadow root's events, which don't leave it, into the element's `load` and `change`. */
  #relayEvents(): void {
    this.#root.addEventListener("modelerLoaded", () =>
      this.dispatchEvent(new Event("load", { bubbles: true })),
    );
    this.#root.addEventListener("modelChange", (event) => {
      const { isInitialState } = (event as CustomEvent<{ isInitialState: boolean }>).detail;
      this.dispatchEvent(Object.assign(new Event("change", { bubbles: true }), { data: { isInitialState } }));
    });
  }

  #openModel(): void {
    if (!this.#isModelNew) return;
    this.#isModelNew = false;
    this.#modeler?.show(this.#model ?? this.#kind.startModel);
    this.#model = undefined;
  }

  /** Keeps the model, so that the host can still read it and a reattached element reopens it. */
  #stop(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    if (!this.#modeler) return;
    this.#model = this.processModelJSON;
    this.#isModelChanged ||= this.#modeler.hasUnsavedChanges();
    this.#view?.unmount();
    this.#view = undefined;
    this.#modeler.dispose();
    this.#modeler = undefined;
  }

  /** A model assigned before the tag was defined is an own property that shadows the accessor. */
  #upgradeModelProperty(): void {
    if (!Object.hasOwn(this, "processModelJSON")) return;
    const model: unknown = this.processModelJSON;
    Reflect.deleteProperty(this, "processModelJSON");
    this.processModelJSON = model;
  }
}

/** Overrides for an eager start in standalone mode. */
const standaloneConfig: Partial<ModelerConfig> = {
  showExport: true,
  showImport: true,
  showValidation: true,
  showTargetNameSpaceAsDropdown: false,
  showAclDropdown: false,
};

/** @returns takes the outline away */
function outline(element: ElementCSSInlineStyle | null): () => void {
  element?.style.setProperty("outline", "2px solid red");
  return () => element?.style.removeProperty("outline");
}

function stylesheetLink(url: string): HTMLLinkElement {
  const link = document.createElement("link");
  link.type = "text/css";
  link.rel = "stylesheet";
  link.href = url;
  return link;
}
