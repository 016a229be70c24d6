import type { Size } from "#viewer/services";
import type { ClientDocument, RendererAnswer, RendererCall } from "./renderer.ts";

export const absolute = (url: string) => new URL(url, import.meta.url).href;

/** Opens a file in a worker of its own, which ends with `signal` and so frees all that the file needed. */
export async function openInWorker(
  { workerUrl, assets }: { workerUrl: string; assets?: unknown },
  file: ArrayBuffer,
  signal: AbortSignal,
): Promise<ClientDocument> {
  signal.throwIfAborted();
  // A worker's script must be of the page's origin, and the viewer's needn't be.
  const stub = new Blob([`import ${JSON.stringify(absolute(workerUrl))};`], { type: "text/javascript" });
  const stubUrl = URL.createObjectURL(stub);
  const worker = new Worker(stubUrl, { type: "module" });
  const calls = new Map<number, (answer: RendererAnswer) => void>();
  let lastId = 0;
  /** Why the worker has ended. */
  let ended: string | undefined;

  function end(error: string) {
    ended ??= error;
    worker.terminate();
    URL.revokeObjectURL(stubUrl);
    for (const [id, settle] of calls) settle({ id, error });
  }

  function call<Result>(message: RendererCall, transfer: Transferable[] = []): Promise<Result> {
    return new Promise((resolve, reject) => {
      if (ended) throw new Error(ended);
      calls.set(++lastId, (answer) => {
        calls.delete(answer.id);
        if ("error" in answer) reject(new Error(answer.error));
        else resolve(answer.result as Result);
      });
      worker.postMessage({ ...message, id: lastId }, transfer);
    });
  }

  worker.onmessage = ({ data }: MessageEvent<RendererAnswer>) => calls.get(data.id)?.(data);
  worker.onerror = () => end("clientSideRenderingUnavailable");
  signal.addEventListener("abort", () => end("documentClosed"));
  try {
    return {
      pages: await call<Size[]>({ operation: "open", file, assets }, [file]),
      render: (index, scale) => call({ operation: "render", index, scale }),
      text: (index) => call({ operation: "text", index }),
    };
  } catch (error) {
    end("documentClosed");
    throw error;
  }
}
