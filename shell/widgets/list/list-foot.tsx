/*
 * Chooses the footer of a list from the answer of its service and feeds it the paging state of the
 * list store. A page change goes first to the parent's callback and then to the store.
 */
import { useAppContext } from "#shell/context";
import type { List, ListPage } from "./list-store.ts";
import { CountPagingFooter, LinkPagingFooter } from "./paging-footer.tsx";

/** Below this width the footer is short. */
const shortBelow = 480;

interface ListFootProps<Row extends object, Scope> {
  list: List<Row, Scope>;
  answer: ListPage<Row>;
  width: number;
  onPageChange(): void;
}

/** The paging footer: by total, or by links if the service doesn't count. */
export function ListFoot<Row extends object, Scope>({
  list,
  answer,
  width,
  onPageChange,
}: ListFootProps<Row, Scope>) {
  const page = list.useState((state) => state.page);
  const rowsPerPage = list.useState((state) => state.rowsPerPage);
  const isPaging = list.useState(({ loading }) => loading === "page");
  const showBorder = useAppContext((appCtx) => appCtx.showBorder);
  const { rows, total, prevLink = "", nextLink = "" } = answer;
  const paging = {
    page,
    rowsPerPage,
    // Page and size go into one change, so the store never holds the new page with the old size.
    onPaginationChange(next: number, size: number) {
      onPageChange();
      list.change({ page: next, rowsPerPage: size });
    },
    inShort: width < shortBelow,
    setBorder: isPaging && showBorder,
  };
  // Compared with undefined, since a total of 0 is still a count. Without a total, the footer gets
  // the links and the number of rows on this page.
  if (total !== undefined) return <CountPagingFooter {...paging} count={total} />;
  return (
    <LinkPagingFooter
      {...paging}
      prevLink={prevLink}
      nextLink={nextLink}
      curCount={rows.length}
      onLastPageClick={list.lastPage}
    />
  );
}
