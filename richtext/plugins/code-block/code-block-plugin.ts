/*
 * Adds code blocks to the editor and connects the dialog, the menu, the coloring and the copy
 * button. Inserting builds a new block from the dialog's values, puts it at the selection and then
 * colors it. Editing prepares a changed clone of the `code` element and swaps it in only when
 * nothing is left to ask. Copy buttons belong to the open editor alone: they are added to headers
 * in the document and taken out again on destruction.
 */
import codeIcon from "@phosphor-icons/core/regular/code.svg?raw";
import { newHexId } from "#base/id";
import type { HotkeyRecord } from "#richtext/core";
import { insertNodes } from "#richtext/editing";
import { isText } from "#richtext/html";
import { createCopyButton } from "#richtext/plugins/copy-button";
import {
  BasePlugin,
  createCodeElement,
  createDivElement,
  createPreElement,
  createSpanElement,
} from "#richtext/ui";
import styles from "./code-block.css?inline";
import { CodeBlockContextMenu } from "./code-block-context-menu.ts";
import { CodeBlockModal } from "./code-block-modal.ts";
import { CodeHighlighter } from "./code-highlighter.ts";
import { changeCode, codeOf } from "./code-text.ts";

/** Source code in a frame with its language and a copy button. It is colored on saving, never while typing. */
export class CodeBlockPlugin extends BasePlugin {
  readonly name = "code-block";
  readonly hotkeys: HotkeyRecord[] = [
    { keys: "Ctrl+Alt+Q", description: "Insert code block", command: "code-block", icon: "</>" },
  ];
  readonly #highlighter = new CodeHighlighter();
  /**
   * Unset until `setUp` has run, hence the optional calls. Inserting and editing share it, each
   * passing its own callback to `show`.
   */
  #modal: CodeBlockModal | undefined;

  protected setUp(): void {
    this.addStyles(styles);
    this.#modal = this.own(new CodeBlockModal(this.editor));
    const menu = this.own(new CodeBlockContextMenu(this.editor, (block) => this.editCodeBlock(block)));
    this.showMenuOn(".code-block", menu);
    this.addCommand("code-block", codeIcon, this.t("Insert Code Block"), () => this.insertCodeBlock());
    this.onElement(".code-block > .code-header", (header) => this.#addCopyButton(header));
    const container = this.editor.getContainer();
    // Takes the buttons out of the container, so that the markup left behind has none whose
    // handler belongs to a destroyed plugin.
    this.onDestroy(() => {
      for (const button of container.querySelectorAll(".code-header > .copy-button")) button.remove();
    });
  }

  /**
   * Does nothing once the plugin's signal is aborted. The document changes only in the callback,
   * so cancelling the dialog leaves it untouched.
   */
  insertCodeBlock(): void {
    if (this.signal.aborted) return;
    this.#modal?.show((code, language) => {
      const block = this.createCodeBlock(code, language);
      this.editor.ensureEditorFocus();
      this.editor.edit((range) => {
        // What is selected stays, behind the block.
        range.collapse(true);
        insertNodes(range, block);
      });
      // The block goes in as plain text and is colored afterwards. For a language without a
      // definition the highlighter adds no colors.
      const element = block.querySelector("code");
      if (element) this.#highlighter.highlight(element);
    });
  }

  /**
   * Needs both the `code` element and the language label, and does nothing if either is missing.
   * The frame, its id and its header stay; only the label's text and the `code` element change.
   */
  editCodeBlock(block: HTMLElement): void {
    const code = block.querySelector("code");
    const label = block.querySelector(".code-language");
    if (!code || !label) return;
    const save = (text: string, language: string) => {
      // Changes are tried on a clone, so a declined question leaves the document as it was. Each
      // further attempt starts from the untouched `code` again.
      const changed = code.cloneNode(true) as HTMLElement;
      const question = this.t("Links on text that is no longer in the code will be removed. Continue?");
      // `changeCode` must run first, since its result tells whether a link was lost; only then is
      // the question asked. Declining reopens the dialog with the typed text and the same `save`,
      // so nothing has to be typed again.
      if (changeCode(changed, text) && !confirm(question)) return this.#modal?.show(save, text, language);
      label.textContent = language;
      // Has to precede the coloring, which reads the language from this class: `language-python`
      // gives "python".
      changed.className = `language-${language}`;
      this.#highlighter.highlight(changed);
      code.replaceWith(changed);
    };
    // An empty label counts as "plaintext".
    this.#modal?.show(save, codeOf(code), label.textContent || "plaintext");
  }

  /** Not colored yet. It gets its copy button in the document. */
  createCodeBlock(code: string, language: string): HTMLElement {
    const block = createDivElement("code-block");
    // The id is the prefix and the first nine characters of a new hex id.
    block.id = `code-block-${newHexId().slice(0, 9)}`;
    // `appendChild` returns the header it has added, so the label ends up in the header, not
    // beside it. The `pre` and its `code` below are nested in the same way.
    block.appendChild(createDivElement("code-header")).append(createSpanElement("code-language", language));
    const codeElement = createCodeElement(`language-${language}`, code);
    codeElement.contentEditable = "true";
    block.appendChild(createPreElement()).append(codeElement);
    return block;
  }

  /** The button is never stored. Of one in older markup, loading has left the label as loose text. */
  #addCopyButton(header: HTMLElement): void {
    // Runs over an array because `childNodes` is live, and removing a node while walking through
    // it would skip the next one.
    for (const node of [...header.childNodes]) if (isText(node)) node.remove();
    // Removing an earlier button first keeps a header that is handled twice at one button.
    header.querySelector(".copy-button")?.remove();
    // Looks up the `code` element on each click, because an edit replaces that element and a
    // stored reference would go on giving the old text.
    const button = createCopyButton(this.editor, () =>
      codeOf(header.parentElement?.querySelector("code") ?? null),
    );
    header.append(Object.assign(button, { title: this.t("Copy to clipboard"), contentEditable: "false" }));
  }
}
