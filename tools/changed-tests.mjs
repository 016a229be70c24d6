import { execFileSync } from "node:child_process";
import { existsSync, readFileSync } from "node:fs";
import { listFiles } from "./command.mjs";
import { readImports } from "./layers/imports.mjs";

/** The name of a string file in quotes, up to where a wildcard or a variable takes over. */
const translationName = /["`][./]*locales\/(?=[\w$])([\w-]*)/g;

/**
 * The test files that have uncommitted changes or import a file that does, over any number of steps. Journeys drive the
 * built app, and so import little of it.
 */
export function changedTests() {
  const changed = changedFiles();
  const importers = new Map();
  for (const file of listFiles("*.ts", "*.tsx", "*.js", "*.mjs", "*.cjs", ":!public")) {
    const source = readFileSync(file, "utf8");
    const imported = readImports(file, source).flatMap(({ target, isType }) => (isType ? [] : [target]));
    const translations = [...source.matchAll(translationName)].flatMap(([, name]) =>
      changed.filter((path) => path.startsWith(`locales/${name}`)),
    );
    for (const target of [...imported, ...translations]) {
      importers.set(target, [...(importers.get(target) ?? []), file]);
    }
  }
  const reached = new Set(changed);
  for (const file of reached) for (const importer of importers.get(file) ?? []) reached.add(importer);
  return [...reached].filter((file) => /\.test\.\w+$/.test(file) && existsSync(file));
}

function changedFiles() {
  const status = ["status", "--porcelain", "-z", "--no-renames", "--untracked-files=all"];
  // Each entry begins with two letters and a blank.
  const entries = execFileSync("git", status, { encoding: "utf8" }).split("\0");
  return entries.filter(Boolean).map((entry) => entry.slice(3));
}
