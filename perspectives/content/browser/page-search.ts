import { mapResult, type Result } from "#base/result";
import type { ContentObject } from "#content/objects";
import type { ListPage } from "#shell/widgets";

/** An object that a list must bring on screen: the folder just left, or the one that the address names. */
export interface Wanted extends Pick<ContentObject, "id" | "name"> {
  kind: "goTo" | "url";
}

type ReadPage = (page: number) => Promise<Result<ListPage<ContentObject>>>;

const missing = {
  goTo: "Could not find the goTo object in collection",
  url: "Could not find the URL object in collection",
};

/** In a folder with more pages, the expected page is asked for before all pages are scanned. */
const maxScannedPages = 10;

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
): Promise<Result<ListPage<ContentObject>>> {
  console.log(`Check ${kind} object: ${id}`);
  const readNumbered = async (page: number) => mapResult(await readPage(page), (data) => ({ ...data, page }));
  const holds = (answer: Result<ListPage<ContentObject>>) =>
    answer.ok && answer.data.rows.some((row) => row.id === id);
  if (likely > 0) {
    const answer = await readNumbered(likely);
    if (holds(answer)) return answer;
  }
  for (let page = 0; ; page++) {
    const answer = await readNumbered(page);
    if (!answer.ok || signal.aborted || holds(answer)) return answer;
    const { total = 0 } = answer.data;
    console.log("Not found, more pages?");
    if (page === 0 && total > maxScannedPages * rowsPerPage) {
      const place = await expectPage();
      if (signal.aborted) return answer;
      const expected = await readNumbered(place);
      if (holds(expected)) return expected;
    }
    if ((page + 1) * rowsPerPage >= total) {
      console.log(missing[kind]);
      return answer;
    }
    console.log("Next page");
  }
}
