/*
 * Lets a first import fail, then follows the retry and the call after it.
 */
import { expect, test, vi } from "vitest";
import { repeatableImport } from "./repeatable-import.ts";

test("an import that has failed is tried at another address, and only until it succeeds", async () => {
  // A module that exists, so that the retry can really load it.
  const address = new URL("./loader.ts", import.meta.url);
  const load = vi.fn<() => Promise<unknown>>(async () => {
    // The retry takes its address from this message.
    throw new TypeError(`Failed to fetch dynamically imported module: ${address}`);
  });
  const importLoader = repeatableImport(load);
  await expect(importLoader()).rejects.toThrow("Failed to fetch");
  const loaded = await importLoader();
  expect(loaded).toHaveProperty("Loader");
  expect(await importLoader()).toBe(loaded);
  // The retry imports the address itself, and the third call gets the kept promise.
  expect(load).toHaveBeenCalledOnce();
});
