import { once } from "node:events";
import { connect, createServer } from "node:net";
import { setTimeout as sleep } from "node:timers/promises";
import { isMainThread, parentPort, Worker, workerData } from "node:worker_threads";

/** Milliseconds for which a line that has stood still may catch up. Timers are that late now and then. */
const slack = 20;

/**
 * Leads to a port of this machine like a network's line, with this many megabytes a second each way. Resolves to the
 * line's own port and to what closes it.
 */
export async function openLine(port, megabytesPerSecond) {
  // A thread of its own, which no measurement holds up.
  const thread = new Worker(new URL(import.meta.url), { workerData: { port, megabytesPerSecond } });
  const [ownPort] = await once(thread, "message");
  return { port: ownPort, close: () => thread.terminate() };
}

function serveLine() {
  const bytesPerMillisecond = workerData.megabytesPerSecond * 1000;

  /** All connections share the line. */
  function openWay() {
    let freeAt = 0;
    return async (from, to) => {
      try {
        for await (const chunk of from) {
          freeAt = Math.max(freeAt, performance.now() - slack) + chunk.length / bytesPerMillisecond;
          const wait = freeAt - performance.now();
          if (wait > 1) await sleep(wait);
          if (!to.write(chunk)) await once(to, "drain");
        }
        to.end();
      } catch {
        // One end has closed the connection.
        from.destroy();
        to.destroy();
      }
    };
  }

  const [up, down] = [openWay(), openWay()];
  const server = createServer({ allowHalfOpen: true }, (near) => {
    const far = connect({ port: workerData.port, host: "localhost", allowHalfOpen: true });
    for (const socket of [near, far]) socket.on("error", () => {});
    up(near, far);
    down(far, near);
  });
  server.listen(0, "localhost", () => parentPort.postMessage(server.address().port));
}

if (!isMainThread && workerData?.megabytesPerSecond) serveLine();
