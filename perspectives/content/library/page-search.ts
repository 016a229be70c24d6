import type { ContentObject } from "#content/objects";
import type { ListFailure, ListPage } from "#shell/widgets";

/** An object that a list must bring on screen: the folder just left, or the one that the address names. */
export interface Wanted extends Pick<ContentObject, "id" | "name"> {
  kind: "goTo" | "url";
}

type ReadPage = (page: number) => Promise<ListPage<ContentObject> | ListFailure>;

const missing = {
  goTo: "Could not find the goTo object in collection",
  url: "Could not find the URL object in collection",
};

/** A folder with more pages isn't read from the start before its order has been asked. */
const fewPages = 10;

/**
 * Reads pages until one holds the wanted object: first the likely one, then from the start. In a
 * large folder the page that the list's order leads to comes before the others. Where none holds it, the last page is
 * the answer.
 */
export async function searchPages(
  { id, kind }: Omit<Wanted, "name">,
  likely: number,
  rowsPerPage: number,
  readPage: ReadPage,
  expectPage: () => Promise<number>,
  signal: AbortSignal,
): Promise<ListPage<ContentObject> | ListFailure> {
  console.log(`Check ${kind} object: ${id}`);
  const holds = (answer: ListPage<ContentObject>) => answer.rows.some((row) => row.id === id);
  if (likely > 0) {
    const answer = await readPage(likely);
    if ("rows" in answer && holds(answer)) return { ...answer, page: likely };
  }
  for (let page = 0; ; page++) {
    const answer = await readPage(page);
    if (!("rows" in answer) || signal.aborted || holds(answer)) return { ...answer, page };
    console.log("Not found, more pages?");
    if (page === 0 && (answer.total ?? 0) > fewPages * rowsPerPage) {
      const expected = await expectPage();
      const there = await readPage(expected);
      if ("rows" in there && holds(there)) return { ...there, page: expected };
    }
    if ((page + 1) * rowsPerPage >= (answer.total ?? 0)) {
      console.log(missing[kind]);
      return { ...answer, page };
    }
    console.log("Next page");
  }
}
