import { readFileSync } from "node:fs";
import { posix } from "node:path";
import { listFiles } from "./tools/command.mjs";
import { embeddables } from "./tools/vite/embeddables.ts";

/** The scripts of sample and benchmark pages. */
const pageScripts = listFiles("*/*.html").flatMap((page) =>
  [...readFileSync(page, "utf8").matchAll(/<script[^>]* src="(\.[^"]+)"/g)].map(([, source = ""]) =>
    posix.join(posix.dirname(page), source),
  ),
);

/** All exports of an entry count as used. */
export default {
  entry: [
    ...embeddables.map(({ folder }) => `${folder}/{index,define}.ts`),
    ...pageScripts,
    "**/*.test.{ts,tsx,mjs}",
    "**/*.bench.mjs",
    // Loaded by their paths.
    "host/desktop/electron/preload/preload.cjs",
    "sandbox/services/workflow/scripts/{worker.cjs,prelude.js}",
    "sandbox/services/{communications/editor,reporting/engine}.js",
    "shell/drawer/bench-page.tsx",
    "perspectives/process/debugger/marks/testing/marking-page.ts",
    "capture/engines/table/testing/index.ts",
    "{capture,forms,modelers,perspectives,richtext,viewer}/**/bench/*-page.{ts,tsx}",
    "tools/layers/{main.mjs,*-globals.ts}",
    "journeys/screens.ts",
  ],
  ignoreDependencies: [
    // Their files are found by path.
    /^@embedpdf\/fonts-/,
    /^@expo-google-fonts\//,
    "cmmn-moddle",
    "harfbuzzjs",
    "newman",
    "quickjs-emscripten",
    "@tesseract.js-data/eng",
  ],
  // A type that an exported signature mentions may be exported with it.
  ignoreExportsUsedInFile: { interface: true, type: true },
};
