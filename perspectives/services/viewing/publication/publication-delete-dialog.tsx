/*
 * Prepares the API calls that remove a publication, lists them, and runs them one after another
 * when the user confirms. If the document is known, `prepareSteps` also finds the renditions that
 * keep the publication's id; otherwise `prepareListed` first fetches the whole record. The steps
 * and their statuses live in the data of `useLoad`, so the list shows the progress and a second
 * attempt knows what is done.
 */
import { Box } from "@mui/material";
import type { Result } from "#base/result";
import { mapResult } from "#base/result";
import { contentChanged } from "#content/objects";
import type { ApiCallStep } from "#content/publications";
import { fetchPublication, type Publication, prepareCleanUp, runCleanUpStep } from "#content/publications";
import { listRenditions, renditionPath } from "#content/renditions";
import { notify } from "#shell/context";
import { DeletionDialog, type Ending, LoadStatus, type RunningDialog, Tag, useLoad } from "#shell/widgets";
import type { ProviderState } from "./publication-provider.ts";
import { isViewerRendition, readViewerRendition } from "./viewer-data.ts";

interface PublicationDeleteDialogProps {
  publication: Publication;
  /** The document that it shows, where that is known. */
  of?: Pick<ProviderState, "docObject" | "markupId" | "cssVersion">;
  /**
   * Called only after every step has succeeded, just before the dialog closes.
   */
  outDeleteSuccess(): void;
  onClose(): void;
}

/** Lists what goes with a publication, and deletes it step by step. A second attempt starts at the step that failed. */
export function PublicationDeleteDialog({
  publication,
  of,
  outDeleteSuccess,
  onClose,
}: PublicationDeleteDialogProps) {
  const load = useLoad(publication.id, (signal) =>
    of ? prepareSteps(publication, of, signal) : prepareListed(publication, signal),
  );

  async function onDelete({ signal, stay, close }: RunningDialog): Promise<Ending> {
    // Without a prepared list nothing may be deleted, so the dialog just stays open.
    if (!load.data) return stay();
    // `load.data` in this closure stays the array of the render that started the run, so progress
    // is kept in a variable of its own.
    let steps = load.data;
    // Walks the original array while `steps` is replaced. The indexes still fit, because `with`
    // keeps length and order.
    for (const [index, step] of steps.entries()) {
      // If the second of three steps failed, the first is "done" and is skipped, and the run
      // resumes at index 1.
      if (step.status === "done") continue;
      // Checked between steps only: a step that has begun isn't given the signal and runs to its
      // end. A cancel during the last step therefore comes too late, and the deletion completes.
      // Lists are told of the change because some parts may be gone already.
      if (signal.aborted) {
        const deleted = steps.filter(({ status }) => status === "done").map(({ label }) => label);
        contentChanged();
        notify("success", `Deleted before you canceled: ${deleted.join(", ")}.`);
        return stay();
      }
      const sent = await runCleanUpStep(step);
      steps = steps.with(index, sent);
      // Stored before the check for an error, so that the list also shows the reason of the step
      // that failed.
      load.set(steps);
      if (sent.status === "error") return stay();
    }
    contentChanged();
    outDeleteSuccess();
    return close();
  }

  return (
    <DeletionDialog title="Delete publication" onDelete={onDelete} onClose={onClose}>
      <p>
        {of
          ? `The document ${of.docObject.name} stays.`
          : `If the library has ${publication.source.name}, it stays there.`}{" "}
        This is deleted permanently:
      </p>
      <LoadStatus load={load} name="parts of the publication" skeleton />
      <Box component="ul" sx={{ m: 0, pl: "20px", lineHeight: "24px" }}>
        {load.data?.map(({ url, label, status, err }) => (
          <li key={url}>
            {label} {status === "done" && <Tag tone="done">Deleted</Tag>}
            {err && <Tag tone="failed">Failed</Tag>} {err?.reason}
          </li>
        ))}
      </Box>
    </DeletionDialog>
  );
}

/** A rendition that kept the publication's record would go on showing it. */
async function prepareSteps(
  publication: Publication,
  { docObject, markupId, cssVersion }: NonNullable<PublicationDeleteDialogProps["of"]>,
  signal: AbortSignal,
): Promise<Result<ApiCallStep[]>> {
  // If the renditions can't be listed, no steps are offered at all, rather than a list that might
  // leave one out.
  const renditions = await listRenditions(docObject, signal);
  if (!renditions.ok) return renditions;
  const ofRenditions: ApiCallStep[] = [];
  for (const rendition of renditions.data.filter(isViewerRendition)) {
    // Only a rendition that demonstrably keeps this id is deleted. One that can't be read, or that
    // keeps another publication, is left alone.
    const kept = await readViewerRendition(rendition, signal);
    if (kept.ok && kept.data === publication.id)
      ofRenditions.push({
        label: `Rendition ${rendition.name}`,
        method: "DELETE",
        url: renditionPath(docObject, rendition),
      });
  }
  const steps = await prepareCleanUp(publication, markupId, signal, cssVersion);
  // The renditions go first. If a later step fails, none of them is left pointing at a publication
  // that is partly deleted.
  return mapResult(steps, (others) => [...ofRenditions, ...others]);
}

/** A list leaves out where the files of its publications are. */
async function prepareListed({ id }: Publication, signal: AbortSignal): Promise<Result<ApiCallStep[]>> {
  const whole = await fetchPublication(id, { signal });
  return whole.ok ? prepareCleanUp(whole.data, "", signal) : whole;
}
