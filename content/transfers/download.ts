import { saveDocument } from "#base/file";
import { newId } from "#base/id";
import { failure, type Result } from "#base/result";
import type { ContentObject } from "#content/objects";
import { appContext, notify } from "#shell/context";
import { expectAnything, expectFile, request, serviceRequest } from "#shell/net";
import { withConnectionLimit } from "./connection-limit.ts";
import { openSavedFile } from "./saved-file.ts";
import { splitFile, type TransferPart, totalProgress } from "./transfer-part.ts";
import { addTransfer, endTransfer, updateTransfer } from "./transfers.ts";

type Source = Pick<ContentObject, "id" | "name" | "mime_type" | "download_url" | "content_size">;

const running = new Map<string, AbortController>();

export const cancelDownload = ({ id }: Pick<ContentObject, "id">): void => running.get(id)?.abort();

/**
 * Saves the content of an object on the user's disk, a large one in parts. The browser keeps what arrives outside
 * of the page's memory.
 */
export async function downloadObject(object: Source): Promise<void> {
  const { id, name } = object;
  if (running.has(id)) return;
  const stop = new AbortController();
  const transferId = newId();
  running.set(id, stop);
  addTransfer({
    id: transferId,
    title: `Download ${name}`,
    progress: 0,
    parts: [],
    cancel: () => stop.abort(),
  });
  try {
    const parts = await partsOf(object, stop.signal);
    const isSaved =
      parts.length > 0
        ? await saveParts(object, parts, transferId, stop)
        : await saveWhole(object, transferId, stop.signal);
    if (isSaved) notify("success", `Downloaded ${name}.`);
  } finally {
    running.delete(id);
    endTransfer(transferId);
  }
}

/** Fetches the content of an object for the app's own use. The caller reports a failure. */
export async function readObjectContent(
  { name, download_url, mime_type }: Source,
  signal?: AbortSignal,
  onProgress?: (percent: number) => void,
): Promise<Result<Blob>> {
  if (download_url === "") return failure(`${name} has no content.`);
  const call = serviceRequest("get", download_url, { responseType: "blob", isAction: true, signal });
  return request(call, expectFile(mime_type), { quiet: true, progressKind: "download", onProgress });
}

const megabyte = 1024 * 1024;

/**
 * Part size in megabytes: at most 10, unless that would make more than 100 parts. The last parts arrive together, and
 * larger ones would keep the disk busy for longer after that.
 */
const partSetting = (size: number, splitFrom: number): number =>
  Math.max(Math.min(10, splitFrom / megabyte), size / megabyte / 100);

/** The byte ranges to download; empty if the file is downloaded whole. */
async function partsOf({ download_url }: Source, signal: AbortSignal): Promise<TransferPart[]> {
  const { cssVersion, config } = appContext();
  const { css_private_url, split_from_size } = config.library;
  if (cssVersion !== "v3" || css_private_url) return [];
  const head = await request(
    serviceRequest("head", download_url, { isAction: true, signal }),
    expectAnything,
    { quiet: true },
  );
  const size = head.ok ? Number(head.headers["content-length"] ?? 0) : 0;
  return split_from_size && split_from_size < size
    ? splitFile(size, partSetting(size, split_from_size)).parts
    : [];
}

/** Tells the user if bytes are missing. */
function isComplete({ name, content_size }: Source, size: number): boolean {
  if (content_size === null || content_size === size) return true;
  notify("error", `${name} could not be downloaded.|Received ${size} of ${content_size} bytes.`);
  return false;
}

async function saveWhole(object: Source, transferId: string, signal: AbortSignal): Promise<boolean> {
  const { name, mime_type, download_url } = object;
  const result = await withConnectionLimit(
    () =>
      request(
        serviceRequest("get", download_url, { responseType: "blob", isAction: true, signal }),
        expectFile(mime_type),
        {
          progressKind: "download",
          onProgress: (progress) => updateTransfer(transferId, { progress }),
        },
      ),
    signal,
  );
  if (!result.ok || signal.aborted || !isComplete(object, result.data.size)) return false;
  saveDocument(name, result.data, mime_type);
  return true;
}

/** Saves the parts in order, each as soon as it and all before it have arrived. */
async function saveParts(
  object: Source,
  parts: TransferPart[],
  transferId: string,
  stop: AbortController,
): Promise<boolean> {
  const size = parts.at(-1)?.end ?? 0;
  const contents = downloadParts(object, parts, transferId, stop.signal).getReader();
  try {
    // Opened now, so that a download that fails at once leaves no trace in the browser.
    let next = await contents.read();
    const file = await openSavedFile(object.name, object.mime_type, size, stop);
    for (; !next.done; next = await contents.read()) file.write(next.value);
    return isComplete(object, size) && (await file.finish());
  } catch (error) {
    if (stop.signal.aborted) return false;
    throw error;
  } finally {
    stop.abort();
  }
}

/** The contents of the parts in order, retried ones included. */
function downloadParts(
  { download_url, mime_type }: Source,
  all: TransferPart[],
  transferId: string,
  signal: AbortSignal,
): ReadableStream<Blob> {
  let parts: readonly TransferPart[] = all;
  let next = 0;
  return new ReadableStream({
    start(controller) {
      signal.addEventListener("abort", () => controller.error(signal.reason));

      const change = (id: number, changes: Partial<TransferPart>) => {
        parts = parts.map((part) => (part.id === id ? { ...part, ...changes } : part));
        updateTransfer(transferId, { parts, progress: totalProgress(parts) });
      };

      const fetchPart = async ({ id, start, end }: TransferPart) => {
        change(id, { status: "", progress: 0 });
        const result = await withConnectionLimit(async (release) => {
          signal.throwIfAborted();
          const headers = { Range: `bytes=${start}-${end - 1}` };
          return request(
            serviceRequest("get", download_url, { headers, responseType: "blob", isAction: true, signal }),
            expectFile(mime_type),
            {
              quiet: true,
              progressKind: "download",
              onProgress(progress) {
                if (progress < 100) change(id, { status: "downloading", progress });
                // The browser may still be writing the part to a busy disk.
                else release();
              },
            },
          );
        });
        const data =
          result.ok && result.status === 206 && result.data.size === end - start ? result.data : null;
        change(id, { status: data ? "complete" : "error", progress: 100, data });
        for (let content = parts[next]?.data; content; content = parts[++next]?.data)
          controller.enqueue(content);
        if (next === parts.length) controller.close();
      };

      const start = (part: TransferPart) => fetchPart(part).catch((reason) => controller.error(reason));
      // The tray shows a part's state a little later, so a second click can still reach its button.
      const retry = (part: TransferPart) => parts[part.id]?.status === "error" && start(part);
      updateTransfer(transferId, { parts, retry });
      for (const part of all) start(part);
    },
  });
}
