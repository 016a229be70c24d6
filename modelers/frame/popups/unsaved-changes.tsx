import { Dialog } from "#modelers/kit";
import type { Modeler } from "../modeler.ts";

/** Goes to a hash route of the host page. With unsaved changes, the user has to confirm first. */
export function changeRoute(modeler: Modeler, route: string): void {
  const leave = () => {
    modeler.closeDialog();
    location.hash = route;
  };
  if (!modeler.hasUnsavedChanges()) {
    leave();
    return;
  }
  modeler.openDialog(
    <Dialog
      title="Discard changes"
      size="small"
      action="Discard"
      onAction={leave}
      onClose={() => modeler.closeDialog()}
    >
      <p>The model has unsaved changes. To keep them, cancel and save it first.</p>
    </Dialog>,
  );
}
