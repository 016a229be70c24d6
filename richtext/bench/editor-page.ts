import { nextPaint } from "#base/frames";
import { HtmlEditor, loadPlugins, pluginNames } from "../index.ts";

let close = () => {};
let keyTimes: number[] = [];
/** The document as the host knows it. */
let readDocument = () => "";

function documentOf(paragraphs: number): string {
  const paragraph = (index: number) =>
    `<div>Paragraph ${index} has <span class="format-bold">bold words</span>, a <a href="#a">link</a> and enough other text to fill most of a line.</div>`;
  return Array.from({ length: paragraphs }, (_, index) => paragraph(index)).join("");
}

/** An editor with every plugin, and a subscriber that takes `subscriberTime` milliseconds. */
async function openEditor(paragraphs: number, subscriberTime = 0): Promise<HtmlEditor> {
  close();
  const host = document.body.appendChild(document.createElement("div"));
  const editor = new HtmlEditor(host);
  close = () => {
    editor.destroy();
    host.remove();
    readDocument = () => "";
  };
  await loadPlugins(editor, pluginNames);
  editor.subscribeToContentChange((html) => {
    readDocument = () => html;
    const end = performance.now() + subscriberTime;
    while (performance.now() < end);
  });
  editor.replaceContent(documentOf(paragraphs));
  return editor;
}

function openBareElement(paragraphs: number): HTMLElement {
  close();
  const element = document.body.appendChild(document.createElement("div"));
  close = () => element.remove();
  readDocument = () => element.innerHTML;
  // Laid out and clipped like the editor's content, so that only the editor's own work makes the difference.
  element.style.cssText = "font: 1rem / 1.5 system-ui; padding: 1rem; overflow-x: auto; contain: paint";
  return Object.assign(element, { contentEditable: "true", innerHTML: documentOf(paragraphs) });
}

window.addEventListener(
  "keydown",
  ({ timeStamp }) => void nextPaint().then(() => keyTimes.push(performance.now() - timeStamp)),
  true,
);

Object.assign(window, {
  /** Puts the caret into the middle paragraph. */
  async prepareTyping(isBare: boolean, paragraphs: number, subscriberTime: number) {
    const content = isBare
      ? openBareElement(paragraphs)
      : (await openEditor(paragraphs, subscriberTime)).getContainer();
    const line = content.children[paragraphs / 2] as Element;
    content.focus();
    getSelection()?.collapse(line.firstChild, 4);
    line.scrollIntoView({ block: "center" });
    await nextPaint();
    keyTimes = [];
  },

  /** Milliseconds from each key press to the end of its frame. */
  async takeKeyTimes(typed: string) {
    await nextPaint();
    if (keyTimes.length !== typed.length || !readDocument().includes(`Para${typed}graph`))
      throw new Error("The keys didn't reach the document.");
    return keyTimes;
  },

  /** Milliseconds for a document of which no line has been formatted before. */
  async timeGetHtml(paragraphs: number) {
    const editor = await openEditor(paragraphs);
    editor.replaceContent(documentOf(paragraphs));
    const start = performance.now();
    editor.getHtml();
    return performance.now() - start;
  },

  async createAndDestroy(count: number) {
    for (let index = 0; index < count; index++) {
      await openEditor(20);
      await new Promise((resolve) => setTimeout(resolve));
    }
    close();
    close = () => {};
  },
});
