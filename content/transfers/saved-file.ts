import { attachmentHeader, saveDocument, savedName } from "#base/file";
import { newId } from "#base/id";
import { notify } from "#shell/context";
import workerUrl from "./saving-worker.ts?worker&url";

/** A file whose pieces arrive one after the other. */
interface SavedFile {
  write(piece: Blob): void;
  /** Resolves to false if the file was given up. */
  finish(): Promise<boolean>;
}

/**
 * A file that the page announces to the worker, which hands it over when the browser asks for `address`. Each side holds
 * a lock until the file is saved or given up, and waits for the other's: that comes free however the other side ends.
 */
export interface AnnouncedFile {
  /** Also the name of the page's lock. */
  address: string;
  workerLock: string;
  headers: Record<string, string>;
  /** Takes the pieces, and null after the last one. */
  port: MessagePort;
}

/** What the worker says about a file: first that the browser may ask for it now. */
export type SavingState = "announced" | "open" | "saved" | "canceled";

/**
 * The browser writes the pieces to the disk as they come. Where it can't, they are kept until the last one.
 * @param size the whole file's, in bytes
 * @param stop removes the unfinished file, and is told when the user cancels the download in the browser
 */
export const openSavedFile = async (
  name: string,
  mediaType: string,
  size: number,
  stop: AbortController,
): Promise<SavedFile> =>
  (await openDownload(name, mediaType, size, stop).catch(() => undefined)) ?? keepPieces(name, mediaType);

function keepPieces(name: string, mediaType: string): SavedFile {
  const pieces: Blob[] = [];
  return {
    write: (piece) => pieces.push(piece),
    async finish() {
      saveDocument(name, new Blob(pieces), mediaType);
      return true;
    },
  };
}

async function openDownload(
  name: string,
  mediaType: string,
  size: number,
  stop: AbortController,
): Promise<SavedFile | undefined> {
  // To a name without an extension, browsers add that of the media type only if the page itself hands over the file.
  if (!/\.[^.]+$/.test(name)) return undefined;
  // What the worker does with every piece. Some browsers refuse it.
  await new Blob().stream().getReader({ mode: "byob" }).cancel();
  const { signal } = stop;
  signal.throwIfAborted();
  const ended = new Promise<false>((resolve) => signal.addEventListener("abort", () => resolve(false)));
  const started = await Promise.race([startWorker(), ended]);
  if (!started) return undefined;
  const { worker, scope } = started;
  const address = scope + newId();
  await holdLock(address, ended);

  const { port1: port, port2 } = new MessageChannel();
  const heard = (state: SavingState) =>
    new Promise<true>((resolve) =>
      port.addEventListener("message", ({ data }) => data === state && resolve(true)),
    );
  port.start();
  const file: AnnouncedFile = {
    address,
    workerLock: `${address} worker`,
    // Fails here, and not in the worker, if the media type has characters that no header may have.
    headers: Object.fromEntries(
      new Headers({
        "content-type": mediaType,
        "content-length": String(size),
        "content-disposition": attachmentHeader(savedName(name, mediaType)),
      }),
    ),
    port: port2,
  };
  worker.postMessage(file, [port2]);
  if (!(await Promise.race([heard("announced"), ended]))) return undefined;

  const frame = document.createElement("iframe");
  frame.hidden = true;
  frame.src = address;
  // A download loads no page. If one comes, the server has answered in place of the worker.
  const pageLoaded = new Promise<false>((resolve) => frame.addEventListener("load", () => resolve(false)));
  document.body.append(frame);
  if (!(await Promise.race([heard("open"), pageLoaded, ended]))) {
    frame.remove();
    return undefined;
  }
  // The browser may still be reading the last bytes.
  void ended.then(() => setTimeout(() => frame.remove(), 60_000));

  void heard("canceled").then(() => stop.abort());
  const workerEnded = () => {
    notify("error", `${name} could not be downloaded.|The browser has stopped the download. Try again.`);
    stop.abort();
  };
  navigator.locks.request(file.workerLock, { signal }, workerEnded).catch(() => undefined);
  const isSaved = Promise.race([heard("saved"), ended]);
  return {
    write: (piece) => port.postMessage(piece),
    finish() {
      port.postMessage(null);
      return isSaved;
    },
  };
}

/** Resolves once the lock is held. */
const holdLock = (name: string, until: Promise<unknown>): Promise<void> =>
  new Promise((resolve) => {
    void navigator.locks.request(name, () => {
      resolve();
      return until;
    });
  });

/**
 * The worker sees only requests below its scope, where there is no page. Each version has its own: in a common one, a new
 * worker would wait until the old one has finished the downloads of other windows.
 */
async function startWorker(): Promise<{ worker: ServiceWorker; scope: string }> {
  const script = new URL(workerUrl, document.baseURI);
  const scope = new URL(`${script.pathname}/`, script).href;
  const registration = await navigator.serviceWorker.register(script, { scope, type: "module" });
  const worker = registration.installing ?? registration.waiting ?? registration.active;
  if (!worker) throw new Error("The browser has started no worker.");
  while (worker.state !== "activated") {
    if (worker.state === "redundant") throw new Error("The browser has refused the worker.");
    await new Promise((resolve) => worker.addEventListener("statechange", resolve, { once: true }));
  }
  return { worker, scope };
}
