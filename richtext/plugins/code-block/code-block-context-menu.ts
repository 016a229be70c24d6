/*
 * Turns a right click on a code block into four actions: editing, copying, coloring and removing.
 * Editing is left to the callback that the caller hands in, while the other three work directly on
 * the block they are given.
 */
import copyIcon from "@phosphor-icons/core/regular/copy.svg?raw";
import editIcon from "@phosphor-icons/core/regular/pencil-simple.svg?raw";
import formatIcon from "@phosphor-icons/core/regular/text-align-justify.svg?raw";
import removeIcon from "@phosphor-icons/core/regular/trash.svg?raw";
import type { HtmlEditor } from "#richtext/core";
import { copyText } from "#richtext/plugins/copy-button";
import { ContextMenu } from "#richtext/ui";
import { CodeHighlighter } from "./code-highlighter.ts";
import { codeOf } from "./code-text.ts";

/** The menu of a code block. "Format" colors what was typed into the block since it was saved. */
export class CodeBlockContextMenu extends ContextMenu {
  /**
   * The handlers use only the parameter `editor`, because `this` can't be touched before `super()`
   * has run.
   */
  constructor(editor: HtmlEditor, onEdit: (block: HTMLElement) => void) {
    // `codeOf` reads a clone in which each `br` has become a line feed, so copying leaves the
    // block as it is. Without a `code` element it yields an empty string.
    const copy = (block: HTMLElement) => copyText(editor, codeOf(block.querySelector("code")));
    const format = (block: HTMLElement) => {
      const code = block.querySelector("code");
      // The highlighter keeps no state between calls, so a new one for each click does the same as
      // a shared one.
      if (code) new CodeHighlighter().highlight(code);
    };
    super(editor, [
      { title: editor.t("Edit"), icon: editIcon, action: "edit", onClick: onEdit },
      { title: editor.t("Copy"), icon: copyIcon, action: "copy", onClick: copy },
      { title: editor.t("Format"), icon: formatIcon, action: "format", onClick: format },
      { type: "divider" },
      {
        title: editor.t("Remove"),
        icon: removeIcon,
        action: "remove",
        className: "text-red-600",
        onClick: (block) => block.remove(),
      },
    ]);
  }
}
