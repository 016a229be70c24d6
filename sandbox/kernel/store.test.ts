import fs, { appendFileSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { syncBuiltinESMExports } from "node:module";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, onTestFinished, test } from "vitest";
import { setAsideOtherVersion } from "./backend.ts";
import { FolderStore } from "./store.ts";

/** Writes a part of what comes, until the result is called. Other test files have loaded the modules that write. */
function fillDisk(): () => void {
  const { writeSync } = fs;
  fs.writeSync = (file: number, bytes: unknown) => {
    writeSync(file, bytes as Uint8Array, 0, 5);
    throw new Error("ENOSPC");
  };
  syncBuiltinESMExports();
  const free = () => {
    fs.writeSync = writeSync;
    syncBuiltinESMExports();
  };
  onTestFinished(free);
  return free;
}

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "store-"));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

const journal = () => readFileSync(join(folder, "records.jsonl"), "utf8");

test.skipIf(process.platform === "win32")("no other user of the machine can read the data", () => {
  writeFileSync(join(folder, "records.jsonl"), "", { mode: 0o644 });
  new FolderStore(folder).close();
  const modes = ["records.jsonl", "blobs"].map((name) => statSync(join(folder, name)).mode & 0o777);
  expect(modes).toEqual([0o600, 0o700]);
});

test("records are back after a restart, in the order of their first appearance", () => {
  const store = new FolderStore(folder);
  const files = store.collection<{ name: string }>("files");
  files.put("b", { name: "first" });
  files.put("a", { name: "grün\n\u2028" });
  files.put("c", { name: "gone" });
  files.put("b", { name: "changed" });
  files.delete("c");
  store.close();

  const again = new FolderStore(folder);
  const values = [...again.collection<{ name: string }>("files").values()];
  again.close();
  expect(values).toEqual([{ name: "changed" }, { name: "grün\n\u2028" }]);
});

test("a line that was cut by a crash costs that record alone", () => {
  const store = new FolderStore(folder);
  store.collection("files").put("a", { size: 1 });
  store.close();
  appendFileSync(join(folder, "records.jsonl"), '["files","b",{"si');

  const second = new FolderStore(folder);
  expect(second.collection("files").get("a")).toEqual({ size: 1 });
  second.collection("files").put("c", { size: 3 });
  second.close();
  const third = new FolderStore(folder);
  const values = [...third.collection("files").values()];
  third.close();
  expect(values).toEqual([{ size: 1 }, { size: 3 }]);
});

test("a start drops the lines that no longer hold", () => {
  const store = new FolderStore(folder);
  store.collection("files").put("a", 1);
  store.close();
  const second = new FolderStore(folder);
  second.collection("files").put("a", 2);
  second.collection("files").delete("a");
  second.collection("files").put("b", 3);
  second.close();
  new FolderStore(folder).close();
  expect(journal()).toBe('["files","b",3]\n');
});

test("what a full disk refuses is written once there is space", () => {
  const store = new FolderStore(folder);
  const files = store.collection("files");
  const freeDisk = fillDisk();
  files.put("a", 1);
  expect(() => store.flush()).toThrow("ENOSPC");
  freeDisk();
  files.put("b", 2);
  store.close();
  expect(journal()).toBe('["files","a",1]\n["files","b",2]\n');
});

test.each([
  ["3", true],
  ["", true],
  ["2", false],
])("data with the version %j stay: %j", (written, stay) => {
  new FolderStore(folder).close();
  writeFileSync(join(folder, "version"), written);
  expect(setAsideOtherVersion(folder, "3") === undefined).toBe(stay);
  expect(readFileSync(join(folder, "version"), "utf8")).toBe("3");
});
