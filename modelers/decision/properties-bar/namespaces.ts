import { readRecord, readText } from "#base/json";

export interface NamespaceEntry {
  /** What the model stores. */
  readonly id: string;
  readonly display_name: string;
}

type Answer = readonly NamespaceEntry[] | null | undefined;
export type NamespaceProvider = () => Answer | Promise<Answer>;

declare global {
  /** Set when a modeler is attached; the last one wins. Hosts rely on the spelling. */
  var decisonPropertiesRef:
    | {
        readonly component: Pick<Namespaces, "registerNameSpaceProvider">;
        readonly zone: { run<Value>(work: () => Value): Value };
      }
    | undefined;
}

/** The namespaces that the host offers. */
export class Namespaces {
  readonly #listeners = new Set<() => void>();
  #provider: NamespaceProvider | undefined;
  #entries: readonly NamespaceEntry[] | undefined;
  #latestRequest = 0;

  /** `undefined` until the provider has answered. */
  readonly getEntries = () => this.#entries;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  /** Lets the host find `registerNameSpaceProvider`. */
  publish(): void {
    globalThis.decisonPropertiesRef = { component: this, zone: { run: (work) => work() } };
  }

  registerNameSpaceProvider(provider?: NamespaceProvider): void {
    this.#provider = provider;
    void this.load();
  }

  /** Only the latest request counts. A failure or a missing answer leaves the list as it was. */
  async load(): Promise<void> {
    const request = ++this.#latestRequest;
    const answer: unknown = await (async () => this.#provider?.())().catch(() => undefined);
    if (request !== this.#latestRequest || !Array.isArray(answer)) return;
    this.#entries = answer
      .map(readRecord)
      .map(({ id, display_name }) => ({ id: readText(id), display_name: readText(display_name) }));
    for (const listener of this.#listeners) listener();
  }
}
