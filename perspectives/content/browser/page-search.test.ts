import { expect, test } from "vitest";
import { success } from "#base/result";
import type { ContentObject } from "#content/objects";
import { searchPages } from "./page-search.ts";

/** Pages of three objects, "0" and on, that remember which were read. */
function pages(total: number) {
  const read: number[] = [];
  const readPage = async (page: number) => {
    read.push(page);
    const ids = Array.from({ length: Math.min(3, total - page * 3) }, (_, place) => String(page * 3 + place));
    return success({ rows: ids.map((id) => ({ id }) as ContentObject), total });
  };
  return { read, readPage };
}

test.each([
  ["on a later page", "7", 0, [0, 1, 2], 2],
  ["on the page where it was seen last", "7", 2, [2], 2],
  ["that has moved", "1", 2, [2, 0], 0],
  ["that is gone", "x", 0, [0, 1, 2, 3, 4], 4],
])("finds an object %s", async (_, id, likely, asked, page) => {
  const { read, readPage } = pages(13);
  const signal = new AbortController().signal;
  const answer = await searchPages({ id, kind: "goTo" }, likely, 3, readPage, async () => 0, signal);
  expect(read).toEqual(asked);
  expect(answer).toMatchObject({ data: { page } });
});

test("goes to where the order puts an object of a large folder", async () => {
  const { read, readPage } = pages(100_000);
  const { signal } = new AbortController();
  const answer = await searchPages({ id: "90000", kind: "url" }, 0, 3, readPage, async () => 30_000, signal);
  expect(read).toEqual([0, 30_000]);
  expect(answer).toMatchObject({ data: { page: 30_000 } });
});
