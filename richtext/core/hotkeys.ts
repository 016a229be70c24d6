import { closestElement } from "#richtext/html";
import type { HtmlEditor } from "./editor.ts";
import type { HotkeyTable } from "./plugin-manager.ts";

/**
 * Raises a plugin's command when its keys are pressed in the content. The editor leaves this to its host.
 * @param target Where to listen: by default the window, after the plugins that handle their keys themselves.
 */
export function bindHotkeys(
  editor: HtmlEditor,
  table: HotkeyTable,
  signal: AbortSignal,
  target: GlobalEventHandlers = editor.getDOMContext().getWindow(),
): void {
  const container = editor.getContainer();
  const commands = new Map(
    Object.values(table).flatMap((group) =>
      group.map(({ keys, command, within }) => [keys, { command, within }] as const),
    ),
  );
  // The usual second shortcut of redo. The table plugin lists it for a command that is rarely wanted.
  if (editor.hasHandlers("redo")) commands.set("Ctrl+Shift+Z", { command: "redo", within: undefined });
  const raise = (event: KeyboardEvent) => {
    // Keys without a modifier, and characters made with AltGr, belong to typing.
    if (!(event.ctrlKey || event.metaKey || event.altKey) || event.getModifierState("AltGraph")) return;
    const { command, within } = commands.get(keysOf(event)) ?? {};
    // A plugin may list a command that another one carries out.
    if (!command || !editor.hasHandlers(command)) return;
    if (event.defaultPrevented || !event.composedPath().includes(container)) return;
    if (!container.isContentEditable) return;
    if (within && !container.contains(closestElement(editor.getRange()?.startContainer, within))) return;
    event.preventDefault();
    editor.triggerEvent(command);
  };
  target.addEventListener("keydown", raise, { signal });
}

/**
 * "Ctrl+Shift+D". Where a modifier has changed the character, the physical key counts, but not for Polish letters: with
 * Option, a Mac types them on the keys of C and S.
 */
function keysOf({ key, code, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): string {
  const name = /^[a-z\dćś]$/i.test(key) ? key.toUpperCase() : (/^(?:Key|Digit)(.)$/.exec(code)?.[1] ?? key);
  return [(ctrlKey || metaKey) && "Ctrl", altKey && "Alt", shiftKey && "Shift", name]
    .filter(Boolean)
    .join("+");
}
