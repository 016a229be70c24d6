import {
  closestElement,
  hasContent,
  isBlockElement,
  isElement,
  isText,
  parseDocument,
  sanitizeToFragment,
} from "#richtext/html";
import { baseStyles, markStyleScope } from "#richtext/styles";
import { keepBlankAfter } from "./blanks.ts";
import { ContentWatcher } from "./content-watcher.ts";
import { type CursorPosition, positionOf, rangeAt } from "./cursor.ts";
import type { EditorDomContext } from "./dom-context.ts";
import { addEdgeLine } from "./edge-lines.ts";
import { EventBus } from "./event-bus.ts";
import { deleteAcrossLines, deleteAll } from "./line-deletion.ts";
import { leaveCodeBlock } from "./line-extraction.ts";
import { breakLine, insertNodes, insertText, normalizeLines } from "./lines.ts";
import { EditorLocaleManager, fillPlaceholders, type TextValues } from "./locale-manager.ts";
import { type EditorMode, type HtmlEditorOptions, type Mount, mount } from "./mount.ts";
import { NotificationManager, type NotificationType } from "./notifications.ts";
import { type EditorPlugin, type HotkeyTable, PluginManager } from "./plugin-manager.ts";
import { SelectionStore } from "./selection-store.ts";
import { TextFormatter } from "./text-formatter.ts";
import { readFileContent, TransferHandler } from "./transfers.ts";

/** Turns an element into an editable document. All beyond typing, Enter, paste and drop comes from plugins. */
export class HtmlEditor extends EventBus {
  readonly #lifetime = new AbortController();
  readonly #container = createContentArea();
  readonly #plugins = new PluginManager();
  readonly #selector = new SelectionStore(this.#container);
  readonly #textFormatter = new TextFormatter(this.#container, this.#selector);
  readonly #watcher = new ContentWatcher(this.#container, () => this.handleContentChange());
  readonly #transfers = new TransferHandler(this);
  readonly #localeManager: EditorLocaleManager;
  readonly #mount: Mount;
  #subscribers: ((html: string) => void)[] = [];
  #isObserverDisabled = false;
  /** Where the selection was when it last lay in the content. */
  #lastRange: Range | null = null;

  constructor(
    private readonly innerContainer: HTMLElement,
    private readonly options: HtmlEditorOptions = {},
  ) {
    super();
    const { signal } = this.#lifetime;
    this.#mount = mount(this.#container, innerContainer, options, signal);
    this.#mount.context.adoptStyles(baseStyles);
    this.#localeManager = new EditorLocaleManager("en", options.localisationFolder);
    void this.#localeManager.initialize();
    this.#listen(signal);
    this.normalizeContent();
  }

  // Parts

  /** The editable element, whose children are the document. */
  getContainer(): HTMLElement {
    return this.#container;
  }

  /** The element that the editor was made on. */
  getInnerContainer(): HTMLElement {
    return this.innerContainer;
  }

  getTextFormatter(): TextFormatter {
    return this.#textFormatter;
  }

  getSelector(): SelectionStore {
    return this.#selector;
  }

  getToolbar(): HTMLElement | null {
    return this.#plugins.getPlugin("toolbar")?.getToolbar?.() ?? null;
  }

  getDOMContext(): EditorDomContext {
    return this.#mount.context;
  }

  getMode(): EditorMode {
    return this.options.mode ?? "direct";
  }

  getShadowRoot(): ShadowRoot | null {
    return this.#mount.shadowRoot ?? null;
  }

  getIframe(): HTMLIFrameElement | null {
    return this.#mount.iframe ?? null;
  }

  waitForIframeReady(): Promise<void> {
    return this.#mount.ready;
  }

  /** Adds the rules, unscoped, to the root that the editor lives in. They leave with the editor. */
  addStyle(css: string): void {
    this.#mount.context.addStyle(css);
  }

  // Plugins

  use(plugin: EditorPlugin): boolean {
    return succeeds(`Failed to initialize plugin ${plugin.name}:`, () => {
      this.#plugins.register(plugin);
      plugin.initialize(this);
    });
  }

  remove(plugin: EditorPlugin | string): boolean {
    const name = typeof plugin === "string" ? plugin : plugin.name;
    return succeeds(`Failed to remove plugin ${name}:`, () => this.#plugins.unregister(name));
  }

  getPlugins(): Map<string, EditorPlugin> {
    return this.#plugins.getPlugins();
  }

  getHotkeys(): HotkeyTable {
    return this.#plugins.getHotkeys();
  }

  // The document

  getHtml(): string {
    return this.isDestroyed() ? "" : this.#watcher.getHtml();
  }

  /** Keeps the document as it is now. Its text is made when the returned function is called. */
  captureHtml(): () => string {
    return this.#watcher.capture();
  }

  /** Replaces the document once the content has been quiet for 100 ms. */
  async setHtml(html: string): Promise<void> {
    await this.waitForDOMStabilization();
    if (this.isDestroyed()) return;
    this.replaceContent(html);
    await new Promise(requestAnimationFrame);
  }

  /** Like `setHtml`, but at once. */
  replaceContent(html: string): void {
    this.#container.replaceChildren(parseDocument(html));
    this.#lastRange = null;
    this.normalizeContent();
    this.triggerEvent("document-replaced");
  }

  /** Replaces the selection. Text is taken as HTML and sanitized; a node is inserted as it is. */
  insertContent(content: string | Node): void {
    this.ensureEditorFocus();
    const node = typeof content === "string" ? sanitizeToFragment(content) : content;
    const insert = (range: Range) => {
      if ([node, ...node.childNodes].some(isBlockElement)) leaveCodeBlock(range);
      insertNodes(range, node);
    };
    if (!this.#editSelection(insert)) this.#container.append(node);
  }

  insertTextAtCursor(text: string): void {
    this.#editSelection((range) => insertText(range, text));
  }

  normalizeContent(): void {
    normalizeLines(this.#container);
  }

  waitForDOMStabilization(quietTime = 100): Promise<void> {
    return this.#watcher.waitForQuiet(quietTime);
  }

  /** The callback gets the document after each batch of changes, also after `setHtml` and after construction. */
  subscribeToContentChange(callback: (html: string) => void): () => void {
    this.#subscribers = [...this.#subscribers, callback];
    return () => {
      this.#subscribers = this.#subscribers.filter((other) => other !== callback);
    };
  }

  /** Changes that are delivered until `enableObserver` are never reported. */
  disableObserver(): void {
    this.#isObserverDisabled = true;
  }

  enableObserver(): void {
    this.#isObserverDisabled = false;
  }

  handleContentChange(): void {
    if (this.#isObserverDisabled) return;
    this.triggerEvent("content-change");
    if (this.#subscribers.length === 0) return;
    const html = this.getHtml();
    for (const subscriber of this.#subscribers) subscriber(html);
  }

  // The selection

  /** A copy of the selected range, if it lies in the content. */
  getRange(): Range | null {
    return this.#selector.getRange();
  }

  isSelectionInsideContainer(selection: Selection | null): boolean {
    const range = SelectionStore.getRangeFromSelection(selection, this.getShadowRoot());
    return range !== null && this.#container.contains(range.commonAncestorContainer);
  }

  getSelectionInsideContainer(): Selection | null {
    return this.getRange() && this.#selector.getLiveSelection();
  }

  isSelectionInsideEditor(node: Node): boolean {
    return (isElement(node) || isText(node)) && this.#container.contains(node);
  }

  saveCursorPosition(): CursorPosition | null {
    const range = this.getRange();
    return range && positionOf(this.#container, range);
  }

  /** Sets a caret at the position, or selects `length` characters from there. */
  restoreCursorPosition(position: CursorPosition, length = 0): void {
    this.#focusOn(rangeAt(this.#container, position, length));
  }

  /** When the selection has left the content, brings it back to where it was, else to the start. */
  ensureEditorFocus(): void {
    if (this.getRange()) return;
    if (this.#lastRange && this.#container.contains(this.#lastRange.commonAncestorContainer)) {
      this.#focusOn(this.#lastRange);
      return;
    }
    this.#container.focus();
    if (!this.getRange()) this.#selector.setCaret(this.#container, 0);
  }

  // Input

  handleKeyDown(event: KeyboardEvent): void {
    if (event.key === "Enter" && !event.shiftKey && !event.isComposing && !event.defaultPrevented) {
      const range = this.getRange();
      if (!range) return;
      const list = closestElement(range.startContainer, "ul, ol, li");
      // At the end of an item, the browser continues its format, or ends the list. Plugins may do so with Ctrl.
      const isInItem =
        list?.localName === "li" && hasContentAfter(range, list) && !event.ctrlKey && !event.metaKey;
      if (isInItem || !this.#container.contains(list)) {
        event.preventDefault();
        breakLine(this.#container, range);
        this.#showCaret(range);
        this.handleContentChange();
      }
    }
    if (!event.isComposing && !event.defaultPrevented) {
      const line = addEdgeLine(this.#container, this.#selector, event);
      if (line) event.preventDefault();
      line?.scrollIntoView({ block: "nearest" });
    }
    this.triggerEvent("keydown", event);
  }

  handleBeforeInput(event: InputEvent): void {
    if (event.defaultPrevented || event.isComposing) return;
    // The browser's own history lacks what the editor has changed, and would delete text in its place.
    if (/^history/.test(event.inputType) && this.#watcher.hasOwnChanges && !this.hasHandlers("undo"))
      event.preventDefault();
    const range = this.getRange();
    if (range && event.inputType === "insertLineBreak") {
      // The browser would drop the blanks beside the break, and join selected lines by inline styles.
      event.preventDefault();
      insertText(range, "\n");
      this.#showCaret(range);
      return;
    }
    const isCaret = range?.collapsed ?? true;
    const isDeletion = event.inputType.startsWith("delete") && event.inputType !== "deleteByDrag";
    if (!range || !(isDeletion || (event.inputType === "insertText" && !isCaret))) return;
    const [target] = event.getTargetRanges();
    if (target) {
      range.setStart(target.startContainer, target.startOffset);
      range.setEnd(target.endContainer, target.endOffset);
    }
    const isDone = isDeletion
      ? deleteAll(this.#container, range) || deleteAcrossLines(range, isCaret)
      : deleteAcrossLines(range, isCaret) || deleteAll(this.#container, range);
    if (!isDone) {
      if (isDeletion) keepBlankAfter(range);
      return;
    }
    this.#selector.select(range);
    if (isDeletion) event.preventDefault();
  }

  handlePaste(event: ClipboardEvent): void {
    this.#transfers.handlePaste(event);
  }

  handleDrop(event: DragEvent): void {
    this.#transfers.handleDrop(event);
  }

  readFileContent(file: File): Promise<string> {
    return readFileContent(file);
  }

  // Texts and notifications

  /** The text in the editor's locale; English until the locale's file has arrived. */
  t(key: string, values: TextValues = {}): string {
    return this.#localeManager.isReady()
      ? this.#localeManager.translate(key, values)
      : fillPlaceholders(key, values);
  }

  /** Plugins translate their texts when they are set up, so await this before `use`. */
  async setLocale(locale: string): Promise<void> {
    const previousName = this.t("Rich text");
    await this.#localeManager.setLocale(locale);
    // A name that the host has given stays.
    if (this.#container.ariaLabel === previousName) this.#container.ariaLabel = this.t("Rich text");
  }

  getLocale(): string {
    return this.#localeManager.getCurrentLocale();
  }

  showNotification(message: string, type?: NotificationType, duration?: number): void {
    NotificationManager.getInstance().show({ message, type, duration });
  }

  showSuccessNotification(message: string, duration?: number): void {
    this.showNotification(message, "success", duration);
  }

  showErrorNotification(message: string, duration?: number): void {
    this.showNotification(message, "error", duration);
  }

  showWarningNotification(message: string, duration?: number): void {
    this.showNotification(message, "warning", duration);
  }

  showInfoNotification(message: string, duration?: number): void {
    this.showNotification(message, "info", duration);
  }

  // Life cycle

  isDestroyed(): boolean {
    return this.#lifetime.signal.aborted;
  }

  destroy(): void {
    if (this.isDestroyed()) return;
    this.#watcher.destroy();
    NotificationManager.getInstance().destroy();
    this.#subscribers = [];
    try {
      this.#plugins.destroy();
    } finally {
      this.getSelectionInsideContainer()?.removeAllRanges();
      this.#lifetime.abort();
      this.removeAllHandlers();
      this.#mount.context.destroy();
      this.#container.remove();
      this.#selector.destroy();
    }
  }

  #listen(signal: AbortSignal): void {
    const container = this.#container;
    const rememberRange = () => {
      const range = this.getRange();
      if (range) this.#lastRange = range;
      return range;
    };
    const onClick = ({ target }: MouseEvent) => {
      if (!closestElement(target, ".editor-block")) container.focus({ preventScroll: true });
    };
    const onSelectionChange = (event: Event) => {
      if (rememberRange()) this.triggerEvent("selectionchange", { event });
    };
    container.addEventListener("click", onClick, { signal, capture: true });
    container.addEventListener("keydown", (event) => this.handleKeyDown(event), { signal });
    container.addEventListener("beforeinput", (event) => this.handleBeforeInput(event), { signal });
    container.addEventListener("input", () => this.#keepLine(), { signal });
    // The event of a selection change comes late; by then a popup may have taken the selection.
    container.addEventListener("focusout", rememberRange, { signal });
    this.#mount.context.addEventListener("selectionchange", onSelectionChange, { signal });
    this.#transfers.listen(signal);
  }

  /** Deleting everything leaves a bare break, which isn't a line. */
  #keepLine(): void {
    const container = this.#container;
    if (container.childNodes.length > 1 || (container.firstChild && container.firstChild.nodeName !== "BR"))
      return;
    container.replaceChildren();
    this.normalizeContent();
    if (container.firstChild) this.#selector.setCaret(container.firstChild, 0);
  }

  /** False without a selection in the content. */
  #editSelection(edit: (range: Range) => void): boolean {
    const range = this.getRange();
    if (!range) return false;
    edit(range);
    this.#selector.select(range);
    return true;
  }

  #showCaret(range: Range): void {
    this.#selector.select(range);
    closestElement(range.startContainer, "*")?.scrollIntoView({ block: "nearest" });
  }

  #focusOn(range: Range): void {
    this.#container.focus({ preventScroll: true });
    this.#selector.select(range);
  }
}

function createContentArea(): HTMLElement {
  const area = markStyleScope(document.createElement("div"));
  area.className = "html-editor";
  area.contentEditable = "true";
  area.role = "textbox";
  area.ariaMultiLine = "true";
  area.ariaLabel = "Rich text";
  return area;
}

/** Whether some content of the element follows the range. */
function hasContentAfter(range: Range, element: HTMLElement): boolean {
  const rest = range.cloneRange();
  rest.collapse(false);
  rest.setEnd(element, element.childNodes.length);
  return hasContent(rest.cloneContents());
}

function succeeds(warning: string, step: () => void): boolean {
  try {
    step();
    return true;
  } catch (error) {
    console.warn(warning, error);
    return false;
  }
}
