/*
 * Runs the packaging script against a makeshift runtime in a temporary folder, then opens the
 * resulting archive to check its files, the imports of its main script and the update address.
 */
import { execFileSync } from "node:child_process";
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { isBuiltin } from "node:module";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { extractFile, listPackage } from "@electron/asar";
import { afterAll, expect, test } from "vitest";

const folder = mkdtempSync(join(tmpdir(), "lumetry-package-"));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

test("the packaged app holds all that it loads, and knows its update feed", { timeout: 180_000 }, () => {
  const runtime = join(folder, "runtime");
  mkdirSync(join(runtime, "resources"), { recursive: true });
  // An empty file is enough, since the packaged app is inspected but not started.
  writeFileSync(join(runtime, "electron"), "");
  const feed = "https://updates.example/lumetry/";
  const options = [
    "--linux",
    "--dir",
    "--no-build",
    "--runtime",
    runtime,
    "--output",
    folder,
    "--update-url",
    feed,
  ];
  // A non-zero exit code throws, which fails the test.
  execFileSync(process.execPath, ["tools/package.mjs", ...options], { stdio: "pipe" });

  const resources = join(
    folder,
    `linux${process.arch === "x64" ? "" : `-${process.arch}`}-unpacked`,
    "resources",
  );
  const archive = join(resources, "app.asar");
  const files = listPackage(archive, { isPack: false }).map((path) => path.replaceAll("\\", "/"));
  expect(files).toEqual(expect.arrayContaining(["/build/index.html", "/dist/preload.cjs"]));
  expect(files.filter((path) => /node_modules|\/sandbox\.js$|\.env$/.test(path))).toEqual([]);

  const { main } = JSON.parse(extractFile(archive, "package.json").toString());
  // `join` normalises the path: "./dist/main.js" becomes "dist/main.js".
  const host = extractFile(archive, join(main)).toString();
  const imports = [...host.matchAll(/(?:^import (?:.* from )?|__require\()"([^"]+)"/gm)].map(
    ([, name = ""]) => name,
  );
  // Built-in modules aside, `electron` has to be the one import left, as the archive carries no
  // `node_modules`.
  expect(new Set(imports.filter((name) => !isBuiltin(name)))).toEqual(new Set(["electron"]));
  expect(host).toContain(feed);
  expect(readFileSync(join(resources, "app-update.yml"), "utf8")).toContain(feed);
});
