import { diagramNamespace } from "#diagram/stencilsets";

export const svgNamespace = "http://www.w3.org/2000/svg";

/** Marks a link in a drawing; stencil views mark it with an `onclick`, which never runs. */
export const linkMark = "data-link";

/**
 * Reads the SVG markup of a stencil's view. Hosts supply views, and they become part of the page: whatever could
 * run code is taken out.
 *
 * @param problem the message for markup that is no SVG document
 */
export function parseView(
  markup: string,
  problem = "DIAGRAM.Core.StencilSet.Stencil(_loadSVGOnSuccess): The response is not a valid SVG document.",
): Element {
  let root: Element | null = null;
  try {
    root = new DOMParser().parseFromString(markup, "text/xml").documentElement;
  } catch (error) {
    throw new Error(problem, { cause: error });
  }
  if (!root || !isSvg(root, "svg") || elementsIn(root).some(({ localName }) => localName === "parsererror")) {
    throw new Error(problem);
  }
  clean(root);
  return root;
}

const isSvg = (element: Element, name: string) =>
  element.namespaceURI === svgNamespace && element.localName === name;

/** Elements that run code, load documents, or change a link while it is shown. */
const refused = new Set([
  "script",
  "foreignobject",
  "animate",
  "set",
  "handler",
  "iframe",
  "object",
  "embed",
]);

function clean(element: Element): void {
  for (const { name, localName, value } of Array.from(element.attributes)) {
    const lower = (localName ?? name).toLowerCase();
    if (lower === "onclick") element.setAttribute(linkMark, "");
    const script =
      lower === "href" && !/^(#|https?:|data:image\/(png|jpeg|gif|webp);|[^:]*$)/i.test(value.trim());
    if (lower.startsWith("on") || script) element.removeAttribute(name);
  }
  for (const child of childElements(element)) {
    const known = child.namespaceURI === svgNamespace || child.namespaceURI === diagramNamespace;
    if (!known || refused.has(child.localName.toLowerCase())) element.removeChild(child);
    else clean(child);
  }
}

export const childElements = (parent: Node): Element[] =>
  Array.from(parent.childNodes).filter((child): child is Element => child.nodeType === 1);

/** The element and all elements inside it, in document order. */
export const elementsIn = (element: Element): Element[] => [
  element,
  ...childElements(element).flatMap(elementsIn),
];

/** The element and those around it, from the inside out, up to and including `top`. */
export const ancestorsIn = (element: Element, top: Element): Element[] =>
  element === top ? [top] : [element, ...ancestorsIn(element.parentNode as Element, top)];

/** An attribute of the editor's own namespace; nothing if it is missing or empty. */
export const diagramAttribute = (element: Element, name: string): string | undefined =>
  element.getAttributeNS(diagramNamespace, name) || undefined;

export const findDiagramElements = (root: Element, name: string): Element[] =>
  elementsIn(root).filter(
    (element) => element.namespaceURI === diagramNamespace && element.localName === name,
  );

export const findSvgElements = (root: Element, name: string): Element[] =>
  elementsIn(root).filter((element) => isSvg(element, name));
