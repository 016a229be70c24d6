import { isComposingKey } from "#base/keys";
import type { EditorPlugin, EventHandler, HtmlEditor } from "#richtext/core";
import { closestElement, isElement } from "#richtext/html";
import { ContextMenu, type ContextMenuOptions } from "./context-menu.ts";
import { createToolbarButton, type ToolbarButtonOptions } from "./elements.ts";
import type { ContextMenuItem } from "./menu-items.ts";
import { EditorPopup, type EditorPopupOptions } from "./popup.ts";

/** These can lie within each other. A right click belongs to the innermost. */
const elementsWithMenu = ".editor-block, .code-block, .html-editor-table, .chart-container, a[href]";

/** What also counts for those who only read: tooltips, drawn charts, and what is copied. */
const readerEvents = /^(mouseo|chart|copy)/;

/** A plugin's life cycle. All that `setUp` makes through these methods goes when the plugin is destroyed. */
export abstract class BasePlugin implements EditorPlugin {
  abstract readonly name: string;
  #editor: HtmlEditor | undefined;
  #lifetime = new AbortController();

  initialize(editor: HtmlEditor): void {
    this.#editor = editor;
    this.#lifetime = new AbortController();
    this.setUp();
  }

  destroy(): void {
    this.#lifetime.abort();
    this.#editor = undefined;
  }

  protected abstract setUp(): void;

  /** After an `await`, check `signal.aborted` first. */
  protected get editor(): HtmlEditor {
    if (!this.#editor) throw new Error(`Plugin ${this.name} is not initialized`);
    return this.#editor;
  }

  /** Aborted on `destroy`. */
  protected get signal(): AbortSignal {
    return this.#lifetime.signal;
  }

  protected t(key: string, values?: Record<string, string | number>): string {
    return this.editor.t(key, values);
  }

  protected onDestroy(cleanUp: () => void): void {
    this.signal.addEventListener("abort", () => cleanUp(), { once: true });
  }

  /** Destroys the object, or removes the element, with the plugin. */
  protected own<Owned extends { destroy(): void } | Element>(owned: Owned): Owned {
    this.onDestroy(() => ("destroy" in owned ? owned.destroy() : owned.remove()));
    return owned;
  }

  /** The rules apply to the editor's own elements only. */
  protected addStyles(css: string): void {
    this.onDestroy(this.editor.getDOMContext().adoptStyles(css));
  }

  /** Without a toolbar the button is made but shown nowhere. */
  protected addButton(options: ToolbarButtonOptions): HTMLButtonElement {
    const button = this.own(createToolbarButton(options));
    this.editor.getToolbar()?.append(button);
    return button;
  }

  /** A toolbar button and a command of the bus that do the same. */
  protected addCommand(command: string, icon: string, title: string, run: () => void): void {
    this.addButton({ icon, title, onClick: run });
    this.on(command, () => run());
  }

  protected createPopup(options: EditorPopupOptions): EditorPopup {
    return this.own(new EditorPopup(this.editor, options));
  }

  protected createMenu(items: ContextMenuItem[], options?: ContextMenuOptions): ContextMenu {
    return this.own(new ContextMenu(this.editor, items, options));
  }

  /** Handles an event or command of the editor's bus. */
  protected on<Name extends string>(name: Name, handler: EventHandler<Name>): void {
    this.onDestroy(this.editor.on(name, handler));
  }

  /**
   * Handles a DOM event of the content area. With `capture`, the handler runs before the editor's own. While the
   * document isn't editable, only `readerEvents` count.
   */
  protected listen<Type extends keyof HTMLElementEventMap>(
    type: Type,
    handler: (event: HTMLElementEventMap[Type]) => void,
    options?: AddEventListenerOptions,
  ): void {
    const container = this.editor.getContainer();
    const handle = (event: HTMLElementEventMap[Type]) => {
      if (container.isContentEditable || readerEvents.test(type)) handler(event);
    };
    container.addEventListener(type, handle, { ...options, signal: this.signal });
  }

  /** Opens the menu on a right click in a matching element, which is one of `elementsWithMenu`. */
  protected showMenuOn(selector: string, menu: Pick<ContextMenu, "show">): void {
    const show = (event: MouseEvent) => {
      const element = closestElement(event.target, elementsWithMenu);
      if (!element?.matches(selector)) return;
      event.preventDefault();
      // No menu of an element around it opens as well.
      event.stopPropagation();
      menu.show(element, event.clientX, event.clientY);
    };
    this.listen("contextmenu", show, { capture: true });
  }

  /** Handles a click on a matching element, and Enter while such an element is all that is selected. */
  protected onActivate(selector: string, activate: (element: HTMLElement) => void): void {
    this.listen("click", ({ target }) => {
      const element = closestElement(target, selector);
      if (element) activate(element);
    });
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key !== "Enter" || isComposingKey(event)) return;
      const range = this.editor.isSelectionInsideEditor(event.target as Node) && this.editor.getRange();
      const element = range && selectedAlone(range, selector);
      if (!element) return;
      event.preventDefault();
      activate(element);
    };
    // On the root, so that it comes before the plugins that have their own use for Enter.
    this.editor
      .getDOMContext()
      .addEventListener("keydown", onKeyDown, { capture: true, signal: this.signal });
  }

  /** Calls `prepare` for each matching element of the content, now and whenever one is added or moved. */
  protected onElement(selector: string, prepare: (element: HTMLElement) => void): void {
    const visit = (root: Node) => {
      if (!isElement(root)) return;
      if (root.matches(selector)) prepare(root);
      for (const element of root.querySelectorAll<HTMLElement>(selector)) prepare(element);
    };
    const observer = new MutationObserver((records) => {
      for (const { addedNodes } of records) addedNodes.forEach(visit);
    });
    visit(this.editor.getContainer());
    observer.observe(this.editor.getContainer(), { childList: true, subtree: true });
    this.onDestroy(() => observer.disconnect());
  }

  /** Runs on every key: pass a function made by `debounce` for work that grows with the document. */
  protected onContentChange(handler: (html: string) => void): void {
    this.onDestroy(this.editor.subscribeToContentChange(handler));
  }

  /** A function that runs `work` `delay` milliseconds after its last call. */
  protected debounce<Values extends unknown[]>(
    work: (...values: Values) => void,
    delay: number,
  ): (...values: Values) => void {
    let timer: ReturnType<typeof setTimeout> | undefined;
    this.onDestroy(() => clearTimeout(timer));
    return (...values) => {
      clearTimeout(timer);
      if (!this.signal.aborted) timer = setTimeout(() => work(...values), delay);
    };
  }
}

/** The matching element that the range holds with no other text. */
function selectedAlone(range: Range, selector: string): HTMLElement | undefined {
  if (range.collapsed) return undefined;
  const candidates = closestElement(range.commonAncestorContainer, "*")?.querySelectorAll<HTMLElement>(
    selector,
  );
  const [element, another] = [...(candidates ?? [])].filter((candidate) => range.intersectsNode(candidate));
  return !another && element?.textContent === range.toString() ? element : undefined;
}
