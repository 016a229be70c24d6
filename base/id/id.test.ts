/*
 * Makes a hundred ids at once, to see that none repeats and the fixed digits hold.
 */
import { expect, test } from "vitest";
import { newId } from "./id.ts";

test("ids are random UUIDs of version 4", () => {
  const ids = Array.from({ length: 100 }, newId);
  expect(new Set(ids).size).toBe(100);
  for (const id of ids)
    expect(id).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/);
});
