/*
 * Runs the measurements of the widget page in a browser and reports them against limits: the
 * median frame below 16 ms, about one frame at 60 Hz, opening 200 pages at most 1.5 times as long
 * as opening 2, and at most 20 images held.
 */
import { measureInBrowser, median, report } from "#tools/bench";

await measureInBrowser("capture/widget/bench/widget-page.ts", async (openPage) => {
  const page = await openPage("measurePaging");
  const run = (name, ...args) => page.evaluate(([name, args]) => window[name](...args), [name, args]);

  // The amount field has 1,000 suggestions on the page; the text field takes all that a box holds.
  for (const [action, field, isDrawing] of [
    ["moving the pointer", "Total", false],
    ["drawing a box for an amount", "Total", true],
    ["drawing a box for a text", "Recipient", true],
  ]) {
    const times = await run("measurePointer", field, isDrawing);
    report(`Image widget, 5,000 words, ${action}`, median(times), "ms a frame at the median", { below: 16 });
  }

  const times = { 2: [], 200: [] };
  // Both sizes take turns in each round, so a slow spell of the machine hits both alike and hardly
  // shifts their ratio.
  for (let round = 0; round < 21; round++)
    for (const count of [2, 200]) times[count].push(await run("measureOpening", count));
  const name = "Image widget, 200 pages";
  report(`${name}, first page`, median(times[200]), "ms");
  report(`${name}, first page`, median(times[200]) / median(times[2]), "of the time with 2 pages", {
    atMost: 1.5,
  });
  report(`${name}, paging through`, await run("measurePaging", 200), "images held", {
    atLeast: 1,
    atMost: 20,
  });
});
