import type { HtmlEditor } from "#richtext/core";
import { createButtonElement } from "#richtext/ui";

/** Milliseconds that the button confirms. */
const confirmationTime = 2000;

/** A button "Copy" that says "Copied!" once the clipboard has the text. */
export function createCopyButton(
  editor: HtmlEditor,
  getText: () => string,
  className = "copy-button",
  icon = "",
): HTMLButtonElement {
  const showLabel = () => {
    button.innerHTML = icon;
    button.append(editor.t("Copy"));
  };
  const button = createButtonElement("", async () => {
    if (!(await copyText(editor, getText()))) return;
    button.textContent = editor.t("Copied!");
    setTimeout(showLabel, confirmationTime);
  });
  button.className = className;
  showLabel();
  return button;
}

/** Whether the clipboard has taken the text. A failure is shown to the user. */
export async function copyText(editor: HtmlEditor, text: string): Promise<boolean> {
  try {
    // Only the window that has the focus may write.
    await editor.getDOMContext().getWindow().navigator.clipboard.writeText(text);
    return true;
  } catch {
    editor.showErrorNotification(editor.t("Failed to copy"));
    return false;
  }
}
