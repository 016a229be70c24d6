import { cellContent, cellsOf, cellText, setCellText } from "../structure.ts";
import type { TableCommand } from "./table-command.ts";

export class CopyTableCommand implements TableCommand {
  constructor(private readonly table: HTMLElement) {}

  execute(): void {
    void copy(this.table, this.table.outerHTML);
  }
}

export class CopyCellCommand implements TableCommand {
  constructor(private readonly cell: HTMLElement) {}

  execute(): void {
    void copy(this.cell, cellText(this.cell));
  }
}

/** Changes a cell's content; `undo` puts back what it held at `execute`. */
abstract class CellContentCommand implements TableCommand {
  #previous: ChildNode[] | undefined;

  constructor(protected readonly cell: HTMLElement) {}

  execute(): void {
    this.#previous = cellContent(this.cell);
    void this.change();
  }

  undo(): void {
    if (this.#previous) this.cell.replaceChildren(...this.#previous);
  }

  protected abstract change(): void | Promise<void>;
}

export class ClearCellCommand extends CellContentCommand {
  protected change(): void {
    this.cell.replaceChildren();
  }
}

/** Empties the cell only once the clipboard has its text. */
export class CutCellCommand extends CellContentCommand {
  protected async change(): Promise<void> {
    if (await copy(this.cell, cellText(this.cell))) this.cell.replaceChildren();
  }
}

/** A clipboard without text, such as a picture's, leaves the cell as it is. */
export class PasteCellCommand extends CellContentCommand {
  protected async change(): Promise<void> {
    try {
      const text = await clipboardOf(this.cell).readText();
      if (text) setCellText(this.cell, text);
    } catch (error) {
      console.error("Failed to read clipboard:", error);
    }
  }
}

/** Empties every cell. A field that the host has put into a cell stays, and loses its value. */
export class ClearTableCommand implements TableCommand {
  #restorers: (() => void)[] = [];

  constructor(private readonly table: HTMLElement) {}

  execute(): void {
    this.#restorers = cellsOf(this.table).map(clear);
    console.log("Table cleared");
  }

  undo(): void {
    for (const restore of this.#restorers) restore();
  }
}

/** Returns how to take it back. */
function clear(cell: HTMLElement): () => void {
  const field = cell.querySelector<HTMLInputElement | HTMLTextAreaElement>("input, textarea");
  if (field) {
    const { value } = field;
    field.value = "";
    return () => Object.assign(field, { value });
  }
  const command = new ClearCellCommand(cell);
  command.execute();
  return () => command.undo();
}

/** False when the clipboard refuses. */
async function copy(source: HTMLElement, text: string): Promise<boolean> {
  try {
    await clipboardOf(source).writeText(text);
    return true;
  } catch {
    return false;
  }
}

/** Only the window that has the focus may use its clipboard. */
function clipboardOf(element: HTMLElement): Clipboard {
  return (element.ownerDocument.defaultView ?? window).navigator.clipboard;
}
