import { readLatestModels } from "#perspectives/process/models";
import { ConfirmationDialog, openDialog } from "#shell/widgets";
import { decisionKind } from "./decision-kind.ts";

/**
 * The tables that a diagram's decisions can refer to; none if they can't be loaded and the user doesn't try again. A
 * decision stores the id of its entry, and the service reads that as a key.
 */
export async function loadTables(): Promise<{ id: string; name: string; display_name: string }[]> {
  const models = await readLatestModels(decisionKind, "&sort=name&order=asc", { quiet: true });
  if (!models.ok) return (await mayTryAgain(models.reason)) ? loadTables() : [];
  return models.data
    .filter(({ kind }) => kind !== "diagram")
    .map(({ key, name }) => ({ id: key, name, display_name: name }));
}

/** The modeler asks for its list only once, so a failure is settled here. */
const mayTryAgain = (reason: string): Promise<boolean> =>
  new Promise((resolve) =>
    openDialog((onClose) => (
      <ConfirmationDialog
        dialogOpen
        title="Load the decision tables"
        buttonCaption="Try again"
        onDialogClose={(confirmed) => {
          onClose();
          resolve(confirmed);
        }}
      >
        The decision tables could not be loaded, so the diagram has none to refer to. {reason}
      </ConfirmationDialog>
    )),
  );
