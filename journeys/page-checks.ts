import { readFileSync } from "node:fs";
import type axe from "axe-core";
import type { Page } from "playwright-core";

/** What the page reports as wrong from now on: uncaught errors, errors in the console, refused and failed requests. */
export function watchProblems(page: Page): string[] {
  const problems: string[] = [];
  page.on("pageerror", (error) => problems.push(error.message));
  page.on("console", (message) => {
    // A refused request is listed below, with its address.
    if (message.type() === "error" && !message.text().startsWith("Failed to load resource")) {
      problems.push(message.text());
    }
  });
  page.on("response", (response) => {
    if (response.status() >= 400) {
      const request = response.request();
      const address = request.headers().qvproxyurl ?? response.url();
      problems.push(`${response.status()} ${request.method()} ${address}`);
    }
  });
  return problems;
}

/** The property `source` of the package is more than twice as long, and every new page has to compile it. */
const axeSource = readFileSync("node_modules/axe-core/axe.min.js", "utf8");

/** Each finding of `axe-core` as its rule and the element that breaks it. */
export async function findSeriousViolations(page: Page): Promise<string[]> {
  if (!(await page.evaluate(`"axe" in window`))) await page.evaluate(axeSource);
  // What fades in is too pale until then.
  await page.waitForFunction(() =>
    document
      .getAnimations()
      .every(
        ({ playState, effect }) =>
          playState !== "running" || effect?.getComputedTiming().endTime === Number.POSITIVE_INFINITY,
      ),
  );
  const { violations } = await page.evaluate<axe.AxeResults>(
    `axe.run({ iframes: false, resultTypes: ["violations"] })`,
  );
  return violations
    .filter(({ impact }) => impact === "serious" || impact === "critical")
    .flatMap(({ id, nodes }) => nodes.map(({ target }) => `${id}: ${target.flat().slice(-2).join(" ")}`));
}
