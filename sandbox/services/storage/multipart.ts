import type { IncomingMessage } from "node:http";
import { PassThrough, type Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import { Busboy, type BusboyHeaders, type BusboyInstance } from "@fastify/busboy";
import { Refusal } from "#sandbox/kernel";

export interface SentFile {
  name: string;
  mimeType: string;
  content: Readable;
}

/** Hands the form's field "file" on while it arrives. What was begun fails when the sender leaves. */
export async function receiveFile<T>(
  request: IncomingMessage,
  store: (file: SentFile) => Promise<T>,
): Promise<T> {
  const form = openForm(request);
  const content = new PassThrough();
  let stored: Promise<T> | undefined;
  form.on("file", (field, arriving, name, _encoding, mimeType) => {
    if (field !== "file" || stored) {
      arriving.resume();
      return;
    }
    // The form ends only when its file was read to the end, so a store that gives up must not stop the flow.
    arriving.on("error", (error) => content.destroy(error)).pipe(content);
    stored = store({ name: unescaped(name), mimeType, content });
    stored.catch(() => arriving.unpipe(content).resume());
  });
  try {
    await pipeline(request, form);
  } catch (error) {
    content.destroy(error as Error);
    await stored?.catch(() => undefined);
    throw malformed((error as Error).message);
  }
  if (!stored) throw malformed('The form has no field "file"');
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

function malformed(reason: string): Refusal {
  return new Refusal(400, `The upload is not a readable form: ${reason}`, {
    errorCode: "MALFORMED_MULTIPART",
  });
}
