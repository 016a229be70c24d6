import { removeEditingMarks, replaceLegacyElements } from "./editing-marks.ts";
import { isBlank, isBlockElement, isElement, isText } from "./nodes.ts";

export interface HtmlOutputFormatterOptions {
  /** Blanks for each level. */
  indentSize?: number;
  /** Has no effect: lines are never wrapped. */
  maxLineLength?: number;
}

const voidTags = new Set("area base br col embed hr img input link meta param source track wbr".split(" "));

/**
 * Writes a document as it is stored: without editing marks, and indented. A line breaks only next to the tag of a
 * block, where HTML ignores white space, so formatting never changes what is shown and can be repeated.
 */
export class HtmlOutputFormatter {
  readonly #indentSize: number;
  readonly #inertDocument = parseInert("").ownerDocument;

  constructor({ indentSize = 2 }: HtmlOutputFormatterOptions = {}) {
    this.#indentSize = indentSize;
  }

  format(html: string): string {
    return this.#write(parseWithoutForms(html));
  }

  /** Formats copies of the nodes. */
  formatNodes(nodes: Iterable<Node>): string {
    const copy = this.#inertDocument.createDocumentFragment();
    for (const node of nodes) copy.append(this.#inertDocument.importNode(node, true));
    return this.#write(copy);
  }

  isVoidElement(tag: string): boolean {
    return voidTags.has(/^<([a-z\d-]+)/i.exec(tag)?.[1]?.toLowerCase() ?? "");
  }

  #write(root: DocumentFragment): string {
    replaceLegacyElements(root);
    removeEditingMarks(root);
    removeIndentation(root);
    protectLeadingLineBreaks(root);
    let output = "";
    let depth = 0;
    const breakLine = () => {
      output += `\n${" ".repeat(depth * this.#indentSize)}`;
    };
    const writeChildren = (parent: Node) => {
      for (let node = parent.firstChild; node; node = node.nextSibling) {
        if (isText(node)) output += escapeText(node.data);
        if (!isElement(node)) continue;
        if (standsAlone(node) || isLineEdge(node.previousSibling)) breakLine();
        if (isIndented(node)) writeBlock(node);
        else output += node.outerHTML;
      }
    };
    const writeBlock = (block: HTMLElement) => {
      const endTag = `</${block.localName}>`;
      const startTag = (block.cloneNode() as Element).outerHTML.slice(0, -endTag.length);
      output += startTag;
      // In the stored form, a bare paragraph doesn't deepen the indentation.
      if (startTag !== "<p>") depth++;
      writeChildren(block);
      depth = Math.max(0, depth - 1);
      breakLine();
      output += endTag;
    };
    writeChildren(root);
    return output.replace(/^[ \t\n\f\r]+/, "");
  }
}

/** Nodes that load and run nothing as long as they stay out of the page. They aren't sanitized. */
export function parseInert(html: string): DocumentFragment {
  const template = document.createElement("template");
  template.innerHTML = html;
  return template.content;
}

/** Like `parseInert`, with forms replaced by their content: a form's fields can hide its methods and properties. */
export function parseWithoutForms(html: string): DocumentFragment {
  const root = parseInert(html);
  for (const form of root.querySelectorAll("form")) {
    const range = root.ownerDocument.createRange();
    range.selectNodeContents(form);
    Element.prototype.replaceWith.call(form, range.extractContents());
  }
  return root;
}

/** The markup of a fragment, which this uses up. */
export function serialize(root: DocumentFragment): string {
  protectLeadingLineBreaks(root);
  const template = document.createElement("template");
  template.content.append(root);
  return template.innerHTML;
}

/** For text and for attribute values in quotes. */
export function escapeHtml(text: string): string {
  return escapeText(text).replaceAll('"', "&quot;").replaceAll("'", "&#39;");
}

/** Removes the white space in the places where the formatter breaks lines. */
export function removeIndentation(parent: Node): void {
  for (const node of [...parent.childNodes]) {
    if (isElement(node) && isIndented(node)) removeIndentation(node);
    if (!isText(node)) continue;
    const endsLine = isLineEdge(node.nextSibling);
    if (isBlank(node.data) && (endsLine || isLineEdge(node.previousSibling))) node.remove();
    else if (endsLine) node.data = node.data.replace(/(?<![ \t\n\f\r])[ \t\n\f\r]+$/, "");
  }
}

/** A block that starts and ends a line: one that nothing takes out of the flow or into a line. */
export function standsAlone(node: Node): boolean {
  if (!isElement(node) || !isBlockElement(node)) return false;
  if (!node.hasAttributes()) return true;
  const inLine = /display:\s*(inline|none|contents)|float:\s*(left|right)|position:\s*(absolute|fixed)/i;
  return (
    !inLine.test(node.getAttribute("style") ?? "") &&
    !node.matches("[hidden], .hidden, .inline, .absolute, .format-text-inline")
  );
}

/** Whether a line starts or ends at this sibling. No sibling means the edge of the parent block. */
function isLineEdge(sibling: Node | null): boolean {
  return sibling === null || standsAlone(sibling);
}

/** A block in which white space at the edges of lines doesn't show. */
function isIndented(element: HTMLElement): boolean {
  if (element.localName === "pre" || voidTags.has(element.localName)) return false;
  return (
    standsAlone(element) && !/white-space[\w-]*:\s*(pre|break)/i.test(element.getAttribute("style") ?? "")
  );
}

/** Parsing drops a line break right after `<pre>`, so one that belongs to the text is written twice. */
function protectLeadingLineBreaks(root: DocumentFragment): void {
  for (const { firstChild } of root.querySelectorAll("pre")) {
    if (isText(firstChild) && firstChild.data.startsWith("\n")) firstChild.insertData(0, "\n");
  }
}

const entities: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", "\u00a0": "&nbsp;" };

function escapeText(text: string): string {
  return text.replace(/[&<>\u00a0]/g, (character) => entities[character] ?? character);
}
