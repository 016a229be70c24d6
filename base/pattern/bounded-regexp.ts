import { PatternLimit, type Program, type Step, stepsOf } from "./pattern-steps.ts";

/** The start and the end of the match and of each group; nothing for a group that took no part. */
type Marks = readonly (number | undefined)[];

/** About a second's work. Only patterns that look around or copy groups, or very long texts, need more. */
const mostMoves = 10_000_000;

/** In moves. A set takes so much longer than bits to find a place in. */
const setCost = 25;

/** In moves. Each way that is left open takes up memory. */
const wayCost = 4;

/** Bits: 64 MB. */
const mostPlaces = 2 ** 29;

/** So many bits take as long to clear as one move. */
const placesPerMove = 8000;

/**
 * A regular expression that somebody else has written. It works like any other, but tries no step twice at the same place.
 * So it takes as long as the text is, where the browser's own search can take years for 40 letters. Throws a
 * `PatternLimit` rather than hold the page up.
 */
export class BoundedRegExp extends RegExp {
  #program: Program | undefined;
  #search: Search | undefined;

  override exec(text: string): RegExpExecArray | null {
    this.#program ??= stepsOf(this);
    const { steps, groups } = this.#program;
    const isContinued = this.global || this.sticky;
    const start = isContinued ? this.lastIndex : 0;
    // All matches in a text share the time for one search.
    if (start === 0 || this.#search?.text !== text) this.#search = new Search(steps, text, this.unicode);
    const marks = this.#search.find(start, this.sticky);
    if (isContinued) this.lastIndex = marks?.[1] ?? 0;
    if (!marks) return null;

    const found = groups.map((_, group) => textBetween(text, marks, group));
    const named = groups.flatMap((name, group) => (name ? [[name, found[group]]] : []));
    return Object.assign(found as RegExpExecArray, {
      index: marks[0] ?? 0,
      input: text,
      groups: named.length > 0 ? Object.fromEntries(named) : undefined,
    });
  }
}

function textBetween(text: string, marks: Marks, group: number): string | undefined {
  const [from, to] = [marks[2 * group], marks[2 * group + 1]];
  return from === undefined || to === undefined ? undefined : text.slice(from, to);
}

/** Where a step was tried before. */
interface Places {
  has(place: number | string): boolean;
  add(place: number | string): unknown;
}

class PlaceBits implements Places {
  readonly #bits: Uint8Array;

  constructor(count: number) {
    if (count > mostPlaces) throw new PatternLimit("The text is too long.");
    this.#bits = new Uint8Array(Math.ceil(count / 8));
  }

  has = (place: number): boolean => ((this.#bits[place >> 3] ?? 0) & (1 << (place & 7))) !== 0;

  add(place: number): void {
    this.#bits[place >> 3] = (this.#bits[place >> 3] ?? 0) | (1 << (place & 7));
  }
}

/** A way through the steps: the next one, and how far the text is read. */
interface Way {
  step: number;
  at: number;
  marks: Marks;
}

class Search {
  /** What follows a copied group depends on its text, and not just on the place. */
  readonly #copies: boolean;
  #moves = 0;

  constructor(
    private readonly steps: readonly Step[],
    readonly text: string,
    private readonly isUnicode: boolean,
  ) {
    this.#copies = steps.some(({ does }) => does === "copy");
  }

  find(start: number, isSticky: boolean): Marks | undefined {
    const { length } = this.text;
    const places = this.steps.length * (length + 1);
    this.#spend(places / placesPerMove);
    const tried = this.#copies ? new Set<number | string>() : new PlaceBits(places);
    for (let at = start; at <= length; at += this.#characterAt(at, false)?.length ?? 1) {
      const end = this.#follow({ step: 0, at, marks: [at] }, tried);
      if (end) return withMark(end.marks, 1, end.at);
      if (isSticky) break;
    }
    return undefined;
  }

  /** Takes the first way that leads to an end. */
  #follow(way: Way, tried: Places): Way | undefined {
    const open = [way];
    for (let next = open.pop(); next; next = open.pop()) {
      const end = this.#walk(next, open, tried);
      if (end) return end;
    }
    return undefined;
  }

  /** Follows one way to its end or up to a fork, whose ways it opens, the first of them last. */
  #walk({ step, at, marks }: Way, open: Way[], tried: Places): Way | undefined {
    for (;;) {
      const place = step * (this.text.length + 1) + at;
      const key = this.#copies ? `${place} ${marks}` : place;
      if (tried.has(key)) return undefined;
      tried.add(key);
      this.#spend(tried instanceof PlaceBits ? 1 : setCost);

      const now = this.steps[step++];
      if (!now || now.does === "end") return { step, at, marks };
      if (now.does === "go") {
        this.#spend(wayCost * now.to.length);
        for (const to of now.to.toReversed()) open.push({ step: to, at, marks });
        return undefined;
      }
      if (now.does === "take") {
        const ends = this.#take(now, at);
        const last = ends.pop();
        if (last === undefined) return undefined;
        for (const end of ends) open.push({ step, at: end, marks });
        at = last;
      } else if (now.does === "check") {
        if (!now.holds(this.text, at)) return undefined;
      } else if (now.does === "mark") {
        this.#spend(marks.length);
        marks = withMark(marks, now.mark, at);
      } else if (now.does === "forget") {
        this.#spend(marks.length);
        marks = marks.map((mark, index) => (index >= now.from && index < now.to ? undefined : mark));
      } else if (now.does === "look") {
        const seen = this.#follow({ step, at, marks }, new Set());
        if (Boolean(seen) === now.isNegative) return undefined;
        if (seen) marks = seen.marks;
        step = now.end + 1;
      } else {
        const copied = textBetween(this.text, marks, now.group) ?? "";
        this.#spend(copied.length);
        const end = now.isBackward ? at - copied.length : at + copied.length;
        const found = this.text.slice(Math.min(at, end), Math.max(at, end));
        const isSame = now.ignoresCase ? found.toUpperCase() === copied.toUpperCase() : found === copied;
        if (end < 0 || !isSame) return undefined;
        at = end;
      }
    }
  }

  #spend(moves: number): void {
    this.#moves += moves;
    if (this.#moves > mostMoves) throw new PatternLimit("The search takes too long.");
  }

  /** Where it may end, the best place last. */
  #take({ fits, isBackward, min, max, isLazy }: Extract<Step, { does: "take" }>, at: number): number[] {
    const ends = min === 0 ? [at] : [];
    let count = 1;
    for (; count <= max; count++) {
      const character = this.#characterAt(at, isBackward);
      if (character === undefined || !fits(character)) break;
      at += isBackward ? -character.length : character.length;
      if (count >= min) ends.push(at);
    }
    this.#spend(count);
    return isLazy ? ends.reverse() : ends;
  }

  #characterAt(at: number, isBackward: boolean): string | undefined {
    const { text } = this;
    const unit = text[isBackward ? at - 1 : at];
    if (!this.isUnicode || unit === undefined || unit < "\ud800" || unit > "\udfff") return unit;
    const pair = isBackward ? text.slice(at - 2, at) : text.slice(at, at + 2);
    return /^[\ud800-\udbff][\udc00-\udfff]$/.test(pair) ? pair : unit;
  }
}

function withMark(marks: Marks, index: number, at: number): Marks {
  const copy = [...marks];
  copy[index] = at;
  return copy;
}
