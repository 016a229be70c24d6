import { layerHost } from "#base/layers";
import { isElement } from "#richtext/html";
import { adoptStyles, markStyleScope } from "#richtext/styles";

/** Attaches something to the present root, and returns how to detach it. */
type Attach = () => () => void;

interface Listening {
  type: string;
  listener: unknown;
  stop: () => void;
}

/**
 * The root that the editor lives in: the page, a shadow root or a frame. A frame may load after the plugins were set
 * up; their elements, listeners and styles then move into it.
 */
export class EditorDomContext {
  #shadowRoot: ShadowRoot | undefined;
  #iframe: HTMLIFrameElement | undefined;
  readonly #attached = new Map<Attach, () => void>();
  readonly #listenings = new Set<Listening>();
  #appended: Node[] = [];

  /** `element` is where the editor stands, unless it has made a shadow root or a frame of its own. */
  constructor(
    shadowRoot?: ShadowRoot,
    iframe?: HTMLIFrameElement,
    private readonly element?: HTMLElement,
  ) {
    this.#shadowRoot = shadowRoot;
    this.#iframe = shadowRoot ? undefined : iframe;
  }

  isShadowModeEnabled(): boolean {
    return this.#shadowRoot !== undefined;
  }

  isIframeModeEnabled(): boolean {
    return this.#iframe !== undefined;
  }

  getIframe(): HTMLIFrameElement | null {
    return this.#iframe ?? null;
  }

  getIframeDocument(): Document | null {
    return this.#iframe?.contentDocument ?? null;
  }

  getIframeWindow(): Window | null {
    return this.#iframe?.contentWindow ?? null;
  }

  /** The document of the content. */
  getDocument(): Document {
    return this.#shadowRoot?.ownerDocument ?? this.getIframeDocument() ?? document;
  }

  /** The window that the coordinates of events and popups refer to. */
  getWindow(): Window {
    return this.getDocument().defaultView ?? window;
  }

  getRoot(): Document | ShadowRoot {
    return this.#shadowRoot ?? this.getDocument();
  }

  getElementById(id: string): HTMLElement | null {
    return this.getRoot().getElementById(id);
  }

  querySelector<Found extends Element = HTMLElement>(selector: string): Found | null {
    return this.getRoot().querySelector<Found>(selector);
  }

  querySelectorAll<Found extends Element = HTMLElement>(selector: string): NodeListOf<Found> {
    return this.getRoot().querySelectorAll<Found>(selector);
  }

  /**
   * Appends a popup, menu or tooltip, and lets the editor's styles apply to it. One that takes the focus is appended again
   * when it shows: some hosts make an element a dialog only while that is open.
   */
  appendChild<Child extends Node>(node: Child): Child {
    if (isElement(node)) markStyleScope(node);
    this.#appended = [...this.#appended.filter((other) => other !== node && other.parentNode), node];
    const host = this.element ? layerHost(this.element) : this.getDocument().body;
    const root = this.#shadowRoot;
    return (root && !root.contains(host) ? root : host).appendChild(node);
  }

  addEventListener<Type extends keyof DocumentEventMap>(
    type: Type,
    listener: (event: DocumentEventMap[Type]) => void,
    { signal, ...options }: AddEventListenerOptions = {},
  ): void {
    if (signal?.aborted) return;
    const detach = this.#attach(() => {
      const target = type === "selectionchange" ? this.getDocument() : this.getRoot();
      target.addEventListener(type, listener as EventListener, options);
      return () => target.removeEventListener(type, listener as EventListener, options);
    });
    const stop = () => {
      detach();
      this.#listenings.delete(listening);
    };
    const listening = { type, listener, stop };
    this.#listenings.add(listening);
    signal?.addEventListener("abort", stop, { once: true });
  }

  removeEventListener(type: string, listener: (event: never) => void): void {
    for (const listening of this.#listenings) {
      if (listening.type === type && listening.listener === listener) listening.stop();
    }
  }

  dispatchEvent(event: Event): boolean {
    return this.getRoot().dispatchEvent(event);
  }

  /** Adds a style sheet that only applies to the editor's own elements. Returns how to remove it. */
  adoptStyles(css: string): () => void {
    return this.#attach(() => adoptStyles(this.getRoot(), css));
  }

  /** Adds a `style` element with the rules as they stand. */
  addStyle(css: string): void {
    this.#attach(() => {
      const style = document.createElement("style");
      style.textContent = css;
      (this.#shadowRoot ?? this.getDocument().head).append(style);
      return () => style.remove();
    });
  }

  /** Moves everything into the document that the frame has now. */
  followFrame(): void {
    this.getDocument().body.append(...this.#appended.filter((node) => node.parentNode));
    for (const [attach, detach] of this.#attached) {
      detach();
      this.#attached.set(attach, attach());
    }
  }

  destroy(): void {
    for (const detach of this.#attached.values()) detach();
    this.#attached.clear();
    this.#listenings.clear();
    this.#appended = [];
    this.#shadowRoot = undefined;
    this.#iframe = undefined;
  }

  #attach(attach: Attach): () => void {
    this.#attached.set(attach, attach());
    return () => {
      this.#attached.get(attach)?.();
      this.#attached.delete(attach);
    };
  }
}
