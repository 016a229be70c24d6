import type { HtmlEditor } from "#richtext/core";
import { parseDocument, parseInert, serialize } from "#richtext/html";

/** Like `replaceContent`, but leaves the lines that both versions start and end with: a long document takes long to build. */
export function replaceChangedLines(editor: HtmlEditor, html: string): void {
  const container = editor.getContainer();
  const before = [...parseInert(editor.getHtml()).children];
  const changed = parseInert(html);
  const after = [...changed.children];
  while (before[0] && after[0]?.isEqualNode(before[0])) {
    before.shift();
    after.shift()?.remove();
  }
  const start = container.childNodes.length - before.length;
  while (before.length > 0 && after.at(-1)?.isEqualNode(before.at(-1) ?? null)) {
    before.pop();
    after.pop()?.remove();
  }
  const replaced = [...container.childNodes].slice(Math.max(0, start), start + before.length);
  const next = container.childNodes[start + before.length] ?? null;
  container.insertBefore(parseDocument(serialize(changed)), next);
  for (const node of replaced) node.remove();
  editor.normalizeContent();
  // Where the browser has left text outside any line, the lines aren't those of the text.
  if (editor.getHtml() !== html) editor.replaceContent(html);
}
