/*
 * Compares the case modeler with the workflow modeler in download size and speed. The size is that
 * of the built files which only the case modeler imports. The speed comes from running the same
 * page function for both elements in a browser and comparing their best figures. It reads the
 * build output, so a build has to exist first.
 */
import { readFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { gzipSync } from "node:zlib";
import { measureInBrowser, report } from "#tools/bench";

const [workflowFiles, caseFiles] = ["workflow", "case"].map((name) =>
  filesOf(`build/elements/${name}-modeler.js`),
);
const added = [...caseFiles].filter((file) => !workflowFiles.has(file));
/**
 * Compresses each file separately and counts 1,000 bytes as a KB.
 */
const size = added.reduce((sum, file) => sum + gzipSync(readFileSync(file)).length, 0) / 1000;
report("case-modeler.js beside the workflow modeler", size, "KB more, compressed", { atMost: 60 });

await measureInBrowser("modelers/case/bench/case-page.ts", async (openPage) => {
  const runs = { "workflow-modeler": [], "case-modeler": [] };
  // Alternately, so that other load on the machine falls on both.
  for (let round = 0; round < 4; round++) {
    for (const [tag, figures] of Object.entries(runs)) {
      // A fresh page for each measurement, so nothing loaded or cached in memory carries over.
      const page = await openPage("measure");
      figures.push(await page.evaluate((name) => window.measure(name), tag));
      await page.close();
    }
  }
  for (const [action, unit] of [
    ["open", "ms"],
    ["drag", "ms a frame"],
  ]) {
    // Takes the best of four rounds; the names follow the key order of `runs`.
    const [workflow, plan] = Object.values(runs).map((figures) =>
      Math.min(...figures.map((each) => each[action])),
    );
    const name = `${action}: 1,000 tasks, each behind a criterion`;
    report(name, plan, unit);
    report(name, plan / workflow, "of the time for 1,000 tasks with flows", { atMost: 1.5 });
  }
});

/** A module and all that it imports statically. */
function filesOf(entry) {
  const files = new Set([entry]);
  // A set's loop also visits entries added during it, so this follows imports of imports. Files
  // already present aren't added again, which ends cycles.
  for (const file of files) {
    // Matches relative paths right after the keyword; `import("./a.js")` has a parenthesis there
    // and is left out.
    const imports = readFileSync(file, "utf8").matchAll(/(?:from|import)\s*"(\.[^"]+\.js)"/g);
    for (const [, path] of imports) files.add(join(dirname(file), path));
  }
  return files;
}
