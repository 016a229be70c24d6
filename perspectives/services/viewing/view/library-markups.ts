import type { ContentObject } from "#content/objects";
import { markupsPath, markupsQuery, readMarkups } from "#content/publications";
import { dismissNotification, notify, useNotification } from "#shell/context";
import { expectJson, request, serviceRequest } from "#shell/net";
import { openPanel } from "#shell/perspective";
import { PublicationProvider } from "../publication/publication-provider.ts";

/**
 * Says so, until `signal` aborts, when a document that is rendered from its file has markups in the library, which may
 * redact it. They are kept apart from those that are made here.
 */
export async function reportLibraryMarkups(object: ContentObject, signal: AbortSignal): Promise<void> {
  const provider = new PublicationProvider(object, { loadFirstPub: true }, signal);
  await provider.find();
  const { publication, markupId } = provider.store.getState();
  if (!publication || signal.aborted) return;
  const query = serviceRequest("post", markupsPath, {
    data: markupsQuery(markupId || publication.id),
    signal,
  });
  const found = await request(query, expectJson(readMarkups), { quiet: true });
  if (signal.aborted || !found.ok || found.data.every(({ deleted }) => deleted)) return;
  notify("warning", "This document has markups in the library. They don't show here.", {
    label: "Open in the library",
    run: () => openPanel("viewDocument", { object }),
  });
  const { current } = useNotification.getState();
  signal.addEventListener("abort", () => {
    if (useNotification.getState().current === current) dismissNotification();
  });
}
