import { diffArrays } from "diff";
import { type PageText, type Quad, quadsOfRange, regexMatches } from "#viewer/services";

export interface ComparedPage extends PageText {
  /** What the changes quote of `text`. It has the same length. */
  shownText: string;
}

/** Words that follow each other in a document, with their places by page index. */
export interface Passage {
  text: string;
  places: { index: number; quads: Quad[] }[];
}

/** What the first document has, and what the second has in its place. One of them may be empty. */
export interface TextChange {
  removed: Passage;
  added: Passage;
}

interface Word {
  text: string;
  index: number;
  start: number;
}

/** Milliseconds. Long documents that have little in common would take minutes. */
const timeLimit = 3000;

/** Compares word by word across page breaks. Undefined when the documents differ too much. */
export function findTextChanges(first: ComparedPage[], second: ComparedPage[]): TextChange[] | undefined {
  const comparator = (one: Word, other: Word) => one.text === other.text;
  const runs = diffArrays(wordsOf(first), wordsOf(second), { comparator, timeout: timeLimit });
  if (!runs) return undefined;
  const changes: TextChange[] = [];
  for (const [position, { removed, added, value }] of runs.entries()) {
    const replaced = added && runs[position - 1]?.removed ? changes.at(-1) : undefined;
    if (replaced) replaced.added = passageOf(value, second);
    else if (removed || added) {
      changes.push({
        removed: passageOf(removed ? value : [], first),
        added: passageOf(added ? value : [], second),
      });
    }
  }
  return changes;
}

const wordsOf = (pages: ComparedPage[]): Word[] =>
  pages.flatMap(({ text }, index) =>
    regexMatches(/\S+/g, text).map((match) => ({ text: match[0], index, start: match.index })),
  );

function passageOf(words: Word[], pages: ComparedPage[]): Passage {
  const places = [...new Set(words.map(({ index }) => index))].flatMap((index) => {
    const [first, last] = [
      words.find((word) => word.index === index),
      words.findLast((word) => word.index === index),
    ];
    const page = pages[index];
    return page && first && last
      ? [{ index, quads: quadsOfRange(page, first.start, last.start + last.text.length) }]
      : [];
  });
  const shown = words.map(({ text, index, start }) =>
    pages[index]?.shownText.slice(start, start + text.length),
  );
  return { text: shown.join(" "), places };
}
