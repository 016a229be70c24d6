import type { CDPSession, Page } from "playwright-core";

/** The way to the driver's own session with a page, which its public interface doesn't offer. */
interface PageInternals {
  _connection?: {
    toImpl?(page: Page): { delegate?: { _mainFrameSession?: { _client?: Pick<CDPSession, "send"> } } };
  };
}

/**
 * The driver watches a page's requests, and for that the browser keeps copies of their responses: the last 200 MB in
 * the page's process, and every downloaded file on the disk until the page is left. Nothing reads them.
 */
export async function stopRecordingResponses(page: Page): Promise<void> {
  const session = (page as PageInternals)._connection?.toImpl?.(page).delegate?._mainFrameSession?._client;
  if (!session) throw new Error("The browser's driver no longer shows its session");
  await session.send("Network.disable");
}
