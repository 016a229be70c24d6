import { createElement } from "react";
import { flushSync } from "react-dom";
import { createRoot, type Root } from "react-dom/client";
import type { DiagramJson } from "#diagram/shapes";
import type { StencilSetJson } from "#diagram/stencilsets";
import { createStyleSheet, fontFaces } from "#modelers/kit";
import { openIssues } from "./exchange/exchange-commands.tsx";
import { readIssues, type ValidationIssue } from "./exchange/validation-issue.ts";
import { Modeler } from "./modeler.ts";
import type { Endpoints, ModelerConfig } from "./modeler-config.ts";
import type { ModelerKind } from "./modeler-kind.ts";
import { PageGlobals } from "./page-globals.ts";
import type { PageNamespace } from "./page-namespace.ts";
import panelRules from "./panel/panel.css?inline";
import frameRules from "./view/frame.css?inline";
import { ModelerView } from "./view/modeler-view.tsx";

const styleSheet = createStyleSheet(frameRules, panelRules);

/** The element that hosts place, configure and hand a model to. Each kind of modeler has its own tag. */
export abstract class ModelerElement extends HTMLElement {
  static readonly observedAttributes = ["standalone"];

  readonly defaultConfig: ModelerConfig;
  readonly defaultModel: DiagramJson;
  /** The host's own value; the modeler has no use for it. */
  context: unknown;
  /** Under names that hosts and property editors know. */
  protected readonly pageGlobals = new PageGlobals();
  readonly #kind: ModelerKind;
  readonly #page: PageNamespace;
  readonly #root = this.attachShadow({ mode: "open" });
  readonly #area = document.createElement("div");
  #isLazy = false;
  /** Set once the modeler was started, also while the element is out of the page. */
  #config: ModelerConfig | undefined;
  #modeler: Modeler | undefined;
  #view: Root | undefined;
  #model: unknown;
  #isModelNew = false;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #marked: HTMLElement | SVGElement | null = null;

  constructor(kind: ModelerKind, page: PageNamespace) {
    super();
    this.#kind = kind;
    this.#page = page;
    this.defaultConfig = { ...kind.defaultConfig };
    this.defaultModel = structuredClone(kind.defaultModel);
    this.pageGlobals.set("rootEle", this.#root);
    this.#area.id = "modeler";
    this.#area.className = "qv-modeler";
    this.#root.adoptedStyleSheets = [styleSheet];
    this.#root.append(this.#area);
    this.addEventListener("undo", () => this.#modeler?.runTool("undo"));
    this.addEventListener("redo", () => this.#modeler?.runTool("redo"));
    this.#takeEarlyModel();
  }

  connectedCallback(): void {
    this.pageGlobals.restore();
    this.append(fontFaces());
    const standalone = this.getAttribute("standalone");
    this.setAttribute("standalone", standalone === "" || standalone === "true" ? "true" : "false");
    this.#isLazy = (this.getAttribute("load-user-config") ?? "false") !== "false";
    // An element that only moves within the page goes on as it is.
    if (this.#modeler) return;
    if (this.#config) this.#start(this.#config);
    else if (!this.#isLazy) this.#start({ ...this.defaultConfig, ...(this.standalone && standaloneConfig) });
  }

  disconnectedCallback(): void {
    this.pageGlobals.withdraw();
    for (const style of this.querySelectorAll(":scope > style")) style.remove();
    queueMicrotask(() => this.isConnected || this.#end());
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

  /** Nothing before the modeler has started. */
  get processModelJSON(): DiagramJson | null {
    if (!this.#modeler) return this.#config ? (this.#model as DiagramJson) : null;
    this.#openModel();
    return this.#modeler.toJson();
  }

  set processModelJSON(model: unknown) {
    this.#model = model;
    this.#isModelNew = true;
    if (this.#modeler) this.#schedule();
  }

  /** The host's own stencil set. */
  get paletteJSON(): StencilSetJson | null {
    return this.#config?.customPaletteJSON ?? null;
  }

  /** Starts a modeler that waits for its configuration; works once. */
  initialize(config?: Partial<ModelerConfig>): null | undefined {
    if (!this.#isLazy || this.#config) return null;
    this.#start({ ...this.defaultConfig, ...config });
    return undefined;
  }

  populateEndpoints(endpoints: Omit<Endpoints, "headers">): void {
    if (!this.#modeler) return;
    const { validateProcessModel, convertJsonToBPMNXml, importProcessModelXml } = endpoints;
    const given = Object.entries({ validateProcessModel, convertJsonToBPMNXml, importProcessModelXml });
    this.#modeler.endpoints = {
      ...this.#modeler.endpoints,
      ...Object.fromEntries(given.filter(([, url]) => url)),
    };
  }

  /** Shows problems that the host knows of. */
  showErrors(errors?: { validationErrors?: readonly ValidationIssue[] }): void {
    if (typeof errors !== "object" || errors === null) return;
    if (this.#modeler) openIssues(this.#modeler, readIssues(errors.validationErrors));
  }

  /** For a host that has stored the model. */
  resetUndoRedo(): void {
    this.#modeler?.resetHistory();
    this.#page.eventBus.dispatch(this.#page.eventBus.EVENT_TYPE_UNDO_REDO_RESET, {});
  }

  /** Drops what the page listens to on the event bus. */
  unloadProcessModel(): void {
    this.#page.eventBus.listeners = {};
  }

  /** Outlines an element of the shadow tree and brings it into view. */
  selectStencil(id: string): void {
    this.#marked?.style.removeProperty("outline");
    this.#marked = this.#root.getElementById(id) as HTMLElement | SVGElement | null;
    this.#marked?.style.setProperty("outline", "2px solid red");
    this.#marked?.scrollIntoView({ block: "nearest", inline: "nearest" });
  }

  /** @param provider gives a list of { id, display_name, name }, or a promise of one */
  registerNameSpaceProvider(provider?: () => unknown): () => unknown {
    return this.registerProvider("getNameSpacesFn", provider);
  }

  protected registerProvider<Provider extends (...values: never[]) => unknown>(
    name: string,
    provider: Provider = (() => undefined) as unknown as Provider,
  ): Provider {
    this.pageGlobals.set(name, provider);
    return provider;
  }

  #start(config: ModelerConfig): void {
    this.#config = config;
    this.#modeler = new Modeler({
      kind: this.#kind,
      config,
      root: this.#root,
      page: this.#page,
      isStandalone: this.standalone,
      hostShowsErrors: this.getAttribute("vscode") === "true",
      onChange: (isInitialState) =>
        this.dispatchEvent(
          Object.assign(new Event("change", { bubbles: true }), { data: { isInitialState } }),
        ),
      onReplace: () => this.#tellLoad(),
    });
    this.#root.querySelector("link")?.remove();
    if (config.customCSSURL) this.#root.append(linkTo(config.customCSSURL));
    this.#isModelNew = true;
    this.#schedule();
  }

  /** Hosts set a model right after the start, and listen to `load` a little later. */
  #schedule(): void {
    this.#timer ??= setTimeout(() => {
      this.#timer = undefined;
      const modeler = this.#modeler;
      if (!modeler) return;
      this.#view ??= createRoot(this.#area);
      flushSync(() => this.#view?.render(createElement(ModelerView, { modeler })));
      flushSync(() => this.#openModel());
      if (modeler.editor) this.#tellLoad();
    });
  }

  /** The model stands on the canvas and can be read. */
  #tellLoad(): void {
    this.#page.eventBus.dispatch(this.#page.eventBus.EVENT_TYPE_EDITOR_LOADED, {});
    this.dispatchEvent(new Event("load", { bubbles: true }));
  }

  #openModel(): void {
    if (!this.#isModelNew) return;
    this.#isModelNew = false;
    this.#modeler?.show(this.#model ?? this.#kind.defaultModel);
    this.#model = undefined;
  }

  /** Keeps the model, for a host that still reads it and for an element that comes back. */
  #end(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    if (!this.#modeler) return;
    this.#model = this.processModelJSON;
    this.#view?.unmount();
    this.#view = undefined;
    this.#modeler.dispose();
    this.#modeler = undefined;
  }

  /** A host may have set the model before the tag was known, which hides the property of the same name. */
  #takeEarlyModel(): void {
    if (!Object.hasOwn(this, "processModelJSON")) return;
    const model: unknown = this.processModelJSON;
    Reflect.deleteProperty(this, "processModelJSON");
    this.processModelJSON = model;
  }
}

/** For a modeler that stands alone and is given no configuration. */
const standaloneConfig: Partial<ModelerConfig> = {
  showExport: true,
  showImport: true,
  showValidation: true,
  showTargetNameSpaceAsDropdown: false,
  showAclDropdown: false,
};

function linkTo(url: string): HTMLLinkElement {
  const link = document.createElement("link");
  link.type = "text/css";
  link.rel = "stylesheet";
  link.href = url;
  return link;
}
