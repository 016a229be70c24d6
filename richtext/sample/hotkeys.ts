import type { HotkeyTable, HtmlEditor } from "../define.ts";

/** A heading for each plugin, and a button for each of its commands. */
export function listHotkeys(editor: HtmlEditor, table: HotkeyTable): HTMLElement[] {
  return Object.entries(table).flatMap(([group, hotkeys]) => [
    Object.assign(document.createElement("h2"), { textContent: group }),
    ...hotkeys.map(({ description, keys, command }) => {
      const button = document.createElement("button");
      button.append(description, Object.assign(document.createElement("kbd"), { textContent: keys }));
      button.onclick = () => {
        editor.ensureEditorFocus();
        editor.triggerEvent(command);
      };
      return button;
    }),
  ]);
}
