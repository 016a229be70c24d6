import { isBlank, isText } from "#richtext/html";
import { prune, settle } from "./lines.ts";
import { isBlock } from "./structure.ts";

/** Takes an item out of its list, which is cut in two around it. In a nested list it becomes an item of the outer one. */
export function liftItem(caret: Range, item: HTMLElement): void {
  const list = item.parentElement;
  if (!list) return;
  // Moving a node takes the caret out of it.
  const { startContainer, startOffset } = caret;
  const rest = list.cloneNode() as HTMLElement;
  rest.removeAttribute("id");
  while (item.nextSibling) rest.append(item.nextSibling);
  const outer = list.parentElement;
  let line = item;
  if (outer?.localName === "li") {
    const behind = [];
    for (let node = list.nextSibling; node; node = node.nextSibling) behind.push(node);
    if (behind.some((node) => !isText(node) || !isBlank(node.data))) {
      const next = outer.cloneNode() as HTMLElement;
      next.removeAttribute("id");
      next.append(...behind);
      outer.after(next);
    }
    outer.after(item);
    if (rest.firstElementChild) item.append(rest);
  } else {
    const lines = linesOf(item);
    line = lines[0] ?? item;
    list.after(...lines, ...(rest.firstElementChild ? [rest] : []));
    item.remove();
  }
  prune(list);
  if (startContainer === item) caret.setStart(line, Math.min(startOffset, line.childNodes.length));
  else caret.setStart(startContainer, startOffset);
  settle(caret);
}

/** The text of an item or a cell as a line with its look, and its other blocks as they are. */
export function linesOf(item: HTMLElement): HTMLElement[] {
  const lines: HTMLElement[] = [];
  let line: HTMLElement | undefined;
  for (const node of [...item.childNodes]) {
    if (isBlock(node)) {
      lines.push(node as HTMLElement);
      line = undefined;
      continue;
    }
    if (!line) {
      line = document.createElement("div");
      line.className = [...item.classList].filter((name) => name.startsWith("format-")).join(" ");
      line.style.cssText = item.style.cssText;
      for (const name of ["class", "style"]) if (!line.getAttribute(name)) line.removeAttribute(name);
      lines.push(line);
    }
    line.append(node);
  }
  return lines;
}
