import { HtmlEditor, loadPlugins, pluginNames } from "../index.ts";

let close = () => {};
let keyTimes: number[] = [];

function documentOf(paragraphs: number): string {
  const paragraph = (index: number) =>
    `<div>Paragraph ${index} has <span class="format-bold">bold words</span>, a <a href="#a">link</a> and enough other text to fill most of a line.</div>`;
  return Array.from({ length: paragraphs }, (_, index) => paragraph(index)).join("");
}

/** An editor with every plugin and a subscriber. */
async function openEditor(paragraphs: number): Promise<HtmlEditor> {
  close();
  const host = document.body.appendChild(document.createElement("div"));
  const editor = new HtmlEditor(host);
  close = () => {
    editor.destroy();
    host.remove();
  };
  await loadPlugins(editor, pluginNames);
  editor.subscribeToContentChange((html) => html.charCodeAt(html.length >> 1));
  editor.replaceContent(documentOf(paragraphs));
  return editor;
}

function openBareElement(paragraphs: number): HTMLElement {
  close();
  const element = document.body.appendChild(document.createElement("div"));
  close = () => element.remove();
  element.style.font = "1rem / 1.5 system-ui";
  return Object.assign(element, { contentEditable: "true", innerHTML: documentOf(paragraphs) });
}

const nextPaint = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

window.addEventListener(
  "keydown",
  ({ timeStamp }) => void nextPaint().then(() => keyTimes.push(performance.now() - timeStamp)),
  true,
);

Object.assign(window, {
  /** Puts the caret into the middle paragraph. */
  async prepareTyping(isBare: boolean, paragraphs: number) {
    const content = isBare ? openBareElement(paragraphs) : (await openEditor(paragraphs)).getContainer();
    const line = content.children[paragraphs / 2] as Element;
    content.focus();
    getSelection()?.collapse(line.firstChild, 4);
    line.scrollIntoView({ block: "center" });
    await nextPaint();
    keyTimes = [];
  },

  /** Milliseconds from each key press to the end of its frame. */
  async takeKeyTimes() {
    await nextPaint();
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
