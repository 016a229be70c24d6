import { diagramNamespace } from "#diagram/stencilsets";

export const XMLNS = {
  XHTML: "http://www.w3.org/1999/xhtml",
  ERDF: "http://purl.org/NET/erdf/profile",
  RDF: "http://www.w3.org/1999/02/22-rdf-syntax-ns#",
  RDFS: "http://www.w3.org/2000/01/rdf-schema#",
  SCHEMA: `${diagramNamespace}/schema#`,
} as const;

export const xmlDeclaration = '<?xml version="1.0" encoding="UTF-8"?>';

/** A text, or a list of "tag" or "tag.class" followed by content and records of attributes. */
export type Structure = string | readonly unknown[];

/** Builds nodes from a nested list, and appends them to the parent if there is one. */
export function graft(
  namespace: string,
  parent: Node | null,
  structure: readonly unknown[],
  owner?: Document,
): Element;
export function graft(namespace: string, parent: Node | null, structure: Structure, owner?: Document): Node;
export function graft(
  namespace: string,
  parent: Node | null,
  structure: Structure,
  owner = parent?.ownerDocument ?? document,
): Node {
  const node =
    typeof structure === "string" ? owner.createTextNode(structure) : build(namespace, structure, owner);
  parent?.appendChild(node);
  return node;
}

function build(namespace: string, [first, ...items]: readonly unknown[], owner: Document): Element {
  const [, tag = "span", className] = /^([a-z][\w:-]*)(?:\.(\S+))?$/i.exec(String(first)) ?? [];
  const element = owner.createElementNS(namespace, tag);
  if (className) element.setAttribute("class", className);
  for (const item of items) {
    if (item === undefined || item === null) continue;
    if (Array.isArray(item)) graft(namespace, element, item);
    else if (["string", "number", "boolean"].includes(typeof item)) element.append(String(item));
    else if (Object.getPrototypeOf(item) === Object.prototype) {
      for (const [name, value] of Object.entries(item)) element.setAttribute(name, value);
    } else throw new Error(`Object ${item} is inscrutable as an graft arglet.`);
  }
  return element;
}

/**
 * The XML text of a node, without elements of the class "transient".
 *
 * @param keepParentNamespace leaves out the namespace declarations, for text that goes into a document
 */
export function serialize(node: Node, keepParentNamespace = false): string {
  if (node instanceof Text) return escapeXml(node.data);
  if (!(node instanceof Element) || node.classList.contains("transient")) return "";
  const attributes = new Map<string, string>();
  if (!keepParentNamespace) {
    attributes.set("xmlns", node.namespaceURI ?? XMLNS.XHTML).set("xmlns:diagram", diagramNamespace);
  }
  for (const { name, value } of node.attributes) attributes.set(name, value);
  const tag = node.prefix ? `${node.prefix}:${node.localName}` : node.localName;
  const start = [tag, ...Array.from(attributes, ([name, value]) => `${name}="${escapeAttribute(value)}"`)];
  if (!node.hasChildNodes()) return `<${start.join(" ")}/>`;
  const content = Array.from(node.childNodes, (child) =>
    serialize(child, keepParentNamespace || (child as Partial<Element>).namespaceURI === node.namespaceURI),
  );
  return `<${start.join(" ")}>${content.join("")}</${tag}>`;
}

/** XML can't hold control characters other than tabs and line breaks. */
const escapeXml = (text: string): string =>
  text
    .replace(/[^\P{Cc}\t\r\n]/gu, " ")
    .replaceAll("&", "&amp;")
    .replaceAll("<", "&lt;")
    .replaceAll(">", "&gt;");

const escapeAttribute = (text: string): string => escapeXml(text).replaceAll('"', "&quot;");
