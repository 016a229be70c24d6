import type { PropertyEditor } from "#modelers/frame";
import { eventListeners } from "./event-listeners-popup.tsx";
import { lifecycleListeners } from "./lifecycle-listeners.tsx";
import { executionListeners, taskListeners } from "./listener-kinds.ts";
import { listenersPopup } from "./listeners-popup.tsx";

export const listenerEditors: readonly PropertyEditor[] = [
  { type: "task-listeners", ...listenersPopup(taskListeners, "properties-listeners-popup") },
  { type: "execution-listeners", ...listenersPopup(executionListeners, "execution-listeners-popup") },
  eventListeners,
  lifecycleListeners,
];
