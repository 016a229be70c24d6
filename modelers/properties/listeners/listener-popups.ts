/*
 * Builds the popups of four listener properties for a host's variant. With `lifecycleListeners`
 * set, one popup serves both execution and plan item listeners and chooses its form by the value
 * it is opened on. Otherwise each of the two has its own.
 */
import type { EditorVariant, PopupEdit, PropertyPopup } from "#modelers/frame";
import { planItemList } from "../stored-lists.ts";
import { eventListeners } from "./event-listeners-popup.tsx";
import { plainLifecyclePopup } from "./lifecycle-listeners.tsx";
import { executionListeners, stateListeners, taskListeners } from "./listener-kinds.ts";
import { listenersPopup } from "./listeners-popup.tsx";

const className = "execution-listeners-popup shape-control-modal";

export function listenerPopups(variant: EditorVariant): PropertyPopup[] {
  const { lifecycleListeners } = variant;
  // Undefined without `lifecycleListeners`: then `??` falls back to the plain execution popup, and
  // spreading it over `plainLifecyclePopup` changes nothing.
  const planItemPopup = lifecycleListeners && popupByList(lifecycleListeners.scriptClass);
  return [
    {
      type: "task-listeners",
      ...listenersPopup(taskListeners, "properties-listeners-popup shape-control-modal"),
    },
    { type: "execution-listeners", ...(planItemPopup ?? listenersPopup(executionListeners, className)) },
    { ...plainLifecyclePopup, ...planItemPopup },
    eventListeners(variant),
  ];
}

/** Edits lifecycle listeners, unless the value holds execution listeners instead: saving would wipe those. */
function popupByList(scriptClass: string): PopupEdit {
  // The second form keeps the events "start", "end" and "take" but runs scripts with the class
  // given for plan items. The keys have to match the answers of `planItemList`, which select
  // between them.
  const popups = {
    "plan-item-lifecycle-listeners": listenersPopup(stateListeners(scriptClass), className),
    "execution-listeners": listenersPopup({ ...executionListeners, scriptClass }, className),
  };
  return { place: "popup", popup: (props) => popups[planItemList(props.entry.value)].popup(props) };
}
