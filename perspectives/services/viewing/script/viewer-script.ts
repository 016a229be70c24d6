import { failure, messageOf, type Result, success } from "#base/result";
import { runServiceScript } from "#perspectives/services/clients/scripts";
import { appContext } from "#shell/context";
import { platformAddresses, serviceRequest } from "#shell/net";
import type { ViewerEntryArguments, ViewerHandle } from "#viewer";

declare global {
  interface Window {
    /** When the viewer's script was last put into the page. */
    viewTime?: Date;
    /** The prefix of the viewer's events. Its script sets it. */
    viewDetail?: string;
    /** The id of the last document that was opened by its source; "" if it couldn't be. */
    pubid?: string;
  }
}

/** The viewing service's script interface. */
export type ViewerJsApi = ViewerHandle;

type Entry = (parameters: ViewerEntryArguments) => ViewerJsApi | Promise<ViewerJsApi>;

const loaderPath = "/viewer/api/v1/viewers/cantrix-view-1.x/loader";

const loadFailure = (reason: string) => failure(`KZR Viewer JS API load failed! ${reason}`);

/** Fetches the viewing service's script, runs it if its digest is listed, and makes a viewer for an element. */
export async function loadViewerScript(elementId: string, signal: AbortSignal): Promise<Result<ViewerJsApi>> {
  const { config, userName } = appContext();
  const call = serviceRequest("get", loaderPath, { isAction: true, signal });
  const run = await runServiceScript(call, config.view.viewer_script_integrity);
  if (!run.ok) return loadFailure(run.reason);
  window.viewTime = new Date();
  const { ViewerEntry } = window as { ViewerEntry?: Entry };
  if (!ViewerEntry) return loadFailure("The service's script offers no viewer.");
  try {
    // The library's viewer can open over that of the View perspective.
    const options = { userName, tokenHosts: platformAddresses() };
    return success(await ViewerEntry({ id: elementId, isolated: true, options }));
  } catch (error) {
    return loadFailure(messageOf(error));
  }
}
