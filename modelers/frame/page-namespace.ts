/*
 * Builds the object through which a host page and the modelers of one kind share configuration,
 * service URLs, toolbar actions and an event bus. The toolbar actions and the enabled checks look
 * up `editorManager` on that object only when they are called, so they follow whichever modeler
 * opened a model last. A modeler writes itself there on opening a model and clears the entry on
 * disposal if it is still its own. Host code can also reach the object's functions by dotted name.
 */
import { readRecord } from "#base/json";
import type { BaseModelData } from "./editor-manager.ts";
import { busEvents, createEventBus, type EventBus } from "./event-bus.ts";
import { contextRoot, defaultPaths } from "./exchange/service-paths.ts";
import { type ModelRepository, restModelRepository, type StencilSetEntry } from "./model-repository.ts";
import type { Modeler } from "./modeler.ts";
import type { ModelerKind } from "./modeler-kind.ts";
import { createToolbarItems, separatorAction, type ToolbarItem, toolCommandIds } from "./toolbar-config.ts";

/** The argument of a toolbar action. */
export interface ActionServices {
  readonly editorManager?: Modeler | undefined;
  /** Only secondary buttons get it. */
  readonly location?: { path(route: string): void };
}

/** The page global, such as `WORKFLOW`, that all modelers of one kind share with their host. */
export interface PageNamespace {
  readonly CONFIG: object;
  readonly UI_CONFIG: object;
  readonly HEADER_CONFIG: object;
  readonly URL: Readonly<Record<string, (modelId: string) => string>> & { putModel(modelId: string): string };
  readonly APP_URL: {
    getFormModelUrl(formId: string): string;
    getFormModelValuesUrl(query: string): string;
    getEditorUsersUrl(): string;
    getEditorGroupsUrl(): string;
    getModelsUrl(query?: string): string;
    getCaseModelsUrl(query: string): string;
    getDecisionTableModelsUrl(): string;
  };
  readonly TOOLBAR: {
    readonly ACTIONS: Record<string, (services?: ActionServices) => void> & {
      navigateToProcess(processId: string): void;
    };
  };
  readonly TOOLBAR_CONFIG: { items: ToolbarItem[]; secondaryItems: ToolbarItem[] };
  readonly eventBus: EventBus;
  /** The models that the user has left for a model they refer to, oldest first. */
  readonly editorHistory: object[];
  /** For `registerModelRepository`. */
  restModelRepository(
    modelData: BaseModelData,
    decisionTableStencilSets?: readonly StencilSetEntry[],
  ): ModelRepository;
  /** The modeler that opened a model last. Actions called without services use it. */
  editorManager: Modeler | undefined;
}

export function createPageNamespace({ namespace: name, separators }: ModelerKind): PageNamespace {
  const eventBus = createEventBus();
  const root = contextRoot();
  const paths = defaultPaths();
  // Loading and saving share this path, since both `getModel` and `putModel` point to it.
  const modelPath = (modelId: string) => `${root}/app/rest/models/${modelId}/editor/json`;
  const lookupPaths = {
    getEditorUsersUrl: () => `${root}/rest/editor-users`,
    getEditorGroupsUrl: () => `${root}/rest/editor-groups`,
  };
  // Each action prefers the modeler passed in its services and otherwise takes the page's current
  // one; with neither, it does nothing. `page` is declared further down, which works because these
  // functions run only after it has been assigned.
  const commandActions = Object.fromEntries(
    toolCommandIds.map((id) => [
      id,
      (services?: ActionServices) => (services?.editorManager ?? page.editorManager)?.run(id),
    ]),
  );
  // Only announces the wish on the bus: opening the process is up to a listener. The canvas gets
  // here through `page.TOOLBAR.ACTIONS` at call time, so an action that a host puts in its place
  // takes effect.
  const navigateToProcess = (processId: string) => {
    const type = busEvents.EVENT_TYPE_NAVIGATE_TO_PROCESS;
    eventBus.dispatch(type, { type, processId });
  };
  const page: PageNamespace = {
    CONFIG: { onPremise: true, contextRoot: root, webContextRoot: root, datesLocalization: false },
    UI_CONFIG: { showRemovedProperties: false },
    HEADER_CONFIG: {
      showAppTitle: false,
      showHeaderMenu: false,
      showMainNavigation: false,
      showPageHeader: false,
    },
    URL: {
      getModel: modelPath,
      putModel: modelPath,
      getStencilSet: () => `${root}/app/stencil-sets/editor`,
      // The member's name depends on the namespace: "WORKFLOW" gives "W" plus "orkflow", hence
      // `getWorkflowConversionService`.
      [`get${name.charAt(0)}${name.slice(1).toLowerCase()}ConversionService`]: () => paths.conversion,
      getImportProcessModelTextUrl: () => paths.textImport,
      validateModel: () => paths.validation,
      getImageUrl: (imageId) => `${root}/rest/image/${imageId}`,
      ...lookupPaths,
      getAboutInfoUrl: () => `${root}/rest/about-info`,
    },
    APP_URL: {
      getFormModelUrl: (formId) => `${root}/app/rest/form-models/${encodeURIComponent(formId)}`,
      // Adds the question mark itself, unlike the model lists below, whose callers must include it
      // in `query`.
      getFormModelValuesUrl: (query) => `${root}/app/rest/form-models/values?${query}`,
      ...lookupPaths,
      getModelsUrl: (query = "") => `${root}/app/rest/models${query}`,
      getCaseModelsUrl: (query) => `${root}/app/rest/case-models${query}`,
      getDecisionTableModelsUrl: () => `${root}/app/rest/decision-table-models`,
    },
    TOOLBAR: {
      ACTIONS: Object.assign(commandActions, { closeEditor, navigateToProcess, [separatorAction]() {} }),
    },
    TOOLBAR_CONFIG: {
      items: createToolbarItems(name, separators, (id) => page.editorManager?.canRun(id) ?? false),
      secondaryItems: [],
    },
    eventBus,
    editorHistory: [],
    // Calls the imported function of the same name, not this member, and supplies the page so that
    // hosts needn't pass it.
    restModelRepository: (modelData, stencilSets) => restModelRepository(page, modelData, stencilSets),
    editorManager: undefined,
  };
  return page;
}

/** Calls the function that a dotted name denotes. The name's first segment stands for `context`. */
export function executeFunctionByName(name: string, context: object, ...values: readonly unknown[]): unknown {
  // For "WORKFLOW.TOOLBAR.ACTIONS.closeEditor", the path is `TOOLBAR`, `ACTIONS`, `closeEditor`:
  // the first two lead from `context` to the owner, the last names the function.
  const path = name.split(".").slice(1);
  const owner = path.slice(0, -1).reduce((parent, key) => readRecord(parent[key]), readRecord(context));
  const action = owner[path.at(-1) ?? ""];
  if (typeof action !== "function") throw new TypeError(`${name} is not a function.`);
  // The owner is passed as `this`, as in an ordinary method call.
  return action.apply(owner, values);
}

/** Goes to the host's list of models. */
function closeEditor({ editorManager, location }: ActionServices = {}): void {
  // Without a location nothing happens. Without a modeler the route is "/processes", as there is
  // no fallback to the page's current one.
  location?.path(
    editorManager?.getStencilData().namespace.includes("cmmn1.1") ? "/casemodels" : "/processes",
  );
}
