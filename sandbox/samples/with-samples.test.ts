/*
 * Seeds four services into one store on disk and checks that the top folder of each is still in
 * the shared library.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { FolderStore } from "#sandbox/kernel";
import { Subscriptions } from "#sandbox/services/cms";
import { mainSubscription } from "#sandbox/tenant";
import { withSamples } from "./with-samples.ts";

test("the samples of one service don't overwrite another's in the library", async () => {
  const folder = mkdtempSync(join(tmpdir(), "seed-"));
  const store = new FolderStore(folder);
  // Registered before the seeding, so that the folder goes away even if the test fails. The store
  // is closed before its files are deleted.
  onTestFinished(() => {
    store.close();
    rmSync(folder, { recursive: true });
  });
  for (const name of ["cms", "workflow", "capture", "risk"]) {
    await withSamples(() => ({ name, routes: [] }))(store, undefined as never, "").seed?.();
  }
  const { library } = Subscriptions.in(store).of({ contractId: mainSubscription.id });
  // Other folders and another order are fine.
  expect(library.children(library.rootId).map(({ name }) => name)).toEqual(
    expect.arrayContaining(["Claims", "Automations", "Supplier invoices", "Letters"]),
  );
});
