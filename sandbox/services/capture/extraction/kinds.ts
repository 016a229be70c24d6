/** Documents of one kind look alike and have the same sender. What was learned from one holds for the others. */
import { findField } from "./extract.ts";
import type { Example, Learned, Lessons, Row } from "./model.ts";
import { textOf } from "./rows.ts";
import { senderRules } from "./vocabulary.ts";

export type Kind = Omit<Example, "labels" | "places">;

/** Shares of words that two documents of a kind have in common: with the same sender, and whoever sent them. */
const MIN_LIKENESS = 0.5;
const MIN_LIKENESS_ALONE = 0.85;

export function kindOf(rows: Row[]): Kind {
  const text = rows
    .filter(({ page }) => !page)
    .map(({ phrases }) => textOf(phrases.flat()))
    .join(" ");
  const sender = findField(rows, senderRules)?.text ?? "";
  return { sender, words: [...new Set(text.toLowerCase().match(/\p{L}{3,}/gu))] };
}

/** From 0 to 1: the share of words that two first pages have in common. */
export function likeness({ words: a }: Kind, { words: b }: Kind): number {
  const known = new Set(b);
  return a.filter((word) => known.has(word)).length / Math.max(1, a.length, b.length);
}

export const isSameKind = (a: Kind, b: Kind): boolean =>
  likeness(a, b) >= (a.sender === b.sender ? MIN_LIKENESS : MIN_LIKENESS_ALONE);

export function lessonsFor(kind: Kind, { examples }: Learned): Lessons {
  const [alike, different] = [true, false].map((isOwn) =>
    examples.filter((example) => isSameKind(example, kind) === isOwn),
  ) as [Example[], Example[]];
  return {
    own: alike.flatMap(({ labels }) => labels),
    others: different.flatMap(({ labels }) => labels),
    // The customer, who differs, may have been taken for the sender.
    places: examples
      .filter((example) => likeness(example, kind) >= MIN_LIKENESS)
      .flatMap(({ places = [] }) => places)
      // A longer name may begin with a shorter one.
      .sort((a, b) => b.text.length - a.text.length),
  };
}
