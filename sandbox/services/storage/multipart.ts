import type { IncomingMessage } from "node:http";
import { PassThrough, type Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import { Busboy, type BusboyHeaders, type BusboyInstance } from "@fastify/busboy";
import { HttpError } from "#sandbox/kernel";

export interface SentFile {
  name: string;
  mimeType: string;
  content: Readable;
}

/** Streams the form's field "file" to `store`. The stream ends only once the whole form is valid; otherwise it fails. */
export async function receiveFile<T>(
  request: IncomingMessage,
  store: (file: SentFile) => Promise<T>,
): Promise<T> {
  const form = openForm(request);
  const content = new PassThrough();
  let stored: Promise<T> | undefined;
  form.on("file", (field, arriving, name, _encoding, mimeType) => {
    // The form reports the same error, and an error without a listener would end the process.
    arriving.on("error", () => {});
    if (field !== "file" || stored) {
      arriving.resume();
      return;
    }
    arriving.pipe(content, { end: false });
    stored = store({ name: unescaped(name), mimeType, content });
    // The form ends only when its file was read to the end, so the rest is discarded if `store` fails.
    stored.catch(() => arriving.unpipe(content).resume());
  });
  try {
    await pipeline(request, form);
  } catch (error) {
    if (stored) content.destroy(error as Error);
    await stored?.catch(() => undefined);
    throw malformed((error as Error).message);
  }
  if (!stored) throw malformed('The form has no field "file"');
  content.end();
  return stored;
}

/** Browsers escape the quotes in a file's name, and nothing else that a name can hold. */
function unescaped(name = ""): string {
  return name.replaceAll("%22", '"');
}

function openForm({ headers }: IncomingMessage): BusboyInstance {
  try {
    return new Busboy({ headers: headers as BusboyHeaders, isPartAFile: (field) => field === "file" });
  } catch (error) {
    throw malformed((error as Error).message);
  }
}

function malformed(reason: string): HttpError {
  return new HttpError(400, `The upload is not a readable form: ${reason}`, {
    errorCode: "MALFORMED_MULTIPART",
  });
}
