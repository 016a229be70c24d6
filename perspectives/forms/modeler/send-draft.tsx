import { formatDateTimes } from "#base/date";
import { callForms } from "#content/forms";
import type { FormMetadata } from "#forms/client";
import { notify } from "#shell/context";
import { askToConfirm } from "#shell/widgets";

/**
 * Saves or publishes a draft. If the service has a newer version, the user decides whether the draft replaces it. False
 * if the draft stays unsaved; a failure was shown.
 */
export async function sendDraft(
  operation: "saveForm" | "publishForm",
  localReference: string,
): Promise<boolean> {
  const sent = await callForms(operation, { localReference }, { quiet: true });
  if (sent.ok) return true;
  const newer = await callForms("findNewerForm", { localReference }, { quiet: true });
  if (!newer.ok || !newer.data) {
    notify("error", `${operation}|${sent.reason}`);
    return false;
  }
  if (!(await confirmReplaceSaved(newer.data))) return false;
  const replacedUpdateTime = newer.data.version.updateTime;
  const saved = await callForms("saveForm", { localReference, replacedUpdateTime });
  return saved.ok && (operation === "saveForm" || (await callForms(operation, { localReference })).ok);
}

const confirmReplaceSaved = ({ name, version }: FormMetadata): Promise<boolean> =>
  askToConfirm({
    title: `Replace the saved version of ${name}`,
    verb: "Replace",
    content: (
      <p>
        {version.updatedBy || "Somebody"} saved this form on {formatDateTimes(version.updateTime, false)}.
        Your draft began with an earlier version, and lacks what has changed since. If you cancel, your draft
        is kept.
      </p>
    ),
  });
