/*
 * Runs one slow and one fast drag on the same page and reports the median frame times against a
 * goal of 16 ms, about one frame at 60 Hz. The drop is reported without a goal.
 */
import { measureInBrowser, report } from "#tools/bench";

/**
 * Of 120 times it takes the one at index 60, the upper of the middle two.
 */
const median = (times) => times.toSorted((a, b) => a - b)[times.length >> 1];

await measureInBrowser("forms/designer/bench/drag-page.ts", async (openPage) => {
  const page = await openPage("drag");
  const slow = await page.evaluate(() => window.drag(15));
  const fast = await page.evaluate(() => window.drag(290));
  const goal = { below: 16 };
  report("drag among 200 controls: median frame", median(slow.moving), "ms", goal);
  report("the same with another cell in each frame", median(fast.moving), "ms", goal);
  report("the same while the others make room", median(fast.makingRoom), "ms", goal);
  report("drop among 200 controls", fast.drop, "ms");
});
