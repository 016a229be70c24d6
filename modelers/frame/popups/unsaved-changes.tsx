import { Dialog } from "#modelers/kit";
import type { Modeler } from "../modeler.ts";

const isRoute = (hash: string) => hash.startsWith("#/");

/** Holds the page back when it is about to leave a hash route or go to one, as long as the modeler has unsaved changes. */
export function guardRoute(modeler: Modeler): void {
  const check = (event: NavigateEvent) => {
    const { hash } = new URL(event.destination.url);
    const changesRoute = event.hashChange && (isRoute(hash) || isRoute(location.hash));
    if (!changesRoute || !event.cancelable || event.defaultPrevented || modeler.ignoreChanges) return;
    // A hidden modeler couldn't ask.
    if (!modeler.canvasArea.checkVisibility() || !modeler.hasUnsavedChanges()) return;
    event.preventDefault();
    changeRoute(modeler, hash.slice(1));
  };
  // Older browsers can't hold a page back.
  if ("navigation" in window) navigation.addEventListener("navigate", check, { signal: modeler.signal });
}

/** Goes to a hash route of the host page. With unsaved changes, the user has to confirm first. */
export function changeRoute(modeler: Modeler, route: string): void {
  const leave = () => {
    modeler.closeNotice();
    modeler.ignoreChanges = true;
    location.hash = route;
  };
  if (!modeler.hasUnsavedChanges()) {
    leave();
    return;
  }
  modeler.openNotice(
    <Dialog
      title="Discard changes"
      size="small"
      action="Discard"
      onAction={leave}
      onClose={() => modeler.closeNotice()}
    >
      <p>The model has unsaved changes. To keep them, cancel and save it first.</p>
    </Dialog>,
  );
}
