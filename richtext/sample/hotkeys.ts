import type { HotkeyTable, HtmlEditor } from "../define.ts";

/** Raises a plugin's command when its keys are pressed in the content. The editor leaves this to its host. */
export function bindHotkeys(editor: HtmlEditor, table: HotkeyTable, signal: AbortSignal): void {
  const commands = new Map(
    Object.values(table).flatMap((group) => group.map(({ keys, command }) => [keys, command])),
  );
  const raise = (event: KeyboardEvent) => {
    // Keys without a modifier, and characters made with AltGr, belong to typing.
    if (!(event.ctrlKey || event.metaKey || event.altKey) || event.getModifierState("AltGraph")) return;
    const command = commands.get(keysOf(event));
    if (!command || event.defaultPrevented || !event.composedPath().includes(editor.getContainer())) return;
    event.preventDefault();
    run(editor, command);
  };
  // On the window, after the plugins that handle their keys themselves.
  editor.getDOMContext().getWindow().addEventListener("keydown", raise, { signal });
}

/** A heading for each plugin, and a button for each of its commands. */
export function listHotkeys(editor: HtmlEditor, table: HotkeyTable): HTMLElement[] {
  return Object.entries(table).flatMap(([group, hotkeys]) => [
    Object.assign(document.createElement("h2"), { textContent: group }),
    ...hotkeys.map(({ description, keys, command }) => {
      const button = document.createElement("button");
      button.append(description, Object.assign(document.createElement("kbd"), { textContent: keys }));
      button.onclick = () => {
        editor.ensureEditorFocus();
        run(editor, command);
      };
      return button;
    }),
  ]);
}

/** The text styles have hotkeys but no plugin that handles their commands. */
function run(editor: HtmlEditor, command: string): void {
  const style = (["bold", "italic", "underline", "strikethrough"] as const).find((name) => name === command);
  if (style) editor.getTextFormatter().toggleStyle(style);
  else editor.triggerEvent(command);
}

/** "Ctrl+Shift+D". Where a modifier has changed the character, the physical key counts. */
function keysOf({ key, code, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): string {
  const name = /^[a-z\d]$/i.test(key) ? key.toUpperCase() : (/^(?:Key|Digit)(.)$/.exec(code)?.[1] ?? key);
  return [(ctrlKey || metaKey) && "Ctrl", altKey && "Alt", shiftKey && "Shift", name]
    .filter(Boolean)
    .join("+");
}
