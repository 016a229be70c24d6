import { startTransition } from "react";
import { createRoot, type Root } from "react-dom/client";
import { newId } from "#base/id";
import { ViewerRoot } from "#viewer/layout";
import { pageGlobals, vLogger } from "#viewer/services";
import { setElement, setHandle, setOptions } from "#viewer/store";
import { resolveViewerLocale } from "#viewer/texts";
import type { ViewerEntryArguments, ViewerHandle } from "./handle.ts";
import { documentOperations, settingOperations, viewOperations } from "./operations.ts";
import { getStore, newStore } from "./viewer-store.ts";

pageGlobals.vLogger = { ...console };
pageGlobals.viewDetail ??= "cantrixView";

/** React allows one root for each element, so a later viewer takes over that of an earlier one. */
const roots = new WeakMap<Element, Root>();

/** Makes a viewer. It shows in its element once the host sets a layout, adds a document or calls `render`. */
export function ViewerEntry({
  id = "ny-view-root",
  options = {},
  isolated,
}: ViewerEntryArguments = {}): ViewerHandle {
  resolveViewerLocale(true);
  const store = (isolated ? newStore : getStore)(pageGlobals.___INITIAL_STATE__);
  const handleId = `ny-view-${newId()}`;
  let element: Element | null = null;

  /** False if the element doesn't exist. */
  function render(): boolean {
    const target = typeof id === "string" ? document.getElementById(id) : id;
    store.dispatch(setElement({ elementId: target?.id ?? `${id}` }));
    if (target !== element) unmount();
    if (!target) {
      vLogger.error(`The viewer can't show: the page has no element with the id "${id}".`);
      return false;
    }
    const root = roots.get(target) ?? createRoot(target);
    roots.set(target, root);
    element = target;
    startTransition(() => root.render(<ViewerRoot key={handleId} store={store} />));
    return true;
  }

  function unmount() {
    if (!element) return;
    const root = roots.get(element);
    roots.delete(element);
    element = null;
    root?.unmount();
  }

  store.dispatch(setOptions({ options }));
  const handle: ViewerHandle = {
    id: handleId,
    ...viewOperations(store, render, unmount),
    ...settingOperations(store),
    ...documentOperations(store, render),
  };
  store.dispatch(setHandle({ handle }));
  return handle;
}
