import type { HtmlEditor } from "#richtext/core";
import { createButtonElement } from "./elements.ts";

/** Milliseconds that the button confirms. */
const confirmationTime = 2000;

/** A button "Copy" that says "Copied!" once the clipboard has the text. */
export function createCopyButton(
  editor: HtmlEditor,
  getText: () => string,
  className = "copy-button",
): HTMLButtonElement {
  const label = editor.t("Copy");
  const button = createButtonElement(label, async () => {
    try {
      // Only the window that has the focus may write.
      await editor.getDOMContext().getWindow().navigator.clipboard.writeText(getText());
    } catch {
      editor.showErrorNotification(editor.t("Failed to copy"));
      return;
    }
    button.textContent = editor.t("Copied!");
    setTimeout(() => button.replaceChildren(label), confirmationTime);
  });
  button.className = className;
  return button;
}
