import { type Result, success } from "#base/result";
import { notify } from "#shell/context";
import type { ListPage, ListQuery } from "#shell/widgets";
import { setUrlLoaded, useNavigation } from "./navigation.ts";

export type PageQuery<Scope = undefined> = ListQuery<Scope> & { signal: AbortSignal };

type LoadPage<Row, Scope> = (query: PageQuery<Scope>) => Promise<Result<ListPage<Row>>>;

/** Whether a link with this action still waits for its list. */
export function awaitsList(action: string): boolean {
  const { deepLink, urlLoaded } = useNavigation.getState();
  return !urlLoaded && deepLink.action === action;
}

/**
 * The `load` of a list that a link can lead to. While the link waits, it reads page after page until one holds the
 * linked row, and opens that row. If none does, the last page is shown.
 */
export const followingLink =
  <Row extends { id: string }, Scope>(
    action: string,
    load: LoadPage<Row, Scope>,
    open: (row: Row) => void,
  ): LoadPage<Row, Scope> =>
  async (query) => {
    if (!awaitsList(action)) return load(query);
    const { deepLink } = useNavigation.getState();
    for (let page = query.page; ; page++) {
      const answer = await load({ ...query, page });
      if (!answer.ok || query.signal.aborted) return answer;
      const { rows, nextLink, total = 0 } = answer.data;
      console.log(`Check url object: ${deepLink.id}`);
      const linked = rows.find(({ id }) => id === deepLink.id);
      if (linked) {
        open(linked);
      } else {
        console.log("Not found, more pages?");
        if (nextLink || (rows.length > 0 && (page + 1) * query.rowsPerPage < total)) {
          console.log("Next page");
          continue;
        }
        console.log("Could not find the URL object in collection");
        notify("warning", `The list has nothing with the id ${deepLink.id}.`);
      }
      setUrlLoaded();
      return success({ ...answer.data, page });
    }
  };
