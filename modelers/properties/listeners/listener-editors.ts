/*
 * Builds the editors of four listener properties for a host's variant. With `lifecycleListeners`
 * set, execution and plan item listeners share one popup, which edits source and target states.
 * Without it, execution listeners keep their events and plan item listeners get the plain popup.
 */
import type { EditorVariant, PropertyEditor } from "#modelers/frame";
import { eventListeners } from "./event-listeners-popup.tsx";
import { plainLifecyclePopup } from "./lifecycle-listeners.tsx";
import { executionListeners, stateListeners, taskListeners } from "./listener-kinds.ts";
import { listenersPopup } from "./listeners-popup.tsx";

export function listenerEditors(variant: EditorVariant): PropertyEditor[] {
  const { lifecycleListeners } = variant;
  const executionKind = lifecycleListeners
    ? stateListeners(lifecycleListeners.scriptClass)
    : executionListeners;
  const executionPopup = listenersPopup(executionKind, "execution-listeners-popup");
  return [
    { type: "task-listeners", ...listenersPopup(taskListeners, "properties-listeners-popup") },
    { type: "execution-listeners", ...executionPopup },
    { type: "plan-item-lifecycle-listeners", ...(lifecycleListeners ? executionPopup : plainLifecyclePopup) },
    eventListeners(variant),
  ];
}
