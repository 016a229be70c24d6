import { EditorDomContext } from "./dom-context.ts";

export type EditorMode = "direct" | "shadowRoot" | "iframe";

export interface HtmlEditorOptions {
  /** Where the content lives; "direct" means in the element itself, also in a host's shadow root. */
  mode?: EditorMode;
  /** In mode "shadowRoot": the root that the element lies in. Without it, the editor attaches one to the element. */
  shadowRoot?: ShadowRoot;
  /** In mode "iframe": a frame to use. Without it, the editor makes one in the element. */
  iframe?: HTMLIFrameElement;
  /** The address in front of `locales/…`: empty, or ending in "/". By default, the folder that holds the script. */
  localisationFolder?: string;
}

export interface Mount {
  context: EditorDomContext;
  shadowRoot?: ShadowRoot;
  iframe?: HTMLIFrameElement;
  /** Settles when the content is in its place. */
  ready: Promise<void>;
}

/** Puts the content area where the mode wants it. */
export function mount(
  content: HTMLElement,
  element: HTMLElement,
  options: HtmlEditorOptions,
  signal: AbortSignal,
): Mount {
  if (options.mode === "iframe") return mountInFrame(content, element, options.iframe, signal);
  const ready = Promise.resolve();
  if (options.mode !== "shadowRoot" || options.shadowRoot) {
    element.append(content);
    const shadowRoot = options.shadowRoot ?? shadowRootAround(element);
    return { context: new EditorDomContext(shadowRoot, undefined, element), shadowRoot, ready };
  }
  // A shadow root can't be detached, so an earlier editor may have left one.
  const shadowRoot = element.shadowRoot ?? element.attachShadow({ mode: "open" });
  const wrapper = document.createElement("div");
  wrapper.className = "shadow-editor-container";
  wrapper.append(content);
  shadowRoot.append(wrapper);
  signal.addEventListener("abort", () => wrapper.remove());
  copyPageStyles(shadowRoot, signal);
  return { context: new EditorDomContext(shadowRoot), shadowRoot, ready };
}

/** Where the host has put the element: only that root's styles and selection reach it. */
function shadowRootAround(element: HTMLElement): ShadowRoot | undefined {
  const root = element.getRootNode();
  return root instanceof ShadowRoot ? root : undefined;
}

function mountInFrame(
  content: HTMLElement,
  element: HTMLElement,
  given: HTMLIFrameElement | undefined,
  signal: AbortSignal,
): Mount {
  const iframe = given ?? document.createElement("iframe");
  const context = new EditorDomContext(undefined, iframe);
  element.append(content);
  const ready = new Promise<void>((resolve) => {
    // A frame gets a new document whenever it is put into the page.
    const enter = () => {
      const frame = iframe.contentDocument;
      if (frame && !given) leaveQuirksMode(frame);
      if (!frame?.body || frame === content.ownerDocument) return;
      if (!given) frame.body.style.cssText = "margin: 0; padding: 0; min-height: 100vh; overflow: auto";
      // Else a caret that moves up goes behind the toolbar, which stays in view.
      frame.documentElement.style.scrollPaddingTop = "5rem";
      copyPageStyles(frame.head, signal);
      // What plugins have put around the content, such as the toolbar, moves with it.
      frame.body.append(
        ...(content.parentElement?.querySelectorAll(":scope > [data-richtext]") ?? [content]),
      );
      context.followFrame();
      resolve();
    };
    iframe.addEventListener("load", enter, { signal });
    if (given) {
      enter();
      resolve();
    } else {
      iframe.title = "Rich text";
      iframe.style.cssText = "display: block; width: 100%; height: 100%; min-height: 500px; border: none";
      element.append(iframe);
    }
  });
  return { context, iframe, ready };
}

/** A blank frame has no doctype. Writing one takes effect at once, whereas `srcdoc` would load later. */
function leaveQuirksMode(frame: Document): void {
  if (frame.doctype) return;
  frame.write("<!doctype html>");
  frame.close();
}

/** Lets the page's own rules and fonts apply to the content as they would in the page. */
function copyPageStyles(target: ParentNode, signal: AbortSignal): void {
  const copy = () => {
    for (const source of document.querySelectorAll('style, link[rel~="preload"][as="style"]')) {
      const style = source.cloneNode(true) as Element;
      if (source instanceof HTMLLinkElement) Object.assign(style, { rel: "stylesheet", href: source.href });
      target.append(style);
      signal.addEventListener("abort", () => style.remove());
    }
  };
  if (document.readyState === "complete") copy();
  else window.addEventListener("load", copy, { once: true, signal });
}
