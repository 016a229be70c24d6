import type { CDPSession, Page } from "playwright-core";

/** The way to the driver's own session with a page, which its public interface doesn't offer. */
interface PageInternals {
  _connection?: {
    toImpl?(page: Page): { delegate?: { _mainFrameSession?: { _client?: Pick<CDPSession, "send"> } } };
  };
}

/**
 * The driver watches a page's requests, and for that the browser keeps a copy of the last 200 MB of responses in
 * the page's process. Nothing reads them, and a long document fills them. The limit belongs to the session.
 */
export async function stopRecordingResponses(page: Page): Promise<void> {
  const session = (page as PageInternals)._connection?.toImpl?.(page).delegate?._mainFrameSession?._client;
  if (!session) throw new Error("The browser's driver no longer shows its session");
  await session.send("Network.enable", { maxTotalBufferSize: 1, maxResourceBufferSize: 1 });
}
