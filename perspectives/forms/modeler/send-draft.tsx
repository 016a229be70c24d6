import { formatDateTimes } from "#base/date";
import { callForms, wholeList } from "#content/forms";
import type { FormMetadata, SaveFormParameters } from "#forms/client";
import { notify } from "#shell/context";
import { askToConfirm } from "#shell/widgets";

/**
 * Saves or publishes a draft. If the service has a newer version, or has the form no more, the user decides whether the
 * draft takes its place. False if the draft stays unsaved; a failure was shown.
 */
export async function sendDraft(
  operation: "saveForm" | "publishForm",
  localReference: string,
): Promise<boolean> {
  const sent = await callForms(operation, { localReference }, { quiet: true });
  if (sent.ok) return true;
  const save = async (options: Omit<SaveFormParameters, "localReference">): Promise<boolean> => {
    const saved = await callForms("saveForm", { localReference, ...options });
    return saved.ok && (operation === "saveForm" || (await callForms(operation, { localReference })).ok);
  };
  const newer = await callForms("findNewerForm", { localReference }, { quiet: true });
  if (newer.ok && newer.data)
    return (
      (await confirmReplaceSaved(newer.data)) && save({ replacedUpdateTime: newer.data.version.updateTime })
    );
  const deleted = newer.ok ? undefined : await findDeleted(localReference);
  if (deleted !== undefined) return (await confirmSaveAsNew(deleted)) && save({ asNew: true });
  notify("error", `${operation}|${sent.reason}`);
  return false;
}

/** The name of a draft whose form the service has had, and lists no more. */
async function findDeleted(localReference: string): Promise<string | undefined> {
  const draft = await callForms("getForm", { localReference }, { quiet: true });
  const listed = await callForms("listRemoteForms", { size: wholeList }, { quiet: true });
  if (!draft.ok || !listed.ok) return undefined;
  const { id, name } = draft.data.data;
  return id && listed.data.forms.every((form) => form.id !== id) ? name : undefined;
}

const confirmSaveAsNew = (name: string): Promise<boolean> =>
  askToConfirm({
    title: `Save ${name} as a new form`,
    verb: "Save",
    content: <p>It was deleted after you opened it. If you cancel, your draft is kept.</p>,
  });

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
