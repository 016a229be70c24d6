import { expect, onTestFinished, test, vi } from "vitest";
import { failure, success } from "#base/result";
import { createList, type ListPage, type ListQuery } from "./list-store.ts";

interface Row {
  id: string;
}

/** A list whose loads the test answers one by one. */
function slowList() {
  const asked: (ListQuery<undefined> & { signal: AbortSignal; answer(page: ListPage<Row>): void })[] = [];
  const list = createList<Row>({
    load: (query) =>
      new Promise((resolve) => asked.push({ ...query, answer: (page) => resolve(success(page)) })),
  });
  return { list, asked };
}

const rows = (...ids: string[]) => ({ rows: ids.map((id) => ({ id })), total: 30 });

test("a late answer never overwrites a newer one", async () => {
  const { list, asked } = slowList();
  const first = list.reload();
  list.change({ page: 1 });
  expect(asked[0]?.signal.aborted).toBe(true);
  asked[1]?.answer(rows("new"));
  await expect.poll(() => list.state().loading).toBeNull();
  asked[0]?.answer(rows("old"));
  await first;
  expect(list.state()).toMatchObject({ page: 1, loading: null, answer: success(rows("new")) });
});

test("a list that nobody looks at any more keeps what it had", async () => {
  const { list, asked } = slowList();
  const load = list.reload();
  list.close();
  asked[0]?.answer(rows("a"));
  await load;
  expect(list.state()).toMatchObject({ loading: null, answer: null });
});

test("rows that were loaded ahead show at once, and are read anew for who comes to them late", async () => {
  const now = vi.spyOn(performance, "now");
  onTestFinished(() => now.mockRestore());
  for (const [seconds, loads] of [
    [1, 1],
    [60, 2],
  ] as const) {
    const { list, asked } = slowList();
    now.mockReturnValue(0);
    const load = list.prepare();
    asked[0]?.answer(rows("a"));
    await load;
    now.mockReturnValue(seconds * 1000);
    list.open();
    expect(asked).toHaveLength(loads);
  }
});

test("a new order, filter or scope starts at the first page, and a load may say which page it read", async () => {
  const list = createList<Row, { folder: string }>({
    scope: { folder: "a" },
    page: 3,
    load: async ({ scope }) => success({ ...rows("x"), page: scope.folder === "b" ? 2 : undefined }),
  });
  list.change({ sort: "name" });
  expect(list.state().page).toBe(0);
  list.change({ scope: { folder: "b" } });
  await expect.poll(() => list.state().page).toBe(2);
});

test("the selection follows its row into the new rows, also to its successor, and ends when both are gone", async () => {
  let answer = rows("a", "b");
  const list = createList<Row>({
    load: async () => success(answer),
    isSuccessor: ({ id }, former) => id === `${former.id}2`,
  });
  await list.reload();
  list.select({ id: "b" });
  answer = rows("b", "c");
  await list.reload();
  expect(list.state().selectedRow).toBe(answer.rows[0]);
  answer = rows("a2", "b2");
  await list.reload();
  expect(list.state().selectedRow).toBe(answer.rows[1]);
  answer = rows("c");
  await list.reload();
  expect(list.state().selectedRow).toBeNull();
});

test("a list that can be counted finds its last page, and who clicks past the end or empties it lands there", async () => {
  let pages = 3;
  const list = createList<Row>({
    load: async ({ page }) => success({ rows: page < pages ? [{ id: `${page}` }] : [], nextLink: "yes" }),
    count: async () => 25,
  });
  await list.lastPage?.();
  expect(list.state().page).toBe(2);
  for (const page of [3, 4, 5]) list.change({ page });
  await expect.poll(() => list.state().loading).toBeNull();
  expect(list.state()).toMatchObject({ page: 2, answer: success({ rows: [{ id: "2" }], nextLink: "" }) });
  pages = 2;
  await list.reload();
  expect(list.state()).toMatchObject({ page: 1, answer: success({ rows: [{ id: "1" }], nextLink: "" }) });
});

test("a load that throws says so in the list", async () => {
  const list = createList<Row>({ load: () => Promise.reject(new Error("No such member")) });
  await list.reload();
  expect(list.state().answer).toEqual(failure("Error: No such member"));
});
