import { useAppContext } from "#shell/context";
import type { List, ListPage } from "./list-store.ts";
import { CountPagingFooter, LinkPagingFooter } from "./paging-footer.tsx";

/** Below this width only the way to the neighbouring pages is left. */
const shortBelow = 480;

interface ListFootProps<Row extends object, Scope> {
  list: List<Row, Scope>;
  answer: ListPage<Row>;
  width: number;
  onTurn(): void;
}

/** The way to other pages: by the number of rows, or by links where the service doesn't count. */
export function ListFoot<Row extends object, Scope>({
  list,
  answer,
  width,
  onTurn,
}: ListFootProps<Row, Scope>) {
  const { page, rowsPerPage, loading } = list.useState((state) => state);
  const showBorder = useAppContext((appCtx) => appCtx.showBorder);
  const { rows, total, prevLink = "", nextLink = "" } = answer;
  const paging = {
    page,
    rowsPerPage,
    onPaginationChange(next: number, size: number) {
      onTurn();
      list.change({ page: next, rowsPerPage: size });
    },
    inShort: width < shortBelow,
    setBorder: loading === "page" && showBorder,
  };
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
