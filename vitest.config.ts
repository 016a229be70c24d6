import { execFileSync } from "node:child_process";
import react from "@vitejs/plugin-react";
import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";

const skipped = ["**/node_modules/**", "build/**", "dist/**", ".cache/**", ".data/**"];

/** Chromium comes from the system: CHROMIUM_PATH, else the first of the usual names on PATH. */
function chromium(): string | undefined {
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH;
  for (const name of ["chromium", "chromium-browser", "google-chrome"]) {
    try {
      return execFileSync("which", [name], { encoding: "utf8", stdio: ["ignore", "pipe", "ignore"] }).trim();
    } catch {}
  }
  return undefined;
}

const common = {
  // Tests that count time against themselves fail on busy machines, not on faults.
  testTimeout: 30_000,
  hookTimeout: 60_000,
  /** Random walks start from this number; `SEED=$RANDOM npm test` takes them elsewhere. */
  env: { SEED: process.env.SEED ?? "1" },
};

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          ...common,
          name: "node",
          include: ["**/*.test.ts", "**/*.test.tsx"],
          exclude: [...skipped, "**/*.browser.test.*", "journeys/**"],
        },
      },
      {
        plugins: [react()],
        test: {
          ...common,
          name: "browser",
          include: ["**/*.browser.test.ts", "**/*.browser.test.tsx"],
          exclude: skipped,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: chromium() } }),
            instances: [{ browser: "chromium" }],
          },
        },
      },
      {
        test: {
          name: "journeys",
          include: ["journeys/**/*.test.ts"],
          testTimeout: 60_000,
          hookTimeout: 60_000,
          fileParallelism: false,
        },
      },
    ],
  },
});
