/** A text under replacement that knows, for each of its characters, which part of the original it stands for. */
export class MappedText {
  #starts: number[];
  #ends: number[];

  constructor(public text: string) {
    this.#starts = Array.from({ length: text.length }, (_, index) => index);
    this.#ends = this.#starts.map((start) => start + 1);
  }

  /** `pattern` is global. A replacement of another length stands, with each character, for the whole match. */
  replace(pattern: RegExp, replacer: (match: RegExpMatchArray) => string): void {
    const matches = [...this.text.matchAll(pattern)];
    if (matches.length === 0) return;
    const [starts, ends]: [number[], number[]] = [[], []];
    let text = "";
    let position = 0;
    const keep = (end: number) => {
      for (; position < end; position++) {
        starts.push(this.#starts[position] ?? 0);
        ends.push(this.#ends[position] ?? 0);
      }
    };
    for (const match of matches) {
      const [matched, replacement] = [match[0], replacer(match)];
      text += this.text.slice(position, match.index) + replacement;
      keep(match.index);
      if (replacement.length !== matched.length) {
        const [start, end] = this.getSourceRange(position, position + matched.length);
        starts.push(...Array(replacement.length).fill(start));
        ends.push(...Array(replacement.length).fill(end));
        position += matched.length;
      }
      keep(match.index + matched.length);
    }
    text += this.text.slice(position);
    keep(this.text.length);
    [this.text, this.#starts, this.#ends] = [text, starts, ends];
  }

  /** The range of the original text that the characters from `start` up to `end` stand for. */
  getSourceRange(start: number, end: number): [start: number, end: number] {
    const sourceEnd = this.#ends[end - 1] ?? 0;
    return [start < end ? (this.#starts[start] ?? 0) : sourceEnd, sourceEnd];
  }
}
