import { newId } from "#base/id";

export interface Footnote {
  id: string;
  /** As entered; it may be empty and may have several lines. */
  content: string;
}

/** What a document holds of its footnotes. */
export interface DocumentFootnotes {
  /** The items of the section; nothing without a section. */
  listed: Footnote[] | undefined;
  references: { id: string; number: number }[];
}

/** The lines that a footnote shows. */
export function linesOf(content: string): string[] {
  return content.split(/\r?\n/).filter((line) => line.trim() !== "");
}

export function showsSame(one: string, other: string): boolean {
  return linesOf(one).join("\n") === linesOf(other).join("\n");
}

/** The footnotes in the order of their numbers. */
export class FootnoteManager {
  #footnotes: Footnote[] = [];

  createFootnote(content: string): Footnote {
    const footnote = { id: newId(), content };
    this.#footnotes.push(footnote);
    return footnote;
  }

  updateFootnote(id: string, content: string): void {
    const footnote = this.getFootnote(id);
    if (footnote) footnote.content = content;
  }

  getFootnote(id: string): Footnote | undefined {
    return this.#footnotes.find((footnote) => footnote.id === id);
  }

  getAllFootnotes(): Footnote[] {
    return [...this.#footnotes];
  }

  /** From 1; 0 for an unknown id. */
  getFootnoteNumber(id: string): number {
    return this.#footnotes.findIndex((footnote) => footnote.id === id) + 1;
  }

  deleteFootnote(id: string): void {
    this.#footnotes = this.#footnotes.filter((footnote) => footnote.id !== id);
  }

  /**
   * Follows a document that was loaded, undone or typed in. Its section holds; memory brings back a deleted section
   * or item for as long as the text refers to it.
   */
  synchronize({ listed, references }: DocumentFootnotes): void {
    const isSameDocument = references.some(({ id }) => this.getFootnote(id));
    const footnotes = (listed ?? (isSameDocument ? this.#footnotes : [])).map((footnote) => {
      // Only memory has a footnote's blank lines.
      const known = this.getFootnote(footnote.id);
      return known && showsSame(known.content, footnote.content) ? known : footnote;
    });
    for (const { id, number } of references.toSorted((one, other) => one.number - other.number)) {
      if (footnotes.some((footnote) => footnote.id === id)) continue;
      footnotes.splice(number - 1, 0, this.getFootnote(id) ?? { id, content: "" });
    }
    this.#footnotes = footnotes;
  }

  destroy(): void {
    this.#footnotes = [];
  }
}
