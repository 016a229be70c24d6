import type { Editor } from "./editor.ts";

/** A user action, shared by toolbar, menus and keyboard. */
export interface Command {
  readonly id: string;
  readonly label: string;
  readonly description?: string;
  /** The heading under which a host may list the command with similar ones. */
  readonly group?: string;
  /** Such as "F2", "Delete", "mod+A" or "mod+Shift+Z"; "mod" is Ctrl, or Command on a Mac. */
  readonly keys?: readonly string[];
  /** Changes neither the model nor the selection, so it also runs in read-only mode. */
  readonly isViewOnly?: boolean;
  /** The browser's own action for the keys follows: Ctrl+C also copies text that is selected in the page. */
  readonly keepsBrowserAction?: boolean;
  canRun(editor: Editor): boolean;
  /** For a command that starts a mode, which lasts until it is used or run again. */
  isOn?(editor: Editor): boolean;
  run(editor: Editor): void;
}

/** Whether the event comes from a text input, also inside a shadow root. */
export function isTyping(event: KeyboardEvent): boolean {
  const [target] = event.composedPath();
  return (
    target instanceof HTMLElement &&
    (target.isContentEditable || ["INPUT", "TEXTAREA", "SELECT"].includes(target.tagName))
  );
}
