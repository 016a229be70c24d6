import {
  bindHotkeys,
  EditorLocaleManager,
  type HistoryPlugin,
  HtmlEditor,
  loadPlugins,
  loadTableStyles,
  type PluginName,
  pluginLoaders,
} from "#richtext";
import { typedDocument } from "#richtext/html";

/** The plugins that a form can enable, in the order of the toolbar. */
const formPlugins: PluginName[] = ["alignment", "typography", "font", "color", "lists", "link"];

/** As in any other field. The browser's own undo knows neither formatting nor lines. */
const undoKeys = [
  { keys: "Ctrl+Z", command: "undo", description: "Undo", icon: "" },
  { keys: "Ctrl+Y", command: "redo", description: "Redo", icon: "" },
  { keys: "Ctrl+Shift+Z", command: "redo", description: "Redo", icon: "" },
];

interface HostedEditorOptions {
  localisationFolder: string;
  /** Gets the document after the user has changed it; "" for an empty one. */
  onEdit(value: string): void;
  /** Destroys the editor. */
  signal: AbortSignal;
}

/** The rich-text editor as a form's field: it has a value, can be locked, and reports only what the user changes. */
export class HostedEditor {
  readonly content: HTMLElement;
  readonly #editor: HtmlEditor;
  /** The value that the document stands for. */
  #value = "";
  /** The document as last shown or reported. It differs from a value that the editor didn't write. */
  #document = "";
  #history: HistoryPlugin | undefined;
  #hasTableStyles = false;

  constructor(
    private readonly frame: HTMLElement,
    private readonly shadowRoot: ShadowRoot,
    private readonly options: HostedEditorOptions,
  ) {
    const { localisationFolder, signal } = options;
    this.#editor = new HtmlEditor(frame, { mode: "shadowRoot", shadowRoot, localisationFolder });
    this.content = this.#editor.getContainer();
    this.setEditable(false);
    this.#editor.subscribeToContentChange(() => this.#reportEdit());
    this.#editor.on("content-change", () => this.#completeContent());
    this.#listen(signal);
    signal.addEventListener("abort", () => this.#editor.destroy());
  }

  async load(locale: string, enabledPlugins: readonly string[]): Promise<void> {
    const editor = this.#editor;
    const names = formPlugins.filter((name) => enabledPlugins.includes(name));
    const available = new EditorLocaleManager().getAvailableLocales();
    const known = [locale, locale.replace(/[-_].*/, "")].find((tag) => available.includes(tag));
    if (known && known !== editor.getLocale()) await editor.setLocale(known);
    this.#history = await pluginLoaders.history({ typingPause: 500 });
    if (editor.isDestroyed()) return;
    // Before the toolbar, which thus gets no buttons for it.
    editor.use(this.#history);
    if (names.length > 0) await loadPlugins(editor, ["toolbar", ...names]);
    const hotkeys = { ...editor.getHotkeys(), "History Plugin": undoKeys };
    bindHotkeys(editor, hotkeys, this.options.signal, this.frame);
  }

  /** The echo of an edit leaves the document and its caret alone. Any other value can't be undone. */
  showValue(value: string): void {
    if (value === this.#value) return;
    this.#history?.replaceDocument(typedDocument(value));
    this.#value = value;
    this.#document = this.#readDocument();
  }

  setEditable(isEditable: boolean): void {
    if (this.content.contentEditable !== String(isEditable))
      this.content.contentEditable = String(isEditable);
    this.#completeContent();
  }

  /** What a form has no plugin for shows as it was made, and its text can be edited. */
  #completeContent(): void {
    const state = this.#isEditable ? "true" : "inherit";
    const texts = '.text-block > .block-content:not([contenteditable="false"])';
    for (const text of this.content.querySelectorAll<HTMLElement>(texts))
      if (text.contentEditable !== state) text.contentEditable = state;
    if (this.#hasTableStyles || !this.content.querySelector(".html-editor-table")) return;
    this.#hasTableStyles = true;
    loadTableStyles().then((styles) => this.#editor.getDOMContext().adoptStyles(styles), console.error);
  }

  get #isEditable(): boolean {
    return this.content.contentEditable === "true";
  }

  #readDocument(): string {
    return this.#editor.isEmpty() ? "" : this.#editor.getHtml();
  }

  #reportEdit(): void {
    const document = this.#readDocument();
    if (document === this.#document) return;
    if (this.#isEditable) {
      this.#value = this.#document = document;
      this.options.onEdit(document);
    } else {
      // A popup that was open when the field was locked has changed it.
      this.#editor.replaceContent(this.#value);
      this.#document = this.#readDocument();
    }
  }

  #listen(signal: AbortSignal): void {
    const { frame } = this;
    // The editor handles these itself, whether or not its content is editable.
    const stopIfLocked = (event: Event) => {
      const isEdit = !(event instanceof KeyboardEvent) || event.key === "Enter";
      if (isEdit && !this.#isEditable) event.stopPropagation();
    };
    for (const type of ["keydown", "paste", "drop", "dragenter", "dragover", "contextmenu"]) {
      frame.addEventListener(type, stopIfLocked, { signal, capture: true });
    }
    frame.addEventListener("click", openLinkApart, { signal });
    frame.addEventListener("contextmenu", () => this.#raise(".context-menu"), { signal, capture: true });
    this.#editor.on("popup-opened", () => this.#raise(".popup-overlay, .popup"));
  }

  /** In the top layer, popups are placed in the window, not in the form, which scrolls and clips. */
  #raise(selector: string): void {
    for (const layer of this.shadowRoot.querySelectorAll<HTMLElement>(`:host > :is(${selector})`)) {
      layer.popover = "manual";
      layer.togglePopover(false);
      layer.showPopover();
    }
  }
}

/** Following a link in this window would drop the form with its unsaved values. */
function openLinkApart(event: MouseEvent): void {
  const link = (event.target as Element).closest<HTMLAnchorElement>(".html-editor a[href]");
  if (!link || link.isContentEditable) return;
  event.preventDefault();
  if (!link.getAttribute("href")?.startsWith("#")) window.open(link.href, "_blank", "noopener,noreferrer");
}
