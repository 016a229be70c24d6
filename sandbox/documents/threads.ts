import { once } from "node:events";
import { createRequire } from "node:module";
import { availableParallelism } from "node:os";
import { fileURLToPath } from "node:url";
import { Worker } from "node:worker_threads";
import { DocumentError } from "./model.ts";
import { Pool } from "./pool.ts";
import type { Operations, Reply } from "./worker/main.ts";

const TIME_LIMIT_MS = 10 * 60 * 1000;

/** Text recognition is slow and has threads of its own, so that pages are still rendered meanwhile. */
const pools = {
  general: new Pool(3, startWorker),
  recognition: new Pool(availableParallelism() < 8 ? 2 : 4, startWorker),
};

/** Runs an operation on a worker thread. A thread that fails or hangs is replaced. */
export async function runOnThread<Name extends keyof Operations>(
  name: Name,
  ...parameters: Parameters<Operations[Name]>
): Promise<Awaited<ReturnType<Operations[Name]>>> {
  const reply = await pools[name.startsWith("recognize") ? "recognition" : "general"].use(async (worker) => {
    worker.ref();
    worker.postMessage({ name, parameters });
    try {
      const [reply] = await once(worker, "message", { signal: AbortSignal.timeout(TIME_LIMIT_MS) });
      return reply as Reply;
    } catch (error) {
      void worker.terminate();
      const { name, message } = error as Error;
      throw new DocumentError(
        name === "AbortError"
          ? "The file takes too long to process"
          : `The file could not be processed: ${message}`,
      );
    } finally {
      worker.unref();
    }
  });
  if ("reason" in reply) throw new DocumentError(reply.reason);
  return reply.value as Awaited<ReturnType<Operations[Name]>>;
}

export const onThread =
  <Name extends keyof Operations>(name: Name) =>
  (...parameters: Parameters<Operations[Name]>) =>
    runOnThread(name, ...parameters);

async function startWorker(): Promise<Worker> {
  // The main thread must hold sharp's native libraries, or they are unloaded with the first thread that ends.
  createRequire(import.meta.url)("sharp");
  const worker = import.meta.url.endsWith(".ts")
    ? startFromSource()
    : new Worker(new URL("documents-worker.js", import.meta.url));
  // An error that nobody listens for would end the process.
  return worker.on("error", () => {});
}

/** Tests run the TypeScript sources, which Node can't load by itself. */
function startFromSource(): Worker {
  const workerData = fileURLToPath(new URL("worker/main.ts", import.meta.url));
  const loader = `import("vite").then((vite) => vite.runnerImport(require("node:worker_threads").workerData))`;
  return new Worker(loader, { eval: true, workerData });
}
