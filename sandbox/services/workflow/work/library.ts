import { lookup } from "mrmime";
import { WorkFailure } from "../failure.ts";
import { asData, type ServiceCalls } from "./service-calls.ts";

/** The content services of the sandbox, as a step calls them. */
export class Library {
  readonly #calls: ServiceCalls;
  readonly #address: string;

  constructor(calls: ServiceCalls, address: string) {
    this.#calls = calls;
    this.#address = address;
  }

  async ask(method: string, path: string, body?: object): Promise<Record<string, unknown>> {
    const headers: Record<string, string> = body ? { "Content-Type": "application/json" } : {};
    const content = await this.#send(method, `${this.#address}/cms/${path}`, headers, JSON.stringify(body));
    return Object(asData(content));
  }

  /** The content behind an object: in base64, unless it is text, also in the encodings that Word and Notepad write. */
  async read(file: Record<string, unknown>): Promise<string> {
    const link = Object(Object(file._links)["urn:quennel:linkrel:download-media"]);
    const content = await this.#send("GET", String(link.href));
    const text = content.toString();
    if (!text.includes("\uFFFD")) return text;
    if (!String(file.mime_type).startsWith("text/")) return content.toString("base64");
    const decoder = new TextDecoder(content[0] === 0xff ? "utf-16le" : "windows-1252");
    // Unless it decodes a stream, Node loses signs such as "€".
    return decoder.decode(content, { stream: true });
  }

  /** Puts content, as `read` gives it, into the storage, and gives its id there. */
  async store(name: string, content: string): Promise<string> {
    const form = new FormData();
    form.set("file", new Blob([bytesOf(content)], { type: lookup(name) }), name);
    const encoded = new Response(form);
    const type = encoded.headers.get("content-type") ?? "";
    const url = `${this.#address.replace("//", "//css.")}/v3/files/fromStream`;
    const stored = await this.#send(
      "POST",
      url,
      { "Content-Type": type },
      Buffer.from(await encoded.arrayBuffer()),
    );
    return String(Object(asData(stored)).id);
  }

  async #send(method: string, url: string, headers = {}, body: string | Buffer = ""): Promise<Buffer> {
    const { status, content } = await this.#calls.send({ method, url, headers, body });
    if (status < 400) return content;
    const { message = `status ${status}` } = Object(asData(content));
    throw new WorkFailure(`The library refused: ${message}`, `HTTP${status}`, this.#calls.list);
  }
}

/** Characters of the shortest content that can be a file in base64. A shorter word may be a name or a checksum. */
const shortestFile = 200;

/** Only content that isn't text is taken for base64. */
function bytesOf(content: string): string | Uint8Array<ArrayBuffer> {
  if (content.includes("\uFFFD"))
    throw new WorkFailure(
      "The file content was damaged when it was read as text. Switch on Response as base64 in the HTTP task",
    );
  const decoded = Buffer.from(content, "base64");
  const isFile =
    content.length >= shortestFile &&
    decoded.toString("base64") === content &&
    decoded.toString().includes("\uFFFD");
  return isFile ? decoded : content;
}
