import { busEvents, createEventBus, type EventBus } from "./event-bus.ts";
import { defaultPaths, contextRoot as readContextRoot } from "./exchange/service-paths.ts";
import { helpItem, toolbarGroups } from "./toolbar-items.ts";

/**
 * What all modelers of a kind share with the page, under the kind's name: the event bus, the commands as functions
 * that act on the diagram opened last, the toolbar's table, and the services' usual paths.
 */
export function createPageNamespace(name: string) {
  const eventBus: EventBus = createEventBus();
  const contextRoot = readContextRoot();
  const paths = defaultPaths();
  const ids = [...toolbarGroups.flat(), helpItem].map(({ id }) => id);
  const actions: Record<string, (value: string) => void> = {
    ...Object.fromEntries(ids.map((id) => [id, () => void eventBus.editor?.run(id)])),
    navigateToProcess(processId) {
      const type = busEvents.EVENT_TYPE_NAVIGATE_TO_PROCESS;
      eventBus.dispatch(type, { type, processId });
    },
  };
  const modelPath = (modelId: string) => `${contextRoot}/app/rest/models/${modelId}/editor/json`;
  return {
    CONFIG: { onPremise: true, contextRoot, webContextRoot: contextRoot, datesLocalization: false },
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
      getStencilSet: () => `${contextRoot}/app/stencil-sets/editor`,
      [`get${name.charAt(0)}${name.slice(1).toLowerCase()}ConversionService`]: () => paths.conversion,
      getImportProcessModelTextUrl: () => paths.textImport,
      validateModel: () => paths.validation,
    },
    TOOLBAR: { ACTIONS: actions },
    TOOLBAR_CONFIG: {
      items: ids.map((id) => ({
        type: "button",
        id: id === "help" ? "help-button" : id,
        action: `${name}.TOOLBAR.ACTIONS.${id}`,
      })),
      secondaryItems: [],
    },
    eventBus,
  };
}

export type PageNamespace = ReturnType<typeof createPageNamespace>;
