import { ignoreComposingKeys } from "#base/keys";
import {
  breakLine,
  createEmptyLine,
  deleteRange,
  frameAround,
  headings,
  insertNodes,
  insertText,
  isAtom,
  isBlock,
  isFrame,
  isInline,
  leavesOf,
  normalizeLines,
  settle,
} from "#richtext/editing";
import { closestElement, isElement, isText, parseDocument, sanitizeToFragment } from "#richtext/html";
import { baseStyles, markStyleScope } from "#richtext/styles";
import { extendByArrowKey, moveToLineEnd } from "./caret-keys.ts";
import { selectionAfterClick } from "./clicks.ts";
import { ContentWatcher } from "./content-watcher.ts";
import { type CursorPosition, positionOf, rangeAt } from "./cursor.ts";
import type { EditorDomContext } from "./dom-context.ts";
import { addEdgeLine } from "./edge-lines.ts";
import { EventBus } from "./event-bus.ts";
import { handleInput, prepareComposition } from "./input.ts";
import { EditorLocaleManager, fillPlaceholders, type TextValues } from "./locale-manager.ts";
import { type EditorMode, type HtmlEditorOptions, type Mount, mount } from "./mount.ts";
import { NotificationManager, type NotificationType } from "./notifications.ts";
import { type EditorPlugin, type HotkeyTable, PluginManager } from "./plugin-manager.ts";
import { SelectionStore } from "./selection-store.ts";
import type { StyleCommand } from "./style-classes.ts";
import { TextFormatter } from "./text-formatter.ts";
import { copiedLines, readFileContent, TransferHandler } from "./transfers.ts";

const styleKeys: Record<string, StyleCommand> = { b: "bold", i: "italic", u: "underline" };

const editableLine = ':scope > :not([contenteditable="false"])';

/** The look that the latest edit, or a style switched on at the caret, leaves for the text that is typed there. */
export interface TypingLook {
  caret: Range;
  formats?: HTMLElement;
  styles?: StyleCommand[];
}

/** Turns an element into an editable document. All beyond typing, Enter, paste and drop comes from plugins. */
export class HtmlEditor extends EventBus {
  readonly #lifetime = new AbortController();
  readonly #container = createContentArea();
  readonly #plugins = new PluginManager();
  readonly #selector = new SelectionStore(this.#container);
  readonly #textFormatter = new TextFormatter(
    this.#container,
    this.#selector,
    (command) => this.#toggleTypingStyle(command),
    () => this.triggerEvent("before-change"),
  );
  readonly #watcher = new ContentWatcher(this.#container, () => this.handleContentChange());
  readonly #transfers = new TransferHandler(this);
  readonly #localeManager: EditorLocaleManager;
  readonly #mount: Mount;
  #subscribers: ((html: string) => void)[] = [];
  #isObserverDisabled = false;
  /** What the latest edit leaves for the text that is typed next. */
  #typing: TypingLook | undefined;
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

  /** Whether the document has nothing but empty lines. */
  isEmpty(): boolean {
    const shows = (element: Element) => isFrame(element) || isAtom(element);
    return (
      this.#container.textContent.trim() === "" && ![...this.#container.querySelectorAll("*")].some(shows)
    );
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
    this.#typing = undefined;
    this.normalizeContent();
    if (this.#container.matches(":focus")) this.#enterDocument();
    this.triggerEvent("document-replaced");
  }

  /**
   * The one way to change the document by code: with the operations of `#richtext/editing` on the selected range, which
   * they leave as the caret. If `change` returns formats, the text that is typed next gets them.
   * @returns False without a selection in the content.
   */
  edit(change: (range: Range) => unknown): boolean {
    const range = this.getRange();
    if (!range) return false;
    this.triggerEvent("before-change");
    const formats = change(range);
    this.#selector.select(range);
    this.#typing = isElement(formats as Node) ? { caret: range, formats: formats as HTMLElement } : undefined;
    showCaret(range);
    return true;
  }

  /** Like `edit`, for what takes the place of all that is selected. */
  replaceSelection(change: (range: Range) => unknown): boolean {
    return this.edit((range) => {
      this.#selector.getRanges().slice(1).forEach(deleteRange);
      return change(range);
    });
  }

  /** Replaces the selection. Text is taken as HTML and sanitized; a node is inserted as it is. */
  insertContent(content: string | Node): void {
    this.ensureEditorFocus();
    const node = typeof content === "string" ? sanitizeToFragment(content) : content;
    if (!this.replaceSelection((range) => insertNodes(range, node))) this.#container.append(node);
  }

  insertTextAtCursor(text: string): void {
    this.#insertText(text, this.getTypingLook());
  }

  /** What Enter does. Styles that were switched on or off at the caret go along, except from a heading. */
  breakLine(): void {
    const look = this.getTypingLook();
    const heading = closestElement(look?.caret.startContainer, headings);
    this.replaceSelection(breakLine);
    const caret = this.getRange();
    if (look && caret && !heading) this.#typing = { ...this.#typing, styles: look.styles, caret };
  }

  /** What text typed at the caret gets, beyond the formats around it. */
  getTypingLook(): TypingLook | undefined {
    const range = this.getRange();
    const caret = this.#typing?.caret;
    const isThere =
      caret && range?.collapsed && range.comparePoint(caret.startContainer, caret.startOffset) === 0;
    return isThere ? this.#typing : undefined;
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

  /** Gives the content the focus and the selection, and shows it. */
  select(range: Range): void {
    this.#container.focus({ preventScroll: true });
    this.#selector.select(range);
    showCaret(range);
  }

  /** Sets a caret at the position, or selects `length` characters from there. */
  restoreCursorPosition(position: CursorPosition, length = 0): void {
    this.select(rangeAt(this.#container, position, length));
  }

  /** When the selection has left the content, brings it back to where it was, else to the start. */
  ensureEditorFocus(): void {
    if (this.getRange()) return;
    if (this.#lastRange && this.#container.contains(this.#lastRange.commonAncestorContainer)) {
      this.select(this.#lastRange);
      return;
    }
    this.#container.focus();
    this.#enterDocument();
    if (!this.getRange()) this.#selector.setCaret(this.#container, 0);
  }

  // Input

  /**
   * Puts the caret into the first line. Until a key or click has moved it, browsers leave it in front of the document,
   * where some take no text, and make none in front of a chart or text block.
   */
  #enterDocument(isInput = false): void {
    const caret = this.getRange();
    const isLeftInFront =
      caret?.collapsed && caret.startContainer === this.#container && caret.startOffset === 0;
    if (caret && !isLeftInFront) return;
    let place = firstPlace(this.#container);
    // Charts and text blocks alone have none, and only input may change the document.
    if (!place && isInput) place = this.#container.appendChild(createEmptyLine()).firstChild ?? undefined;
    if (!place) return;
    const range = this.#container.ownerDocument.createRange();
    if (isText(place)) range.setStart(place, 0);
    else range.setStartBefore(place);
    range.collapse(true);
    this.#selector.select(range);
  }

  handleKeyDown(event: KeyboardEvent): void {
    const isHandled = event.isComposing || event.defaultPrevented || !this.#container.isContentEditable;
    const command = commandKey(event);
    const style = isHandled ? undefined : styleKeys[command];
    // Not every browser does this by itself; some open a window of their own.
    if (style) {
      event.preventDefault();
      this.#textFormatter.toggleStyle(style);
    }
    const isInput = /^(.|Process|Insert)$/.test(event.key) && /^v?$/.test(command) && !isHandled;
    if (isInput && event.target === this.#container) this.#enterDocument(true);
    // With Shift, Delete cuts.
    const isDeletion = /^(Delete|Backspace)$/.test(event.key) && !event.shiftKey && !isHandled;
    if (isDeletion && this.getRange()?.collapsed === false) {
      // Not every browser sends this for a selection that starts with something read-only.
      event.preventDefault();
      this.handleBeforeInput(new InputEvent("beforeinput", { inputType: "deleteContentBackward" }));
    }
    if (event.key === "Enter" && !event.shiftKey && !isHandled) {
      const range = this.getRange();
      if (!range) return;
      // Plugins have a use for Enter with Ctrl in a list.
      const item = closestElement(range.startContainer, ".html-editor li");
      if (!item || !command) {
        event.preventDefault();
        this.breakLine();
        this.handleContentChange();
      }
    }
    if (command === "a" && !event.defaultPrevented) {
      // Browsers select nothing, or not all, where a document starts or ends with something that isn't text.
      event.preventDefault();
      // Some drop a selection of read-only elements alone.
      if (!isHandled && event.target === this.#container && !this.#container.querySelector(editableLine))
        this.#container.append(createEmptyLine());
      this.getSelector()
        .getLiveSelection()
        ?.selectAllChildren(event.target as Node);
    }
    if (!event.defaultPrevented) {
      if (moveToLineEnd(this.#selector, event) || extendByArrowKey(this.#selector, event))
        event.preventDefault();
      const line = isHandled ? undefined : addEdgeLine(this.#container, this.#selector, event);
      if (line) event.preventDefault();
      line?.scrollIntoView({ block: "nearest" });
    }
    this.triggerEvent("keydown", event);
  }

  handleBeforeInput(event: InputEvent): void {
    if (event.defaultPrevented) return;
    // The browser's own history lacks what the editor has changed, and would delete text in its place.
    if (/^history/.test(event.inputType) && this.#watcher.hasOwnChanges && !this.hasHandlers("undo"))
      event.preventDefault();
    if (this.#container.isContentEditable) handleInput(this, event);
    // Cells and text blocks can be editable by themselves.
    else event.preventDefault();
  }

  handlePaste(event: ClipboardEvent): void {
    this.#transfers.handlePaste(event);
  }

  handleDrop(event: DragEvent): void {
    this.#transfers.handleDrop(event);
  }

  /** The markup of what was copied from an editor of this page, if that is what the data holds. */
  getCopiedLines(data: DataTransfer): DocumentFragment | undefined {
    return copiedLines(this, data);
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

  #insertText(text: string, { formats, styles = [] }: Partial<TypingLook> = {}): void {
    this.replaceSelection((range) => insertText(range, text, formats));
    const typed = styles.length > 0 && this.#rangeBefore(text);
    if (!typed) return;
    this.#selector.select(typed);
    for (const style of styles) this.#textFormatter.toggleStyle(style);
    const caret = this.getRange();
    caret?.collapse(false);
    if (caret) this.#selector.select(caret);
  }

  /** The place of a text that ends at the caret. */
  #rangeBefore({ length }: string): Range | undefined {
    const range = this.getRange();
    if (!range || range.startOffset < length) return undefined;
    range.setStart(range.startContainer, range.startOffset - length);
    return range;
  }

  #toggleTypingStyle(command: StyleCommand): void {
    const caret = this.getRange();
    if (!caret) return;
    const { formats, styles = [] } = this.getTypingLook() ?? {};
    const others = styles.filter((style) => style !== command);
    this.#typing = { caret, formats, styles: others.length < styles.length ? others : [...styles, command] };
  }

  #listen(signal: AbortSignal): void {
    const container = this.#container;
    // Before plugins listen, which would take an arrow for one that moves the caret.
    ignoreComposingKeys(container);
    const rememberRange = () => {
      const range = this.getRange();
      if (range) this.#lastRange = range;
      return range;
    };
    let press: MouseEvent | undefined;
    const onPress = (event: MouseEvent) => {
      press = event;
    };
    const onClick = (event: MouseEvent) => {
      const { target } = event;
      const range = selectionAfterClick(this, event, press);
      press = undefined;
      // A drag out of a text block selects only within it, and the focus stays there.
      const selected = (range ?? this.getRange())?.startContainer ?? target;
      const area = closestElement(selected, ".html-editor, .editor-block, .block-content");
      if (!area?.matches(".editor-block")) area?.focus({ preventScroll: true });
      // Following a link would drop the page with the unsaved document.
      if (container.isContentEditable && closestElement(target, "a[href]")) event.preventDefault();
      if (range) this.#selector.select(range);
    };
    const onSelectionChange = (event: Event) => {
      const last = this.#lastRange;
      const range = rememberRange();
      if (!range) return;
      if (!this.getTypingLook()) this.#typing = undefined;
      // Some go on from a table's last cell to a place between the cells, rather than behind the table.
      const { startContainer: frame } = range;
      const isLeft = isFrame(frame) && frame.lastChild?.contains(last?.startContainer ?? null);
      const next = isLeft ? (frame as Element).nextElementSibling : null;
      if (next && range.collapsed) {
        range.setStart(next, 0);
        settle(range);
        this.#selector.select(range);
      }
      this.triggerEvent("selectionchange", { event });
    };
    container.addEventListener("mousedown", onPress, { signal, capture: true });
    container.addEventListener("click", onClick, { signal, capture: true });
    const onFocus = () => {
      // A press sets the caret itself, and with Shift would select from this one.
      if (!press) this.#enterDocument();
    };
    container.addEventListener("focus", onFocus, { signal });
    container.addEventListener("keydown", (event) => this.handleKeyDown(event), { signal });
    container.addEventListener("beforeinput", (event) => this.handleBeforeInput(event), { signal });
    let composedLook: TypingLook | undefined;
    const onCompositionStart = () => {
      composedLook = prepareComposition(this);
    };
    const onCompositionEnd = ({ data }: CompositionEvent) => {
      const composed = composedLook && this.#rangeBefore(data);
      // A click can have ended it, and moved the caret.
      if (!data || !composed || String(composed) !== data) return;
      this.#selector.select(composed);
      this.#insertText(data, composedLook);
    };
    container.addEventListener("compositionstart", onCompositionStart, { signal });
    // Before plugins hear of the end, so that the history has one step for it.
    container.addEventListener("compositionend", onCompositionEnd, { signal, capture: true });
    // The event of a selection change comes late; by then a popup may have taken the selection.
    container.addEventListener("focusout", rememberRange, { signal });
    this.#mount.context.addEventListener("selectionchange", onSelectionChange, { signal });
    this.#transfers.listen(signal);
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

/** What the first caret of a document stands in front of. */
function firstPlace(container: HTMLElement): Node | undefined {
  for (const leaf of leavesOf(container)) {
    const isPlace = (!isText(leaf) || isInline(leaf)) && !frameAround(leaf);
    const host = isBlock(leaf) ? leaf : leaf.parentNode;
    if (isPlace && !closestElement(host, '.html-editor [contenteditable="false"]')) return leaf;
  }
  return undefined;
}

/** What is pressed together with Ctrl, or its counterpart on other systems, and no other modifier. */
function commandKey({ key, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): string {
  return (ctrlKey || metaKey) && !altKey && !shiftKey ? key.toLowerCase() : "";
}

function showCaret({ startContainer: node, startOffset }: Range): void {
  // A line of many breaks can be taller than what is in view.
  const beside = node.childNodes[startOffset] ?? node.lastChild ?? node.previousSibling ?? node;
  closestElement(beside, "*")?.scrollIntoView({ block: "nearest" });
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
