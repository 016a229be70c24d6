import { parseXml } from "#base/xml";
import { type Diagram, renewResourceIds } from "#diagram/shapes";
import type { DataManager } from "./data-manager.ts";
import { graft, serialize, XMLNS } from "./markup.ts";
import { __stripHashes, Resource } from "./triples.ts";

export const RESOURCE_CREATED = 1;
export const RESOURCE_REMOVED = 2;
export const RESOURCE_SAVED = 4;
export const RESOURCE_RELOADED = 8;
export const RESOURCE_SYNCHRONIZED = 16;

type Listener = (event: { readonly action: number; readonly resourceId: string }) => void;

/** The div of one shape on the server. Its operations reject if the request fails. */
interface ServerResource {
  readonly id: string;
  readonly url: string;
  reload(): Promise<void>;
  /** @param synchronize parses the page again afterwards */
  save(synchronize?: boolean): Promise<void>;
  remove(): Promise<void>;
}

interface RequestOptions {
  readonly method?: string;
  /** Appended to the URL as a query. */
  readonly parameters?: Record<string, string>;
  readonly data?: string;
  readonly headers?: Record<string, string>;
  /** Called for an answer of any status. */
  onSuccess?(response: Response): void;
  onFailure?(error: unknown): void;
}

/** Exchanges shapes with a server that stores each as an XHTML div. The page's triples name the URLs. */
export class ResourceManager {
  readonly #data: DataManager;
  readonly #listeners = new Map<number, { listener: Listener; mask: number }>();
  #nextToken = 1;

  constructor(data: DataManager) {
    this.#data = data;
  }

  /**
   * @param mask the `RESOURCE_` bits of the events that the listener wants
   * @returns the token for `removeListener`
   */
  addListener(listener: Listener, mask: number): number {
    if (typeof listener !== "function") throw new TypeError("Resource event listener is not a function!");
    if (!mask) throw new TypeError("Invalid mask for resource event listener registration.");
    this.#listeners.set(this.#nextToken, { listener, mask });
    return this.#nextToken++;
  }

  removeListener(token: number): Listener | undefined {
    const listener = this.#listeners.get(token)?.listener;
    this.#listeners.delete(token);
    return listener;
  }

  getResource(reference: string): ServerResource {
    const id = __stripHashes(reference);
    const [entry, another] = this.#data.query(new Resource(`#${id}`), { prefix: "model", name: "entry" });
    if (another || !entry?.object.isResource()) {
      const count = another ? "more than one" : "no";
      throw new Error(`Resource with id ${id} not recognized as such.  There is ${count} model:entry URL.`);
    }
    const url = entry.object.value;
    return {
      id,
      url,
      reload: async () => this.#notify(RESOURCE_RELOADED, this.#adopt(await this.#send("GET", url))),
      save: (synchronize = false) => this.#save(id, url, synchronize),
      remove: async () => {
        const answer = await this.#send("DELETE", url);
        const removedId = answer ? readDiv(answer).id : id;
        this.#data.findDiv(removedId)?.remove();
        this.#notify(RESOURCE_REMOVED, removedId);
      },
    };
  }

  async __createResource(div = `<div xmlns="${XMLNS.XHTML}"></div>`): Promise<ServerResource> {
    const [collection, another] = this.#data.query(new Resource(""), { prefix: "model", name: "collection" });
    if (another || !collection?.object.isResource()) {
      throw new Error("Could not create resource! model:collection URL is missing!");
    }
    const resource = this.getResource(this.#adopt(await this.#send("POST", collection.object.value, div)));
    this.#notify(RESOURCE_CREATED, resource.id);
    return resource;
  }

  /**
   * Creates a resource for each new shape, and saves all shapes. Resource ids never change in an open diagram, so if
   * the server has given new ones, the diagram is loaded again and loses its undo history.
   */
  async syncGlobal(diagram: Diagram): Promise<void> {
    const newIds = new Map<string, string>();
    try {
      for (const shape of diagram.canvas.getChildShapes(true)) {
        if (this.#data.findDiv(shape.resourceId)) continue;
        const type = shape.property("model-type");
        const div = graft(XMLNS.XHTML, null, ["div", type ? ["span.model-type", type] : undefined]);
        newIds.set(shape.resourceId, (await this.__createResource(serialize(div))).id);
      }
    } finally {
      // Also after a failure, so that the next try doesn't create these resources again.
      const idFor = (id: string) => newIds.get(id) ?? id;
      if (newIds.size > 0) diagram.load(renewResourceIds(diagram.toJson(), idFor, () => false));
    }
    for (const shape of diagram.canvas.getChildShapes(true)) {
      const resource = this.getResource(shape.resourceId);
      this.#data.updateShape(diagram, shape);
      await resource.save();
    }
  }

  /** Sends any request. False if it can't be sent, because its URL, method or a header is invalid. */
  request(
    url: string,
    { method = "get", parameters, data, headers, ...handlers }: RequestOptions = {},
  ): boolean {
    const query = new URLSearchParams(parameters).toString();
    const address = query ? `${url}${url.includes("?") ? "&" : "?"}${query}` : url;
    try {
      fetch(new Request(address, { method, headers, body: data })).then(handlers.onSuccess, (error) =>
        handlers.onFailure?.(error),
      );
      return true;
    } catch {
      return false;
    }
  }

  async #save(id: string, url: string, synchronize: boolean): Promise<void> {
    const div = this.#data.findDiv(id);
    if (!div) throw new Error(`Resource with id ${id} is not in the document.`);
    await this.#send("PUT", url, serialize(div));
    if (synchronize) this.#data.init();
    this.#notify(synchronize ? RESOURCE_SAVED | RESOURCE_SYNCHRONIZED : RESOURCE_SAVED, id);
  }

  /** Resolves to the text of a successful answer. */
  async #send(method: string, url: string, body?: string): Promise<string> {
    const response = await fetch(url, { method, body }).catch((cause) => {
      throw new Error(
        "Fatal: Resource action failed. There is something horribly wrong with either the server, the transport protocol or your online status. Sure you're online?",
        { cause },
      );
    });
    if (response.ok) return response.text();
    throw new Error(
      `The server responded with an error: ${response.status}\nIf you need additional information here, including the data sent by the server, consider setting SHOW_EXTENDED_DEBUG_INFORMATION to true.`,
      { cause: response },
    );
  }

  /** Puts the div of an answer into the page and the store, and returns its id. */
  #adopt(answer: string): string {
    const div = readDiv(answer);
    this.#data.replaceDiv(div);
    this.#data.init();
    return div.id;
  }

  #notify(action: number, resourceId: string): void {
    for (const { listener, mask } of this.#listeners.values())
      if (mask & action) listener({ action, resourceId });
  }
}

/** Throws for any other answer than a resource's div, such as a sign-in page. */
function readDiv(answer: string): Element {
  const div = parseXml(answer).documentElement;
  if (div.localName !== "div" || !div.id) throw new Error("The server's answer holds no resource.");
  return div;
}
