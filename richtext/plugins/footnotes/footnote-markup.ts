import { newId } from "#base/id";
import { hasContent, isBlank, isElement } from "#richtext/html";
import {
  createDivElement,
  createParagraphElement,
  createRuleElement,
  createTaggedElement,
} from "#richtext/ui";
import { type DocumentFootnotes, type Footnote, linesOf, showsSame } from "./footnote-manager.ts";

export const referenceSelector = ".footnote-ref[data-footnote-id]";
const itemPrefix = "footnote-";

/** Not editable, so that text typed after it doesn't become part of it. */
export function createReference(id: string, number: number): HTMLElement {
  const reference = createTaggedElement("sup", "footnote-ref", `[${number}]`);
  reference.dataset.footnoteId = id;
  return Object.assign(reference, { contentEditable: "false" });
}

export function readFootnotes(container: HTMLElement): DocumentFootnotes {
  const sections = sectionsOf(container);
  return {
    listed:
      sections.length > 0
        ? [...itemsById(sections)].map(([id, item]) => ({ id, content: contentOf(item) }))
        : undefined,
    references: referencesIn(container).map(({ id, element }) => ({
      id,
      number: Number(/\d+/.exec(element.textContent)?.[0] ?? Infinity),
    })),
  };
}

/** Builds the section at the document's end. An item whose text is unchanged keeps its formatting. */
export function writeFootnotes(container: HTMLElement, footnotes: Footnote[], heading: string): void {
  const sections = sectionsOf(container);
  const items = itemsById(sections);
  for (const section of sections) section.replaceWith(...addedLines(section, heading));
  if (footnotes.length === 0) return;
  const list = createTaggedElement("ol", "footnotes-list");
  for (const { id, content } of footnotes) {
    const existing = items.get(id);
    const item = existing && showsSame(contentOf(existing), content) ? existing : createItem(content);
    list.append(Object.assign(item, { id: itemPrefix + id }));
  }
  const section = createDivElement("footnotes-section");
  section.append(
    createRuleElement("my-8"),
    createTaggedElement("h2", "text-xl font-semibold mb-4", heading),
    list,
  );
  container.append(section);
  // Numbers shift when the user adds items to the list or takes some out.
  for (const { id, element } of referencesIn(container)) {
    const text = `[${footnotes.findIndex((footnote) => footnote.id === id) + 1}]`;
    if (element.textContent !== text) element.textContent = text;
  }
}

/** A pasted document brings its own, which becomes one with that of this document. */
const sectionsOf = (container: HTMLElement) => [...container.querySelectorAll(".footnotes-section")];

/** What the user has written in the section beside its own parts, such as after leaving the list with Enter. */
function addedLines(section: Element, heading: string): Node[] {
  const ownParts = ["hr", "h2"].map((tag) => section.querySelector(`:scope > ${tag}`));
  // Clearing all formats makes the heading a plain line.
  const isOwn = (child: Element) =>
    ownParts.includes(child) || child.matches(".footnotes-list") || child.textContent.trim() === heading;
  return [...section.childNodes].filter((node) =>
    isElement(node) ? !isOwn(node) && hasContent(node) : !isBlank(node.textContent),
  );
}

function referencesIn(container: HTMLElement) {
  const elements = [...container.querySelectorAll<HTMLElement>(referenceSelector)];
  return elements.map((element) => ({ id: element.dataset.footnoteId ?? "", element }));
}

/** An item that the user added with Enter has no id, or its neighbor's. It gets one of its own. */
function itemsById(sections: Element[]): Map<string, Element> {
  const items = new Map<string, Element>();
  for (const item of sections.flatMap((section) => [...section.querySelectorAll(".footnotes-list > li")])) {
    if (!item.id.startsWith(itemPrefix) || items.has(item.id.slice(itemPrefix.length)))
      item.id = itemPrefix + newId();
    items.set(item.id.slice(itemPrefix.length), item);
  }
  return items;
}

function createItem(content: string): HTMLElement {
  const item = createTaggedElement("li");
  item.append(...linesOf(content).map((line) => createParagraphElement("footnote-line", line)));
  return item;
}

function contentOf(item: Element): string {
  const copy = item.cloneNode(true) as Element;
  for (const lineEnd of copy.querySelectorAll("p, div, br")) lineEnd.after("\n");
  return linesOf(copy.textContent).join("\n");
}
