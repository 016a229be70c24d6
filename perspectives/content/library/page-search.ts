import type { ContentObject } from "#perspectives/content/objects";
import type { ListFailure, ListPage } from "#shell/widgets";

/** An object that a list must bring on screen: the folder just left, or the one that the address names. */
export interface Wanted {
  id: string;
  kind: "goTo" | "url";
}

type ReadPage = (page: number) => Promise<ListPage<ContentObject> | ListFailure>;

const missing = {
  goTo: "Could not find the goTo object in collection",
  url: "Could not find the URL object in collection",
};

/**
 * Reads pages until one holds the wanted object: first the likely one, then from the start. Where none does, the last
 * page is the answer.
 */
export async function searchPages(
  { id, kind }: Wanted,
  likely: number,
  rowsPerPage: number,
  readPage: ReadPage,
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
    if ((page + 1) * rowsPerPage >= (answer.total ?? 0)) {
      console.log(missing[kind]);
      return { ...answer, page };
    }
    console.log("Next page");
  }
}
