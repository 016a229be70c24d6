import type { AnnouncedFile, SavingState } from "./saved-file.ts";

interface FetchEvent extends Event {
  request: Request;
  respondWith(response: Response): void;
}

/** Bytes that are read and passed on at one go. */
const chunkSize = 1024 * 1024;

const announced = new Map<string, AnnouncedFile>();

const tell = ({ port }: AnnouncedFile, state: SavingState) => port.postMessage(state);

addEventListener("message", ({ data }: MessageEvent<AnnouncedFile>) => {
  announced.set(data.address, data);
  tell(data, "announced");
});

addEventListener("fetch", (event) => {
  const { request } = event as FetchEvent;
  const file = announced.get(request.url);
  if (!file) return;
  announced.delete(request.url);
  (event as FetchEvent).respondWith(new Response(contentOf(file), { headers: file.headers }));
});

/** The bytes of the pieces that the page sends. After an error the browser removes the unfinished file. */
function contentOf(file: AnnouncedFile): ReadableStream<Uint8Array> {
  const pieces = new ReadableStream<Blob>({
    start(controller) {
      file.port.onmessage = ({ data }) => (data ? controller.enqueue(data) : controller.close());
    },
  }).getReader();
  let piece: ReadableStreamBYOBReader | undefined;
  // The same memory serves for all bytes: getting new from the system would take longer than copying them.
  let buffer = new ArrayBuffer(chunkSize);

  async function readChunk(): Promise<Uint8Array | undefined> {
    while (true) {
      if (!piece) {
        const next = await pieces.read();
        if (next.done) return undefined;
        piece = next.value.stream().getReader({ mode: "byob" });
      }
      const { done, value } = await piece.read(new Uint8Array(buffer));
      if (value) buffer = value.buffer;
      if (!done) return value;
      piece = undefined;
    }
  }

  return new ReadableStream<Uint8Array>(
    {
      start(controller) {
        const giveUp = () => controller.error(new Error("The page has given up the file."));
        void navigator.locks.request(file.workerLock, () => {
          tell(file, "open");
          return navigator.locks.request(file.address, giveUp);
        });
      },
      async pull(controller) {
        try {
          const chunk = await readChunk();
          if (chunk) return controller.enqueue(chunk);
          controller.close();
          tell(file, "saved");
        } catch (error) {
          tell(file, "canceled");
          throw error;
        }
      },
      cancel: () => tell(file, "canceled"),
    },
    // Asks for the next bytes only when the browser has taken the last ones, so that the memory is free again.
    { highWaterMark: 0 },
  );
}
