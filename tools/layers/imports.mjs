import { readFileSync } from "node:fs";
import { posix } from "node:path";
import { parseSync } from "vite";

/** @typedef {{ target: string, line: number, isType: boolean }} Import `target` is relative to the checkout. */

const aliases = Object.entries(
  JSON.parse(readFileSync(new URL("../../package.json", import.meta.url))).imports,
);

/** `import("…")` as an expression or a type, and the addresses of workers and assets that the build bundles. */
const inlineImport = /\bimport\(\s*["`]([^"`]+)["`]|\bnew URL\(\s*"(\.[^"]*\.\w+)",\s*import\.meta\.url/g;

/**
 * The files of this project that a source file imports. Packages are left out.
 *
 * @returns {Import[]}
 */
export function readImports(file, source) {
  const { staticImports, staticExports } = parseSync(file, source).module;
  const requests = [
    ...staticImports.map(({ moduleRequest, entries }) => ({
      ...moduleRequest,
      isType: entries.length > 0 && entries.every(({ isType }) => isType),
    })),
    ...staticExports
      .flatMap(({ entries }) => entries)
      .flatMap(({ moduleRequest, isType }) => (moduleRequest ? { ...moduleRequest, isType } : [])),
    ...[...source.matchAll(inlineImport)].map((match) => ({
      value: match[1] ?? match[2],
      start: match.index,
      isType: false,
    })),
  ];
  return requests.flatMap(({ value, start, isType }) => {
    const target = resolve(file, value.replace(/\?.*/, ""));
    return target ? { target, isType, line: source.slice(0, start).split("\n").length } : [];
  });
}

function resolve(file, specifier) {
  if (specifier.startsWith(".")) return posix.join(posix.dirname(file), specifier);
  for (const [pattern, path] of aliases) {
    const matches = pattern.endsWith("*")
      ? specifier.startsWith(pattern.slice(0, -1))
      : specifier === pattern;
    if (matches) return posix.normalize(path.replace("*", specifier.slice(pattern.length - 1)));
  }
  return undefined;
}
