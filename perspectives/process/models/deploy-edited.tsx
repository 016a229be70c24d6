import type { ReactNode } from "react";
import type { JsonRecord } from "#base/json";
import { ConfirmationDialog, openDialog } from "#shell/widgets";
import { type ModelKind, type ModelVersion, nameVersion } from "./model-kind.ts";
import { deployModel, type ModelList } from "./model-list.ts";
import { findModel } from "./model-requests.ts";

interface Opened extends Pick<ModelVersion, "deploymentSpace" | "sourceType"> {
  /** The version that was opened; null for a model that isn't stored yet. */
  id: string | null;
}

/**
 * Stores an edited model as `deployModel` does. If the latest version of its key isn't the one that was opened, someone
 * has saved another in the meantime, or the key belongs to another model.
 * @param mayReplace decides about that version. If it declines, nothing is stored and the result is null
 */
export async function deployEdited(
  kind: ModelKind,
  list: ModelList,
  opened: Opened,
  model: JsonRecord,
  mayReplace: (latest: ModelVersion) => Promise<boolean>,
) {
  const latest = await findModel(kind, kind.keyOf(model), true);
  if (!latest.ok) return latest;
  if (latest.data && latest.data.id !== opened.id && !(await mayReplace(latest.data))) return null;
  return deployModel(kind, list, opened, model);
}

const describe = (latest: ModelVersion): string =>
  `The latest model with the key ${latest.key}, ${nameVersion(latest)}, isn't the one that you opened.`;

interface ReplacementDialogProps {
  latest: ModelVersion;
  onClose(isConfirmed: boolean): void;
  /** Says why the model would be replaced. */
  children: ReactNode;
}

export const ReplacementDialog = ({ latest, onClose, children }: ReplacementDialogProps) => (
  <ConfirmationDialog
    dialogOpen
    title={`Replace ${latest.name}`}
    buttonCaption="Replace"
    onDialogClose={onClose}
  >
    {children} Your model would replace it as the latest version.
  </ConfirmationDialog>
);

export const confirmReplacement = (latest: ModelVersion): Promise<boolean> =>
  new Promise((resolve) =>
    openDialog((close) => (
      <ReplacementDialog
        latest={latest}
        onClose={(isConfirmed) => {
          close();
          resolve(isConfirmed);
        }}
      >
        {describe(latest)}
      </ReplacementDialog>
    )),
  );

/** For places that can't ask. Rejects with the reason. */
export async function refuseReplacement(latest: ModelVersion): Promise<never> {
  throw new Error(`${describe(latest)} To replace it, deploy the model from the bar above.`);
}
