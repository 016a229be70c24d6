import { expect, test } from "vitest";
import type { ContentObject } from "#content/objects";
import type { ApiResult } from "#shell/net";
import { readOnce } from "./read-once.ts";

test("both clicks of a double click read a folder once, and a reload reads it anew", async () => {
  let count = 0;
  const read = async () => ({ ok: true, data: { id: `${count++}` } }) as ApiResult<ContentObject>;
  await readOnce("details", "a", read);
  await readOnce("browser", "a", read);
  expect(count).toBe(1);
  await readOnce("details", "a", read);
  await readOnce("details", "a", read);
  expect(count).toBe(3);
  await readOnce("browser", "b", read);
  expect(count).toBe(4);

  const own = "/cms/instances/folder/nw_claim/1";
  const plain = "/cms/instances/folder/cms_folder/1";
  await readOnce("details", own, read);
  await readOnce("browser", plain, read);
  expect(count).toBe(5);
  await readOnce("browser", plain, read);
  await readOnce("details", own, read);
  expect(count).toBe(7);
});
