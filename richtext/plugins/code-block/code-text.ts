import { diffWordsWithSpace } from "diff";
import { hasContent, isElement, textNodesOf } from "#richtext/html";

/** Beyond so many changed words, the whole text counts as changed, which keeps the comparison short. */
const mostChanges = 2000;

/** The element's text, including the line breaks that the browser has typed as `br`. */
export function codeOf(element: Element | null): string {
  const copy = element?.cloneNode(true) as Element | undefined;
  if (copy) writeLineBreaks(copy);
  return copy?.textContent ?? "";
}

export function writeLineBreaks(code: Element): void {
  for (const lineBreak of code.querySelectorAll("br")) lineBreak.replaceWith("\n");
}

/**
 * Gives the element a new text. Links, comments and formats stay on the words that stay, and comments also at their
 * place. Returns whether a link went, because nothing of its text is left.
 */
export function changeCode(code: Element, text: string): boolean {
  writeLineBreaks(code);
  const marked = [...code.querySelectorAll("*")].filter(({ textContent }) => textContent);
  const remaining = textNodesOf(code);
  let last: Text | undefined;
  for (const { value, added, removed } of compareWords(code.textContent, text)) {
    if (added) {
      const inserted = new Text(value);
      if (last) placeOf(last, code).after(inserted);
      else code.prepend(inserted);
      last = inserted;
      continue;
    }
    for (let length = value.length; length > 0; ) {
      const node = remaining.shift();
      if (!node) break;
      if (node.length > length) remaining.unshift(node.splitText(length));
      length -= node.length;
      if (removed) node.data = "";
      last = node;
    }
  }
  const emptied = marked.filter((element) => !element.textContent && !hasContent(element));
  for (const element of emptied) element.remove();
  return emptied.some((element) => element.localName === "a");
}

function compareWords(before: string, after: string) {
  return (
    diffWordsWithSpace(before, after, { maxEditLength: mostChanges }) ?? [
      { value: before, removed: true, added: false },
      { value: after, removed: false, added: true },
    ]
  );
}

/** What a new text behind `last` follows: it never goes to the end of a link, unless it replaces a part of it. */
function placeOf(last: Text, code: Element): ChildNode {
  let place: ChildNode = last;
  while (place.parentElement && place.parentElement !== code) {
    const parent: Element = place.parentElement;
    if (last.length > 0 ? place.nextSibling : parent.textContent) break;
    place = parent;
  }
  // The marker of a comment stays at the commented text.
  while (isElement(place.nextSibling) && !place.nextSibling.textContent) place = place.nextSibling;
  return place;
}
