/**
 * The variables of the editor that hosts the page. It is asked with `{ command: "getVariables", requestId }`, and
 * answers by a window message `{ command: "variables", requestId }` with `variables` or `error`.
 */
import { newId } from "#base/id";
import { isRecord, readText } from "#base/json";
import { stripAllTags } from "#base/sanitize";

export interface Variable {
  text: string;
  class?: string;
}

export interface EditorHost {
  postMessage(message: unknown): void;
}

type Subscriber = (variables: Variable[]) => void;

/** Milliseconds between two requests. */
const pollInterval = 5000;

const page = globalThis as { vscodeApi?: EditorHost; vsCodeObservableInstance?: VariableStream };

/** The page's one stream; nothing outside an editor. */
export function createVSCodeObservable(): VariableStream | undefined {
  if (page.vscodeApi) page.vsCodeObservableInstance ??= new VariableStream(page.vscodeApi);
  return page.vsCodeObservableInstance;
}

/** Polls while it has subscribers. A failure delivers an empty list and ends it for good. */
class VariableStream {
  readonly #subscribers = new Set<Subscriber>();
  #variables: Variable[] = [];
  #requestId = "";
  #timer: ReturnType<typeof setInterval> | undefined;
  #hasFailed = false;

  constructor(private readonly host: EditorHost) {}

  /** Delivers the known variables at once, and every later list until `signal` aborts. */
  subscribe(subscriber: Subscriber, signal: AbortSignal): void {
    subscriber(this.#variables);
    if (this.#hasFailed || signal.aborted) return;
    this.#subscribers.add(subscriber);
    signal.addEventListener("abort", () => {
      this.#subscribers.delete(subscriber);
      if (this.#subscribers.size === 0) this.#stop();
    });
    if (this.#subscribers.size > 1) return;
    window.addEventListener("message", this.#receive);
    this.#timer = setInterval(() => this.#fetch(), pollInterval);
    this.#fetch();
  }

  /** A new request abandons the one before. */
  #fetch(): void {
    this.#requestId = newId();
    try {
      this.host.postMessage({ command: "getVariables", requestId: this.#requestId });
    } catch (error) {
      this.#fail(error);
    }
  }

  /** An editor's message has the page's own origin, and comes from the page's window or the frame around it. */
  readonly #receive = ({ data, origin, source }: MessageEvent): void => {
    if (origin !== window.origin || (source && source !== window && source !== window.parent)) return;
    if (!isRecord(data) || data.command !== "variables" || data.requestId !== this.#requestId) return;
    if (data.error) this.#fail(data.error);
    else if (Array.isArray(data.variables)) this.#deliver(data.variables.map(readVariable));
  };

  #deliver(variables: Variable[]): void {
    this.#variables = variables;
    for (const subscriber of this.#subscribers) subscriber(variables);
  }

  #fail(error: unknown): void {
    console.error("Error fetching IntelliSense variables:", error);
    this.#hasFailed = true;
    this.#stop();
    this.#deliver([]);
  }

  #stop(): void {
    clearInterval(this.#timer);
    window.removeEventListener("message", this.#receive);
  }
}

/** A variable is its name, or a record with `text` and `class`. */
function readVariable(entry: unknown): Variable {
  const record = isRecord(entry) ? entry : { text: entry };
  return { text: stripAllTags(readText(record.text)), class: readText(record.class) };
}
