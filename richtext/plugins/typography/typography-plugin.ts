/*
 * Applies block styles chosen in the menu, types tabs with Shift+Tab and keeps no-break spaces
 * around changes. The button, two editor events and Ctrl+T share one function that opens the menu,
 * and each choice ends in applyStyle. The rest is listeners that carry state from one event to the
 * next, so their order and phase matter.
 */
import icon from "@phosphor-icons/core/regular/text-t.svg?raw";
import type { HotkeyRecord } from "#richtext/core";
import { BasePlugin, createRuleElement } from "#richtext/ui";
import { HardBlanks } from "./hard-blanks.ts";
import styles from "./typography.css?inline";
import { TypographyMenu, type TypographyStyle } from "./typography-menu.ts";

/** Headings, paragraphs, quotations, preformatted text and horizontal lines. */
export class TypographyPlugin extends BasePlugin {
  readonly name = "typography";
  readonly hotkeys: HotkeyRecord[] = [
    {
      keys: "Ctrl+Shift+W",
      description: "Adjust typography settings",
      command: "typography-settings",
      icon: "✒️",
    },
  ];

  applyStyle(style: TypographyStyle): void {
    const formatter = this.editor.getTextFormatter();
    // "clear" and "hr" name actions, not tags. Of the others only "paragraph" needs translating;
    // "h2", for one, is passed on as it is.
    if (style === "clear") formatter.clearBlock();
    else if (style === "hr") this.editor.insertContent(createRuleElement("my-4 border-t border-gray-300"));
    else formatter.applyBlock(style === "paragraph" ? "p" : style);
  }

  insertTab(): void {
    this.editor.insertTextAtCursor("\t");
  }

  protected setUp(): void {
    this.addStyles(styles);
    const menu = this.own(new TypographyMenu(this.editor));
    const open = () => {
      this.editor.ensureEditorFocus();
      menu.show((style) => this.applyStyle(style));
    };
    this.addButton({ icon, title: this.t("Typography"), onClick: open });
    this.on("typography", open);
    this.on("typography-settings", open);
    this.#onControlT(open);
    this.#onShiftTab(() => this.insertTab());
    this.#keepHardBlanks();
  }

  #keepHardBlanks(): void {
    const blanks = new HardBlanks(this.editor);
    // The editor deletes a selection while the key is handled.
    for (const type of ["keydown", "beforeinput", "compositionstart"] as const) {
      // During a composition the keys are skipped, so what was found at compositionstart stays
      // valid until its end.
      const find = (event: Event) => {
        if (!(event as InputEvent).isComposing) blanks.find();
      };
      this.listen(type, find, { capture: true });
    }
    for (const type of ["input", "compositionend"] as const) {
      const restore = (event: Event) => {
        // A compositionend event has no isComposing, so the value is undefined and restore runs
        // once, with the composed text as data.
        const { isComposing, data } = event as InputEvent;
        if (!isComposing) blanks.restore(data);
      };
      this.listen(type, restore, { capture: true });
    }
  }

  /**
   * The keyboard needs a way back out of the content. So Shift+Tab still moves the focus right after Tab has brought
   * it here, and right after Escape. Selected text is never replaced.
   */
  #onShiftTab(insert: () => void): void {
    const { editor, signal } = this;
    let isTabDown = false;
    let movesFocus = false;
    const trackTab = ({ type, key }: KeyboardEvent) => {
      // Any release and any other key clears this, so it is true on focus only if Tab is what
      // brought the focus.
      isTabDown = type === "keydown" && key === "Tab";
    };
    for (const type of ["keydown", "keyup"] as const) {
      // Tab may be pressed outside the editor or in an iframe, whose key events don't reach this
      // document, so both places are watched.
      document.addEventListener(type, trackTab, { signal, capture: true });
      editor.getDOMContext().addEventListener(type, trackTab, { signal, capture: true });
    }
    this.listen("focus", () => {
      movesFocus = isTabDown;
    });
    this.listen("pointerdown", () => {
      movesFocus = false;
    });
    this.listen("keydown", (event) => {
      // Shift goes down before Tab. Without this return its own keydown would clear movesFocus,
      // and Shift+Tab after Escape would insert a tab.
      if (event.key === "Shift") return;
      const isInsertion = event.key === "Tab" && event.shiftKey && !movesFocus && !event.defaultPrevented;
      // Set only after isInsertion has used the value left by the previous key. Any key but Escape
      // ends the exception.
      movesFocus = event.key === "Escape";
      if (!isInsertion || !editor.getContainer().isContentEditable || !editor.getRange()?.collapsed) return;
      event.preventDefault();
      insert();
    });
  }

  /** The key works anywhere in the page. */
  #onControlT(open: () => void): void {
    const container = this.editor.getContainer();
    const onKeyDown = (event: KeyboardEvent) => {
      if (!event.ctrlKey || event.key !== "t" || !container.isContentEditable) return;
      // A hidden or inert editor can't take the focus, and couldn't close its menu.
      container.focus();
      if (this.editor.getDOMContext().getRoot().activeElement !== container) return;
      event.preventDefault();
      open();
    };
    document.addEventListener("keydown", onKeyDown, { signal: this.signal });
    // In the other modes the event bubbles up to the document, where a second listener would open
    // the menu twice.
    if (this.editor.getMode() === "iframe") this.listen("keydown", onKeyDown);
  }
}
