import { emptyCopyOf, isBlank } from "#richtext/html";
import { keepCaret, prune, settle } from "./lines.ts";
import { isBlock } from "./structure.ts";

/** Takes an item out of its list, which is cut in two around it. In a nested list it becomes an item of the outer one. */
export function liftItem(caret: Range, item: HTMLElement): void {
  const list = item.parentElement;
  if (!list) return;
  keepCaret(caret, () => {
    const rest = splitBehind(item);
    const outer = list.parentElement;
    if (outer?.localName === "li") {
      const next = splitBehind(list);
      if (next.firstElementChild || !isBlank(next.textContent)) outer.after(next);
      outer.after(item);
      if (rest.firstElementChild) item.append(rest);
    } else {
      list.after(...linesOf(item), ...(rest.firstElementChild ? [rest] : []));
      item.remove();
    }
    prune(list);
  });
  settle(caret);
}

/** Moves what follows a node into a copy of its parent. */
function splitBehind(node: ChildNode): HTMLElement {
  const half = emptyCopyOf(node.parentNode as HTMLElement);
  while (node.nextSibling) half.append(node.nextSibling);
  return half;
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
