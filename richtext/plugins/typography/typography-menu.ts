/*
 * Offers the block styles in a popup and hands the chosen one to a callback. The popup is built
 * once, with its labels translated at that time, and is then shown and hidden; only the callback
 * changes from one opening to the next. The table supplies both the entries and the type of their
 * values.
 */
import codeIcon from "@phosphor-icons/core/regular/code.svg?raw";
import clearIcon from "@phosphor-icons/core/regular/eraser.svg?raw";
import ruleIcon from "@phosphor-icons/core/regular/minus.svg?raw";
import paragraphIcon from "@phosphor-icons/core/regular/paragraph.svg?raw";
import quoteIcon from "@phosphor-icons/core/regular/quotes.svg?raw";
import h4Icon from "@phosphor-icons/core/regular/text-h-four.svg?raw";
import h1Icon from "@phosphor-icons/core/regular/text-h-one.svg?raw";
import h3Icon from "@phosphor-icons/core/regular/text-h-three.svg?raw";
import h2Icon from "@phosphor-icons/core/regular/text-h-two.svg?raw";
import type { HtmlEditor } from "#richtext/core";
import { EditorPopup, type PopupItem } from "#richtext/ui";

/** `preview` has the classes that make an entry look like its style. */
const TypographyStyleTable = (editor: HtmlEditor) =>
  [
    { value: "h1", label: editor.t("Heading 1"), preview: "text-3xl font-bold h-12", icon: h1Icon },
    { value: "h2", label: editor.t("Heading 2"), preview: "text-2xl font-bold", icon: h2Icon },
    { value: "h3", label: editor.t("Heading 3"), preview: "text-xl font-bold", icon: h3Icon },
    { value: "h4", label: editor.t("Heading 4"), preview: "text-lg font-bold", icon: h4Icon },
    { value: "paragraph", label: editor.t("Paragraph"), preview: "text-base", icon: paragraphIcon },
    { value: "blockquote", label: editor.t("Blockquote"), preview: "text-lg italic", icon: quoteIcon },
    { value: "pre", label: editor.t("Preformatted"), preview: "font-mono text-sm", icon: codeIcon },
    { value: "hr", label: editor.t("Horizontal Line"), preview: "text-gray-500", icon: ruleIcon },
  ] as const;

/**
 * Follows the table through its "as const", without which each value would widen to string.
 * "clear" is added by hand, since its entry isn't in the table.
 */
export type TypographyStyle = ReturnType<typeof TypographyStyleTable>[number]["value"] | "clear";

export class TypographyMenu {
  readonly #popup: EditorPopup;
  /**
   * Unset before the first show and after destroy; a choice then does nothing more than hide the
   * popup.
   */
  #onSelect: ((style: TypographyStyle) => void) | undefined;

  constructor(editor: HtmlEditor) {
    // The handlers passed in here read #popup only when clicked. While the entries are being built
    // it is still undefined.
    this.#popup = new EditorPopup(editor, {
      title: editor.t("Typography Styles"),
      className: "typography-menu",
      items: [
        { ...this.#createEntry("clear", editor.t("Clear Formatting"), clearIcon), buttonVariant: "primary" },
        { type: "divider", id: "typography-divider" },
        ...TypographyStyleTable(editor).map(({ value, label, preview, icon }) => ({
          ...this.#createEntry(value, label, icon),
          className: preview,
        })),
      ],
      buttons: [{ label: editor.t("Cancel"), variant: "secondary", onClick: () => this.#popup.hide() }],
    });
  }

  /** `onSelect` is called after the menu has closed. */
  show(onSelect: (style: TypographyStyle) => void): void {
    // Replaces the callback of the previous opening, so a choice reaches only the latest caller.
    this.#onSelect = onSelect;
    this.#popup.show();
  }

  destroy(): void {
    this.#onSelect = undefined;
    this.#popup.destroy();
  }

  /**
   * The constructor spreads the result and then adds its own properties. That order matters for
   * the clear entry, whose "primary" has to override the "secondary" set here.
   */
  #createEntry(value: TypographyStyle, text: string, icon: string): PopupItem {
    const onChange = () => {
      this.#popup.hide();
      this.#onSelect?.(value);
    };
    return {
      type: "button",
      id: `typography-${value}`,
      buttonVariant: "secondary",
      text,
      icon,
      value,
      onChange,
    };
  }
}
