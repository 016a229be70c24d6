import {
  breakLine,
  copyRange,
  coverAtoms,
  deleteTo,
  insertLines,
  insertParagraphs,
  isBlock,
  neighborOf,
  plainTextOf,
} from "#richtext/editing";
import { closestElement, isElement, isText, parseDocument, parsePiece } from "#richtext/html";
import type { HtmlEditor } from "./editor.ts";
import { portableMarkup } from "./portable-markup.ts";

/** What was last copied from an editor of this page: its text, by which the clipboard is recognized, and its markup. */
let copied: { text: string; html: string } | undefined;

/**
 * Routes copy, paste and drop. Only markup of an editor enters this way: other text is inserted as plain text, and files
 * become events.
 */
export class TransferHandler {
  /** The selection that is being dragged. */
  #dragged: Range | null = null;
  /** The caret that lines have left which were pasted whole, up to the start of the next one. */
  #pastedLine: Range | null = null;

  constructor(private readonly editor: HtmlEditor) {}

  listen(signal: AbortSignal): void {
    const { editor } = this;
    const container = editor.getContainer();
    const on = <Type extends keyof HTMLElementEventMap>(
      type: Type,
      handle: (e: HTMLElementEventMap[Type]) => void,
    ) => container.addEventListener(type, handle, { signal });
    for (const type of ["copy", "cut"] as const) on(type, (e) => this.#copy(e));
    on("paste", (e) => this.handlePaste(e));
    on("drop", (e) => this.handleDrop(e));
    on("dragstart", (e) => {
      editor.triggerEvent("drag-start", { e });
      this.#dragged = e.defaultPrevented ? null : this.#draggedRange(e);
      if (this.#dragged) this.#copyTo(e.dataTransfer);
    });
    on("dragend", (e) => {
      this.#dragged = null;
      editor.triggerEvent("drag-end", { e });
    });
    on("dragenter", (e) => {
      this.#showDropTarget(e, true);
      editor.triggerEvent("drag-enter", { e });
    });
    on("dragover", (e) => {
      this.#showDropTarget(e, true);
      if (e.dataTransfer) e.dataTransfer.dropEffect = "copy";
      editor.triggerEvent("drag-over", { e });
    });
    on("dragleave", (e) => {
      this.#showDropTarget(e, false);
      editor.triggerEvent("drag-leave", { e });
    });
  }

  handlePaste(e: ClipboardEvent): void {
    // A plugin may have a place of its own for what is pasted.
    if (e.defaultPrevented || !this.#isEditable) return;
    e.preventDefault();
    const { clipboardData: data } = e;
    // A spreadsheet program adds a picture of its cells.
    if (data && !this.#insertText(data)) void this.#handleFileDrop([...data.files], e);
  }

  handleDrop(e: DragEvent): void {
    this.#showDropTarget(e, false);
    const { dataTransfer: data } = e;
    const source = this.#dragged;
    this.#dragged = null;
    if (!this.#isEditable) return;
    const place = placeAt(this.editor, e);
    if (data && data.files.length > 0 && !source) void this.#handleFileDrop([...data.files], e);
    else if (data && !source?.isPointInRange(place.startContainer, place.startOffset)) {
      if (source && !e.ctrlKey && !e.altKey) this.editor.edit((range) => moveCaret(range, place, source));
      else this.editor.select(place);
      this.#insertText(data);
    }
    this.editor.triggerEvent("drag-drop", { e });
  }

  get #isEditable(): boolean {
    return this.editor.getContainer().isContentEditable;
  }

  /** A link or picture can be dragged without being selected. */
  #draggedRange({ target }: DragEvent): Range | null {
    const range = this.editor.getRange();
    if (range && isElement(target) && (range.collapsed || !range.intersectsNode(target))) {
      range.selectNode(target);
      this.editor.getSelector().select(range);
    }
    if (range) coverAtoms(range);
    return range;
  }

  #copy(e: ClipboardEvent): void {
    // A plugin may have something of its own that is selected.
    if (e.defaultPrevented || !this.#copyTo(e.clipboardData)) return;
    e.preventDefault();
    if (e.type !== "cut" || !this.#isEditable) return;
    // As the browser would go on.
    const deletion = { inputType: "deleteByCut", bubbles: true, cancelable: true, composed: true };
    this.editor.getContainer().dispatchEvent(new InputEvent("beforeinput", deletion));
  }

  /** False if nothing is selected, or what the browser copies better. */
  #copyTo(data: DataTransfer | null): boolean {
    const range = this.editor.getRange();
    if (!range || range.collapsed) return false;
    copied = undefined;
    // Browsers that select cells by a range each copy their table.
    if (this.editor.getSelector().getRanges().length > 1) return false;
    const { commonAncestorContainer: container } = range;
    // Elsewhere, markup wouldn't keep its lines and blanks.
    if (closestElement(container, "pre")) return false;
    const html = copyRange(range);
    // Browsers leave out what is read-only, write out the texts of pictures, and tear the rows of some tables.
    writeCopied(data, plainTextOf(parsePiece(html)), html, closestElement(container, "a[href]"));
    return true;
  }

  #showDropTarget(e: DragEvent, isShown: boolean): void {
    e.preventDefault();
    this.editor.getContainer().classList.toggle("drag-overlay", isShown);
  }

  /** False if the data has no text. */
  #insertText(data: DataTransfer): boolean {
    const { editor } = this;
    // Office programs write a line break within a paragraph as a control character.
    const plain = data.getData("text/plain").replace(/[\v\f\u2028\u2029]/g, "\n");
    const html = data.getData("text/html");
    // Spreadsheet programs end each row by a line break.
    const text =
      (/<table/i.test(html) ? plain.replace(/\r?\n$/, "") : plain) || plainTextOf(parseDocument(html)).trim();
    const lines = copiedLines(editor, data, text);
    const isWhole = lines ? endsWithLine(lines) : /[\r\n]$/.test(text);
    const look = editor.getTypingLook()?.formats;
    if (lines || /[\r\n]/.test(text))
      editor.replaceSelection((range) => {
        // A line that was pasted whole can have left the caret behind it.
        if (isWhole && this.#isAtPastedLine(range)) breakLine(range);
        if (lines) insertLines(range, lines);
        else insertParagraphs(range, text, look);
      });
    else if (text) editor.insertTextAtCursor(text);
    this.#pastedLine = isWhole ? editor.getRange() : null;
    if (text) editor.triggerEvent("text-drop", text);
    return lines !== undefined || text !== "";
  }

  #isAtPastedLine({ startContainer: node, startOffset, collapsed }: Range): boolean {
    const last = this.#pastedLine;
    return (
      collapsed && node === last?.startContainer && startOffset === last.startOffset && !startsLine(last)
    );
  }

  /** A file that can't be read ends the series. */
  async #handleFileDrop(files: File[], e: ClipboardEvent | DragEvent): Promise<void> {
    for (const file of files) {
      const content = await readFileContent(file).catch(console.error);
      if (!content) return;
      this.editor.triggerEvent("file-drop", { type: file.type, name: file.name, content, e });
    }
  }
}

/**
 * Gives a text with its markup to the clipboard or a drag. It can be pasted in any editor of this page. Other programs also
 * get the link around it.
 */
export function writeCopied(
  data: DataTransfer | null,
  text: string,
  html: string,
  link?: Element | null,
): void {
  copied = { text, html };
  data?.setData("text/plain", text);
  data?.setData("text/html", portableMarkup(html, link));
}

/** The markup of what was copied from an editor of this page, if that is what the data holds. */
export function copiedLines(
  editor: HtmlEditor,
  data: DataTransfer,
  text = data.getData("text/plain"),
): DocumentFragment | undefined {
  // To paste without formats, browsers leave out the markup.
  if (!copied || data.files[0] || !data.getData("text/html")) return undefined;
  if (withoutBlanks(text) !== withoutBlanks(copied.text)) return undefined;
  const lines = parsePiece(copied.html);
  for (const element of editor.getContainer().querySelectorAll("[id]")) {
    const copy = lines.getElementById(element.id);
    // A heading that is moved leaves its empty line behind.
    if (copy) (element.innerHTML === "<br>" ? element : copy).removeAttribute("id");
  }
  return lines;
}

/** The text of a text file, a data URL for any other. */
export async function readFileContent(file: File): Promise<string> {
  const { readAsDataUrl, textOfFile } = await import("#base/file");
  const content = await (file.type.startsWith("text/") ? textOfFile(file) : readAsDataUrl(file));
  if (!content) throw new Error("Failed to read file");
  return content;
}

/** An empty element stands for the line that the selection went up to. */
function endsWithLine({ lastChild }: DocumentFragment): boolean {
  return isBlock(lastChild) && lastChild?.nodeName !== "HR" && !lastChild?.hasChildNodes();
}

function startsLine(caret: Range): boolean {
  const previous = neighborOf(caret, "previousSibling");
  if (isText(previous))
    return /\n$/.test(
      previous === caret.startContainer ? previous.data.slice(0, caret.startOffset) : previous.data,
    );
  return !previous || isBlock(previous) || previous.nodeName === "BR";
}

/** Puts the caret at a place, and deletes what is moved there. */
function moveCaret(caret: Range, place: Range, moved: Range): void {
  // The place's line can be joined with another, which only an atom outlives.
  const marker = document.createElement("img");
  place.insertNode(marker);
  deleteTo(moved, "character", "nextSibling");
  caret.selectNode(marker);
  marker.remove();
}

/** Where something is dropped, or else the end of the selection or of the document. */
export function placeAt(editor: HtmlEditor, { clientX, clientY }: MouseEvent): Range {
  const container = editor.getContainer();
  const page = container.ownerDocument;
  const shadowRoot = editor.getShadowRoot();
  const position = page.caretPositionFromPoint?.(clientX, clientY, {
    shadowRoots: shadowRoot ? [shadowRoot] : [],
  });
  const range = position ? page.createRange() : page.caretRangeFromPoint?.(clientX, clientY);
  if (position) range?.setStart(position.offsetNode, position.offset);
  if (range && container.contains(range.startContainer)) return range;
  let selected = editor.getRange();
  if (!selected) {
    selected = page.createRange();
    selected.selectNodeContents(container);
  }
  selected.collapse(false);
  return selected;
}

const withoutBlanks = (text: string) => text.replace(/\s/g, "");
