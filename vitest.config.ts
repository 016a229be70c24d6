import react from "@vitejs/plugin-react";
import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import { BaseSequencer, type TestSpecification } from "vitest/node";
import { cachedModules } from "./tools/vite/cached-modules.ts";
import { iconFonts } from "./tools/vite/icon-fonts.ts";
import { lazyIcons } from "./tools/vite/icon-weights.ts";
import { locales } from "./tools/vite/locales.ts";
import {
  contextOptions,
  launchOptions,
  testedBrowser,
  testPageScripts,
} from "./tools/vite/tested-browser.ts";

const skipped = ["**/node_modules/**", "build/**", "dist/**", "release/**", ".cache/**", ".data/**"];

const common = {
  // Generous, so that a busy machine fails no test.
  testTimeout: 30_000,
  hookTimeout: 60_000,
  expect: { poll: { timeout: 10_000 } },
  /** Seed of the randomized tests; `SEED=$RANDOM npm test` tries other cases. */
  env: { SEED: process.env.SEED ?? "1" },
};

const longest = ["all-screens", "two-people"].map((name) => `/journeys/${name}.test.ts`);

/** Starts the longest files first. At the end, the others would wait for them. */
class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const isLongest = ({ moduleId }: TestSpecification) => longest.some((path) => moduleId.endsWith(path));
    const sorted = await super.sort(files);
    return [...sorted.filter(isLongest), ...sorted.filter((file) => !isLongest(file))];
  }
}

export default defineConfig({
  test: {
    sequence: { sequencer: LongestFirst },
    projects: [
      {
        test: {
          ...common,
          name: "node",
          // Files share what they import. Loading it again for each would take longer than the tests.
          isolate: false,
          include: ["**/*.test.{ts,tsx,mjs}"],
          exclude: [...skipped, "**/*.browser.test.*", "journeys/**"],
        },
      },
      {
        plugins: [react(), locales, iconFonts, cachedModules],
        // Its directives are many small entries, and finding a new one would reload the running tests.
        optimizeDeps: {
          exclude: ["lit-html"],
          // Only workers import these, where the scan doesn't look.
          include: ["@embedpdf/pdfium", "bidi-js", "utif2"],
          rolldownOptions: { plugins: [lazyIcons] },
        },
        test: {
          ...common,
          name: "browser",
          include: ["**/*.browser.test.ts", "**/*.browser.test.tsx"],
          exclude: skipped,
          setupFiles: ["tools/vite/browser-test-setup.ts"],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions, contextOptions }),
            orchestratorScripts: testPageScripts,
            instances: [{ browser: testedBrowser }],
          },
        },
      },
      {
        test: {
          ...common,
          name: "journeys",
          include: ["journeys/**/*.test.ts"],
          // They drive the built app.
          globalSetup: "tools/build.mjs",
          // Each file runs a browser, a host and a sandbox of its own, so only what drives them is shared.
          isolate: false,
          maxWorkers: "75%",
          // After the other kinds.
          sequence: { groupOrder: 1 },
          testTimeout: 60_000,
        },
      },
    ],
  },
});
