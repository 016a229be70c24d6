import type { EditorVariant, PropertyEditor } from "#modelers/frame";
import { readRows } from "../lists/stored-list.ts";
import { eventListeners } from "./event-listeners-popup.tsx";
import { plainLifecyclePopup } from "./lifecycle-listeners.tsx";
import { executionListeners, stateListeners, taskListeners } from "./listener-kinds.ts";
import { type ListenersPopup, listenersPopup } from "./listeners-popup.tsx";

const className = "execution-listeners-popup shape-control-modal";

export function listenerEditors(variant: EditorVariant): PropertyEditor[] {
  const { lifecycleListeners } = variant;
  const lifecyclePopup = lifecycleListeners && popupByMember(lifecycleListeners.scriptClass);
  return [
    {
      type: "task-listeners",
      ...listenersPopup(taskListeners, "properties-listeners-popup shape-control-modal"),
    },
    { type: "execution-listeners", ...(lifecyclePopup ?? listenersPopup(executionListeners, className)) },
    { type: "plan-item-lifecycle-listeners", ...(lifecyclePopup ?? plainLifecyclePopup) },
    eventListeners(variant),
  ];
}

/** Edits lifecycle listeners, unless the value holds execution listeners instead: saving would wipe those. */
function popupByMember(scriptClass: string): ListenersPopup {
  const kinds = [stateListeners(scriptClass), { ...executionListeners, scriptClass }] as const;
  const [lifecycle, execution] = [listenersPopup(kinds[0], className), listenersPopup(kinds[1], className)];
  const popupFor = (value: unknown) => {
    const [isLifecycleEmpty, isExecutionEmpty] = kinds.map(
      ({ member }) => readRows(value, member)?.length === 0,
    );
    return isLifecycleEmpty && !isExecutionEmpty ? execution : lifecycle;
  };
  return {
    display: (value) => popupFor(value).display(value),
    edit: { place: "popup", popup: (props) => popupFor(props.entry.value).edit.popup(props) },
  };
}
