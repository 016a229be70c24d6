import { isElement } from "#richtext/html";
import { coverAtoms, leaveTouchedAreas } from "./deletion.ts";
import { isFormat } from "./formats.ts";
import { isFrame, isIsolated } from "./structure.ts";

/** The selected nodes as markup, together with what gives them their meaning: formats, the list, the table of cells. */
export function copyRange(selected: Range): string {
  const range = selected.cloneRange();
  leaveTouchedAreas(range);
  coverAtoms(range);
  const holder = document.createElement("div");
  holder.append(range.cloneContents());
  let isInList = false;
  for (
    let node: Node | null = range.commonAncestorContainer;
    node && !isIsolated(node);
    node = node.parentNode
  ) {
    if (!isElement(node)) continue;
    const isList: boolean =
      !isInList && /^[uo]l$/.test(node.localName) && holder.firstElementChild?.localName === "li";
    if (!isList && !isFrame(node) && !isFormat(node)) continue;
    const copy = node.cloneNode() as HTMLElement;
    copy.append(...holder.childNodes);
    holder.append(copy);
    isInList ||= isList;
  }
  return holder.innerHTML;
}
