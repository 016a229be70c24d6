import { useState } from "react";
import { create } from "zustand";
import { failure, type Result, success } from "#base/result";
import { rememberNames } from "#shell/net";
import { confirmLeave, type EditorGroup, hasUnsavedWork } from "../guard/unsaved-work.ts";
import type { FilterRow } from "./head-cell.ts";

export interface ListQuery<Scope> {
  /** From 0. */
  page: number;
  rowsPerPage: number;
  /** What the column that sorts has as `sortBy` or `id`; "" for the order of the service. */
  sort: string;
  order: "asc" | "desc";
  filters: readonly FilterRow[];
  /** Further parameters, such as the open folder or a switch above the list. */
  scope: Scope;
}

export interface ListPage<Row> {
  rows: readonly Row[];
  /** Rows on all pages. Services without a total give links to further pages. */
  total?: number;
  prevLink?: string;
  nextLink?: string;
  /** The page that was read, when it isn't the one asked for. */
  page?: number;
}

export interface ListOptions<Row, Scope> extends Partial<Omit<ListQuery<Scope>, "scope">> {
  /** Takes all it needs from the query, so that a list can load whenever it must. */
  load(query: ListQuery<Scope> & { signal: AbortSignal }): Promise<Result<ListPage<Row>>>;
  /** Counts the rows when `load` can't; offers the button "last page". */
  count?(query: ListQuery<Scope>): Promise<number | undefined>;
  /** The field that tells rows apart. */
  rowKey?: keyof Row & string;
  /** Whether a new row took the place of one that has left the list. The selection then goes to it. */
  isSuccessor?(row: Row, former: Row): boolean;
}

/** Milliseconds for which the table takes over what was loaded ahead of it. */
const preparedFor = 10_000;

/** What started the running load. */
type Trigger = "reload" | "page" | "query";

export interface ListState<Row, Scope> extends ListQuery<Scope> {
  loading: Trigger | null;
  /** The last answer; none before the first one. */
  answer: Result<ListPage<Row>> | null;
  selectedRow: Row | null;
  /** Actions that run, see `busyKey`. */
  busy: readonly string[];
}

export interface List<Row, Scope = undefined> {
  rowKey: keyof Row & string;
  /** The group of the editors that show the selected row. The list asks only about their changes. */
  details: EditorGroup;
  /** In components: `const row = models.useState((state) => state.selectedRow)`. */
  useState<T>(select: (state: ListState<Row, Scope>) => T): T;
  state(): ListState<Row, Scope>;
  reload(): Promise<void>;
  /** Loads ahead of the table that will show the list, which then takes that over. */
  prepare(): Promise<void>;
  /** Called by the table when it comes to show the list. */
  open(): void;
  /**
   * Loads another page, order, filter or scope. All but a new page lead to the first page.
   * Like `select` it takes the present row from the details, so a form with changes there is asked first.
   */
  change(query: Partial<ListQuery<Scope>>): void;
  /** As `change`, for other rows altogether, such as those of another folder. The present ones leave at once. */
  replace(query: Partial<ListQuery<Scope>>): void;
  select(row: Row | null): void;
  /** Marks an action while its work runs. */
  during(busyKey: string, work: () => unknown): Promise<void>;
  lastPage: (() => Promise<void>) | undefined;
  /** Ends the load that runs. */
  close(): void;
}

export const lastPageOf = (count: number, rowsPerPage: number): number =>
  Math.max(0, Math.ceil(count / rowsPerPage) - 1);

/** A list whose page, filters and selection outlive its screen. */
export function createList<Row extends object, Scope = undefined>(
  options: ListOptions<Row, Scope> & (undefined extends Scope ? { scope?: Scope } : { scope: Scope }),
): List<Row, Scope> {
  const { load, count, isSuccessor, rowKey = "id" as keyof Row & string, ...initial } = options;
  const useList = create<ListState<Row, Scope>>(() => ({
    page: 0,
    rowsPerPage: 10,
    sort: "",
    order: "asc",
    filters: [],
    ...initial,
    scope: initial.scope as Scope,
    loading: null,
    answer: null,
    selectedRow: null,
    busy: [],
  }));
  const { getState, setState } = useList;
  const details = Symbol("details");
  let running = new AbortController();
  let preparedAt = Number.NEGATIVE_INFINITY;

  const query = (): ListQuery<Scope> => {
    const { page, rowsPerPage, sort, order, filters, scope } = getState();
    return { page, rowsPerPage, sort, order, filters, scope };
  };

  /** The selected row among new rows. While it is being edited it stays selected, also if it has left the page. */
  const findSelected = (rows: readonly Row[], selected: Row): Row | null =>
    rows.find((row) => row[rowKey] === selected[rowKey]) ??
    (hasUnsavedWork(details) ? selected : rows.find((row) => isSuccessor?.(row, selected))) ??
    null;

  async function read(
    loading: Trigger,
    changes: Partial<ListState<Row, Scope>> = {},
    isLastPage = false,
  ): Promise<void> {
    running.abort();
    running = new AbortController();
    const { signal } = running;
    setState({ ...changes, loading });
    const answer = await load({ ...query(), signal }).catch((error: unknown) => failure(String(error)));
    // A newer load has started, or the list was closed.
    if (signal.aborted) return;
    if (!answer.ok) return setState({ loading: null, answer });
    const { rows, total = Number.POSITIVE_INFINITY } = answer.data;
    const { page, rowsPerPage } = getState();
    // A list whose service doesn't count can't say that its last page has emptied, and "next page" can lead past its end,
    // most of all with quick clicks.
    if (rows.length === 0 && page > 0 && (loading === "page" || answer.data.total === undefined))
      return read("page", { page: Math.min(page - 1, lastPageOf(total, rowsPerPage)) }, true);
    rememberNames(rows);
    setState(({ selectedRow }) => ({
      loading: null,
      answer: isLastPage ? success({ ...answer.data, nextLink: "" }) : answer,
      page: answer.data.page ?? page,
      selectedRow: selectedRow && findSelected(rows, selectedRow),
    }));
  }

  return {
    rowKey,
    details,
    useState: useList,
    state: getState,
    reload: () => read("reload"),
    prepare() {
      preparedAt = performance.now();
      return read("reload");
    },
    open() {
      const { loading, answer } = getState();
      // Who first goes elsewhere may come to the list hours later.
      const isPrepared = performance.now() - preparedAt < preparedFor;
      // A load that is under way may look for one row, which another one wouldn't.
      if (!loading && (!isPrepared || answer?.ok === false)) void read("reload");
      preparedAt = Number.NEGATIVE_INFINITY;
    },
    change: (changes) =>
      confirmLeave(() => {
        if (changes.page === undefined) read("query", { ...changes, page: 0 });
        else read("page", changes);
      }, details),
    replace: (changes) => confirmLeave(() => read("query", { page: 0, ...changes, answer: null }), details),
    select(selectedRow) {
      if (selectedRow?.[rowKey] === getState().selectedRow?.[rowKey]) return;
      confirmLeave(() => setState({ selectedRow }), details);
    },
    async during(busyKey, work) {
      const outcome = work();
      // A busy button loses the focus, and a dialog that it opens couldn't give it back.
      if (!(outcome instanceof Promise)) return;
      setState(({ busy }) => ({ busy: [...busy, busyKey] }));
      try {
        await outcome;
      } finally {
        setState(({ busy }) => ({ busy: busy.toSpliced(busy.indexOf(busyKey), 1) }));
      }
    },
    lastPage:
      count &&
      (async () => {
        const { filters, scope } = getState();
        const total = await count(query());
        const now = getState();
        // The rows of another filter or scope have another last page.
        if (total !== undefined && now.filters === filters && now.scope === scope)
          await read("page", { page: lastPageOf(total, now.rowsPerPage) });
      }),
    close() {
      running.abort();
      setState({ loading: null });
    },
  };
}

/** A list that lives and ends with its component. Give the component a `key` when it comes to show another list. */
export function useList<Row extends object, Scope = undefined>(
  options: Parameters<typeof createList<Row, Scope>>[0],
): List<Row, Scope> {
  const [list] = useState(() => createList<Row, Scope>(options));
  return list;
}
