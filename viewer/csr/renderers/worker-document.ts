import type { PackedText } from "#pdf";
import { type PageText, type Size, unpackQuads } from "#viewer/services";
import type { ClientDocument, RenderedPage, RendererAnswer, RendererCall } from "./renderer.ts";
import { readAhead } from "./search-document.ts";

/** Of an asset, whose address is whole or begins with "/". Bundlers of hosts rewrite `import.meta.url`. */
export const absolute = (url: string) => new URL(url, location.href).href;

interface WaitingCall {
  message: RendererCall;
  settle(answer: { result: unknown } | { error: string }): void;
}

/**
 * Opens a file in a worker of its own, which ends with `signal` and so frees all that the file needed. The worker starts
 * while the file and the assets are still on their way.
 */
export async function openInWorker(
  source: { workerUrl: string; loadAssets?(): Promise<unknown> },
  loadFile: () => Promise<ArrayBuffer>,
  signal: AbortSignal,
): Promise<ClientDocument> {
  signal.throwIfAborted();
  const loading = Promise.all([loadFile(), source.loadAssets?.()]);
  // A worker's script must be of the page's origin, and the viewer's needn't be.
  const stub = new Blob([`import ${JSON.stringify(absolute(source.workerUrl))};`], {
    type: "text/javascript",
  });
  const stubUrl = URL.createObjectURL(stub);
  const worker = new Worker(stubUrl, { type: "module" });
  /** The worker gets one call at a time, so that the first page is ready first, and a call can be taken back. */
  let running: WaitingCall | undefined;
  const waiting: WaitingCall[] = [];
  /** Why the worker has ended. */
  let ended: string | undefined;

  function end(error: string) {
    ended ??= error;
    worker.terminate();
    URL.revokeObjectURL(stubUrl);
    for (const { settle } of [...(running ? [running] : []), ...waiting.splice(0)]) settle({ error });
  }

  function runNext() {
    running = waiting.shift();
    if (!running) return;
    const { message } = running;
    worker.postMessage(message, message.operation === "open" ? [message.file] : []);
  }

  function call<Result>(message: RendererCall, stop?: AbortSignal): Promise<Result> {
    return new Promise((resolve, reject) => {
      if (ended) throw new Error(ended);
      stop?.throwIfAborted();
      const entry: WaitingCall = {
        message,
        settle(answer) {
          stop?.removeEventListener("abort", takeBack);
          if ("error" in answer) reject(new Error(answer.error));
          else resolve(answer.result as Result);
        },
      };
      function takeBack() {
        if (entry !== running) waiting.splice(waiting.indexOf(entry), 1);
        reject(stop?.reason);
      }
      stop?.addEventListener("abort", takeBack, { once: true });
      // A page to look at comes before the texts that a search has asked for.
      const firstText = waiting.findIndex(({ message }) => message.operation !== "render");
      if (message.operation === "render" && firstText >= 0) waiting.splice(firstText, 0, entry);
      else waiting.push(entry);
      if (!running) runNext();
    });
  }

  worker.onmessage = ({ data }: MessageEvent<RendererAnswer>) => {
    const answered = running;
    runNext();
    answered?.settle(data);
  };
  worker.onerror = () => end("clientSideRenderingUnavailable");
  signal.addEventListener("abort", () => end("documentClosed"));
  try {
    const [file, assets] = await loading;
    const pages = await call<Size[]>({ operation: "open", file, assets });
    return {
      pages,
      render: (index, scale, stop) => call<RenderedPage>({ operation: "render", index, scale }, stop),
      text: async (index, stop) => unpack(await call<PackedText>({ operation: "text", index }, stop)),
      find: async (index, expression, stop, time) =>
        (await call<PackedText[]>({ operation: "find", index, expression, time }, stop)).map(unpack),
      copy: (stop) => openInWorker(source, () => call<ArrayBuffer>({ operation: "copy", index: 0 }), stop),
      showsMoreWords: (index, stop) => call<boolean>({ operation: "showsMoreWords", index }, stop),
      plainText: readAhead(pages.length, (index, stop) =>
        call<string[]>({ operation: "plainTexts", index }, stop),
      ),
    };
  } catch (error) {
    end("documentClosed");
    throw error;
  }
}

const unpack = ({ text, corners }: PackedText): PageText => ({ text, quads: unpackQuads(corners) });
