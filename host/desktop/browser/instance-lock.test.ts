import { spawnSync } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { connect } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { takeInstanceLock } from "./instance-lock.ts";

function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "lumetry-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

test("a second start hands its command line to the first, until that one ends", async () => {
  const folder = newFolder();
  const received: string[][] = [];
  const first = await takeInstanceLock(folder, ["first"], (line) => received.push(line));
  expect(first).toBeDefined();
  expect(await takeInstanceLock(folder, ["lumetry", "lumetry://x?id=ü"], () => {})).toBeUndefined();
  await expect.poll(() => received).toEqual([["lumetry", "lumetry://x?id=ü"]]);

  const elsewhere = await takeInstanceLock(newFolder(), [], () => {});
  expect(elsewhere).toBeDefined();
  elsewhere?.close();

  await new Promise((resolve) => first?.close(resolve));
  const next = await takeInstanceLock(folder, [], () => {});
  expect(next).toBeDefined();
  next?.close();
});

test.skipIf(process.platform === "win32")("what isn't a command line is ignored", async () => {
  const folder = newFolder();
  const received: string[][] = [];
  const lock = await takeInstanceLock(folder, [], (line) => received.push(line));
  for (const garbage of ["", "GET / HTTP/1.1", '[{"toString":1}]']) {
    await once(connect(join(folder, "instance.sock")).end(garbage).resume(), "close");
  }
  await expect.poll(() => received).toEqual([[]]);
  lock?.close();
});

test.skipIf(process.platform === "win32")(
  "an app that was ended by force doesn't keep the next one out",
  async () => {
    const folder = newFolder();
    const script = `require("net").createServer().listen(${JSON.stringify(join(folder, "instance.sock"))}, () => process.kill(process.pid, "SIGKILL"))`;
    spawnSync(process.execPath, ["-e", script]);
    const lock = await takeInstanceLock(folder, [], () => {});
    expect(lock).toBeDefined();
    lock?.close();
  },
);
