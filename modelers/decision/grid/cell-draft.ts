import type { ColumnDefinition } from "../model/columns.ts";
import type { Position } from "./selection.ts";

/** The content of the open cell editor. */
export interface CellDraft extends Position {
  readonly text: string;
  /** The highlighted option of a dropdown. */
  readonly choice?: string | undefined;
  /** Typing opened the editor, so the arrow keys leave the cell instead of moving the caret. */
  readonly isTyped: boolean;
  /** Also true once the option that was set before is chosen again, which makes an expression a fixed value. */
  readonly isEdited: boolean;
}

/** The option that a typed text stands for: an equal one, else the first that starts with it, else contains it. */
export function matchChoice(choices: readonly string[] | undefined, text: string): string | undefined {
  if (!choices || text === "") return undefined;
  if (choices.includes(text)) return text;
  const search = text.toLowerCase();
  return (
    choices.find((choice) => choice.toLowerCase() === search) ??
    choices.find((choice) => choice.toLowerCase().startsWith(search)) ??
    choices.find((choice) => choice.toLowerCase().includes(search))
  );
}

/** What the draft stores. An operator can only be chosen; other dropdowns keep a text that matches no option. */
export const draftValue = (
  { text, choice }: CellDraft,
  { expressionType }: ColumnDefinition,
): string | undefined => (expressionType === "input-operator" ? choice : (choice ?? text));
