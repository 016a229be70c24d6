import { isUtf8 } from "node:buffer";
import { readFile } from "node:fs/promises";
import { DocumentError, type Source } from "../model.ts";
import { layOutText } from "../text.ts";
import { openImage } from "./image-document.ts";
import type { OpenDocument, Page } from "./page.ts";
import { openPdf } from "./pdf-document.ts";
import { writePdf } from "./pdf-writer.ts";

const MAX_OPEN_FILES = 2;
const MAX_TEXT_BYTES = 5_000_000;
/** Of an e-mail: a picture, say, which would fill hundreds of pages, and could be restored from a redacted copy. */
const ENCODED_PART = /^(Content-Transfer-Encoding: base64\b.*?\n\r?\n)[\w+/=\s]+/gims;
const IMAGE_SIGNATURE = /^(?:II[*+]\0|MM\0[*+]|\x89PNG|\xff\xd8\xff|GIF8[79]a|RIFF....WEBP)/s;

/** The least recently used first. */
const opened = new Map<Source, OpenDocument>();

export async function openDocument(source: Source): Promise<OpenDocument> {
  const document = opened.get(source) ?? (await open(await bytesOf(source)));
  opened.delete(source);
  opened.set(source, document);
  return document;
}

export async function openPage(source: Source, index: number): Promise<Page> {
  const page = (await openDocument(source)).pages[index];
  if (!page) throw new DocumentError(`The document has no page ${index + 1}`);
  return page;
}

/** Closes all documents but the files that were used last. */
export function closeUnused(): void {
  const kept: Source[] = [...opened.keys()]
    .filter((source) => typeof source === "string")
    .slice(-MAX_OPEN_FILES);
  for (const [source, document] of opened) {
    if (kept.includes(source)) continue;
    document.close?.();
    opened.delete(source);
  }
}

async function bytesOf(source: Source): Promise<Buffer> {
  if (typeof source !== "string") return Buffer.from(source.buffer, source.byteOffset, source.byteLength);
  return readFile(source).catch(() => {
    throw new DocumentError("The file could not be read");
  });
}

/** The content decides the format; names and media types are often wrong. */
async function open(bytes: Buffer): Promise<OpenDocument> {
  if (!bytes.length) throw new DocumentError("The file is empty");
  const head = bytes.toString("latin1", 0, 1024);
  if (IMAGE_SIGNATURE.test(head)) return openImage(bytes);
  if (head.includes("%PDF-")) return openPdf(bytes);
  if (bytes.includes(0)) {
    throw new DocumentError(
      "The file's format is not supported. Use PDF, TIFF, PNG, JPEG, GIF, WebP, or text in UTF-8 or Windows-1252",
    );
  }
  if (bytes.length > MAX_TEXT_BYTES)
    throw new DocumentError("Text files of more than 5 MB are not supported");
  // Spreadsheet programs write many tables as Windows does. Unless it decodes a stream, Node then loses signs such as "€".
  const decoder = new TextDecoder(isUtf8(bytes) ? "utf-8" : "windows-1252");
  const text = (decoder.decode(bytes, { stream: true }) + decoder.decode())
    .replace(ENCODED_PART, "$1(encoded part, not shown)\n\n")
    .trimEnd();
  const pdf = await writePdf(layOutText([{ text, size: 9, font: "Courier" }]), openPage);
  return { ...openPdf(pdf, true), format: "text" };
}
