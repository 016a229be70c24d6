/** Constructed style sheets, which also work on pages whose policy forbids inline styles. */

/** Only the owner and its shadow roots can adopt the sheet. */
export function createSheet(css: string, owner: Document = document): CSSStyleSheet {
  const sheet = new (owner.defaultView ?? window).CSSStyleSheet();
  sheet.replaceSync(css);
  return sheet;
}

const sharedSheets = new Map<string, CSSStyleSheet>();

/** The sheet for a text that many places use, which is parsed once a page. */
export function sharedSheet(css: string): CSSStyleSheet {
  const sheet = sharedSheets.get(css) ?? createSheet(css);
  sharedSheets.set(css, sheet);
  return sheet;
}

/** Adds a sheet to a document or shadow root that doesn't have it yet. Returns how to remove it. */
export function adoptSheet(root: DocumentOrShadowRoot, sheet: CSSStyleSheet): () => void {
  if (!root.adoptedStyleSheets.includes(sheet)) root.adoptedStyleSheets.push(sheet);
  return () => {
    root.adoptedStyleSheets = root.adoptedStyleSheets.filter((other) => other !== sheet);
  };
}

/** The document or shadow root whose sheets apply to an element. */
export function styleRootOf(element: Element): DocumentOrShadowRoot {
  const root = element.getRootNode();
  return root instanceof ShadowRoot ? root : element.ownerDocument;
}

/** Lets `style` attributes apply that such a policy has ignored. */
export function applyStyleAttributes(elements: Iterable<HTMLElement>): void {
  for (const element of elements)
    if (element.style.length === 0) element.style.cssText = element.getAttribute("style") ?? "";
}
