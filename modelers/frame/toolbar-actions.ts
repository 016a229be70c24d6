import { busEvents } from "./event-bus.ts";
import type { Modeler } from "./modeler.ts";
import { type ActionServices, executeFunctionByName } from "./page-namespace.ts";
import { changeRoute } from "./popups/unsaved-changes.tsx";
import { commandIdOf, type ToolbarItem } from "./toolbar-config.ts";

/** Runs the item's action by its name, so that a host's replacement counts, and announces the click on the bus. */
export function toolbarButtonClicked(modeler: Modeler, toolbarItem: ToolbarItem): void {
  runAction(modeler, toolbarItem, { editorManager: modeler });
  const type = busEvents.EVENT_TYPE_TOOLBAR_BUTTON_CLICKED;
  modeler.page.eventBus.dispatch(type, { type, toolbarItem });
}

export function toolbarSecondaryButtonClicked(modeler: Modeler, item: ToolbarItem): void {
  const location = { path: (route: string) => changeRoute(modeler, route) };
  runAction(modeler, item, { editorManager: modeler, location });
}

/** A host's undo or redo request. It runs even if the button is hidden. */
export function triggerComponentEvents(modeler: Modeler, action: "undo" | "redo"): void {
  const item = modeler.page.TOOLBAR_CONFIG.items.find((each) => commandIdOf(each) === action);
  if (item) toolbarButtonClicked(modeler, item);
}

function runAction({ page }: Modeler, { action }: ToolbarItem, services: ActionServices): void {
  if (action) executeFunctionByName(action, page, services);
}
