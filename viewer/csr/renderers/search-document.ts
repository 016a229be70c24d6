import type { PageText } from "#viewer/services";
import { type ClientDocument, noText } from "./renderer.ts";

/** From so many pages on, a search is worth a second worker, which takes a while to start. */
const manyPages = 300;

/** Milliseconds for each answer of the second worker, for which no page waits. */
const apartTime = 500;

/**
 * Gives the text of one page after the other, with the places of the matches alone, or no text if there are none. A second worker
 * reads the later half of a long file.
 */
export function searchDocument(
  document: ClientDocument,
  expression: RegExp,
  signal: AbortSignal,
): (index: number) => Promise<PageText> {
  const count = document.pages.length;
  const middle = count > manyPages ? count >> 1 : count;
  const read = readAhead(middle, (index, stop) => document.find(index, expression, stop));
  const rest = middle < count ? readRest(document, middle, expression, signal) : undefined;
  // Whoever asks for it is told.
  rest?.catch(() => undefined);
  return async (index) => {
    if (index < middle) return read(index, signal);
    const text = (await rest)?.[index - middle] ?? noText;
    if (text instanceof Error) throw text;
    return text;
  };
}

/** Damaged pages give the reason. */
async function readRest(
  document: ClientDocument,
  first: number,
  expression: RegExp,
  signal: AbortSignal,
): Promise<(PageText | Error)[]> {
  const reading = new AbortController();
  const texts: (PageText | Error)[] = [];
  try {
    const copy = await document.copy(AbortSignal.any([signal, reading.signal]));
    for (let index = first; index < document.pages.length && !signal.aborted; index = first + texts.length)
      texts.push(...(await copy.find(index, expression, signal, apartTime).catch((error: Error) => [error])));
    return texts;
  } finally {
    reading.abort();
  }
}

/**
 * For a search, which asks for the text of one page after the other: a call reads several, and the next are read while
 * the search goes through them.
 * @param readTexts reads the text of a page and of some that follow
 */
export function readAhead<Text>(
  pageCount: number,
  readTexts: (first: number, stop?: AbortSignal) => Promise<Text[]>,
): (index: number, stop?: AbortSignal) => Promise<Text> {
  let latest: { first: number; texts: Text[] } = { first: 0, texts: [] };
  let next: { first: number; texts: Promise<Text[]> } | undefined;
  return async (index, stop) => {
    const known = latest.texts[index - latest.first];
    if (known !== undefined) return known;
    const reading = next?.first === index ? next.texts : readTexts(index, stop);
    next = undefined;
    const texts = await reading;
    latest = { first: index, texts };
    const first = index + texts.length;
    if (first < pageCount && !stop?.aborted) {
      next = { first, texts: readTexts(first) };
      // Whoever asks for them is told.
      next.texts.catch(() => undefined);
    }
    return texts[0] as Text;
  };
}
