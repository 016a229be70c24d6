/*
 * Puts an HTML editor, imported on demand, into a form control. Loading data and changing the
 * locale both ask for an editor, and one that is in use or on its way is shared as long as its
 * settings stay the same. Values enter it through `showValue`, and the user's edits leave through
 * `commit`. Aborting the lifetime signal destroys the editor and keeps an unfinished load from
 * being put to use.
 */
import { html } from "lit-html";
import { messageOf } from "#base/result";
import { type ConfigOf, InputControlElement, inputDefaults } from "../core/index.ts";
import type { HostedEditor } from "./hosted-editor.ts";
import base from "./rich-text-editor.css?inline";

const defaults = () => ({ ...inputDefaults(), rtf: { enabledPlugins: [] as string[] } });

/** Formatted text, stored as HTML. Each edit is committed at once. */
export class RichTextEditor extends InputControlElement<ConfigOf<typeof defaults>> {
  static override defaults = defaults;
  static override styles = [{ base }];

  #editor: HostedEditor | undefined;
  /** The editor that is in use or on its way, and the settings that it is made for. */
  #current: { settings: string; lifetime: AbortController; ready: Promise<void> } | undefined;

  override get input(): HTMLElement | undefined {
    return this.#editor?.content;
  }

  override async getInitialData(isRebind: boolean): Promise<void> {
    await Promise.all([super.getInitialData(isRebind), this.#provideEditor()]);
    // The editor may have been ready before the data and have shown the older value. An equal
    // value is ignored there.
    this.#editor?.showValue(String(this.value ?? ""));
  }

  override changeLocale(): void {
    super.changeLocale();
    // Needs no waiting, since `#createEditor` catches its own errors.
    void this.#provideEditor();
  }

  protected override detached(): void {
    super.detached();
    this.#dropEditor();
  }

  protected override render(): unknown {
    // The inner div stays empty here: `#createEditor` finds it by `kzr-richtext` and gives it to
    // the editor as its frame.
    const content = html`<div class="kzr-input-container">
      <div class="kzr-textarea kzr-richtext kzr-has-tooltip" .style=${this.config.textStyle}></div>
    </div>`;
    return this.renderOuterHTML(content, "kzr-richtext-control-container");
  }

  protected override updated(): void {
    this.toggleAttribute("data-dark", this.dataTheme === "YELQDark");
    const editor = this.#editor;
    if (!editor) return;
    editor.setEditable(this.isEditable);
    Object.assign(editor.content, {
      id: `${this.id}_input`,
      tabIndex: this.isDisabled ? -1 : 0,
      ariaLabel: this.getAriaLabel() || null,
      ariaRequired: String(this.config.required),
      ariaInvalid: String(this.hasErrors()),
      ariaReadOnly: String(this.isReadOnly),
      ariaDisabled: String(this.isDisabled),
    });
    // The matching DOM properties take elements, not ids, so these two are set as attributes.
    editor.content.setAttribute("aria-errormessage", `${this.id}_Error`);
    editor.content.setAttribute("aria-describedby", this.descriptionIds);
  }

  /** Plugins translate their texts once, so another locale needs another editor, as other plugins do. */
  #provideEditor(): Promise<void> {
    const settings = JSON.stringify([this.dataLocale, this.config.rtf.enabledPlugins]);
    // `detached` has already run by then, so nothing would drop an editor made now.
    if (!this.isConnected) return Promise.resolve();
    if (this.#current?.settings !== settings) {
      this.#dropEditor();
      const lifetime = new AbortController();
      this.#current = { settings, lifetime, ready: this.#createEditor(lifetime.signal) };
    }
    return this.#current.ready;
  }

  async #createEditor(signal: AbortSignal): Promise<void> {
    try {
      const { HostedEditor } = await import("./hosted-editor.ts");
      const frame = this.find(".kzr-richtext");
      // The control may have been detached, or its settings changed, during the import.
      if (signal.aborted || !frame) return;
      const editor = new HostedEditor(frame, this.shadowRoot, {
        localisationFolder: this.stringLocalizationHelper.getLocalisationFolder(),
        onEdit: (value) => void this.commit(value),
        signal,
      });
      await editor.load(this.dataLocale, this.config.rtf.enabledPlugins);
      // The abort has already destroyed this editor, and `#editor` may belong to a later one.
      if (signal.aborted) return;
      this.#editor = editor;
      editor.showValue(String(this.value ?? ""));
      // Earlier updates found no editor, so its label, states and editability are set only now.
      this.update();
    } catch (error) {
      // A load that was given up may fail late. Its error must not drop the editor that has
      // replaced it.
      if (signal.aborted) return;
      this.#dropEditor();
      this.showError(messageOf(error));
    }
  }

  /**
   * Clearing `#current` as well lets the same settings be tried again, for instance after a failed
   * load.
   */
  #dropEditor(): void {
    this.#current?.lifetime.abort();
    this.#current = this.#editor = undefined;
  }
}
