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

  /** The content behind an object. */
  async read(file: Record<string, unknown>): Promise<string> {
    const link = Object(Object(file._links)["urn:quennel:linkrel:download-media"]);
    const content = await this.#send("GET", String(link.href));
    const text = content.toString();
    return text.includes("\uFFFD") ? content.toString("base64") : text;
  }

  /** Puts content into the storage, and gives its id there. */
  async store(name: string, content: string): Promise<string> {
    const form = new FormData();
    form.set("file", new Blob([content]), name);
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
