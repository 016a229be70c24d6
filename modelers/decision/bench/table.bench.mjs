import { measureInBrowser, median, report } from "#tools/bench";

const name = "Decision table of 1,000 rules and 10 columns";

await measureInBrowser("modelers/decision/bench/table-page.ts", async (openPage) => {
  const page = await openPage("measureOpening");
  const open = (isPlain) => page.evaluate((plain) => window.measureOpening(1000, plain), isPlain);
  // Alternating and taking the minimum keeps other load on the machine out of the ratio.
  const times = { modeler: [], plain: [] };
  for (let round = 0; round < 5; round++) {
    times.modeler.push(await open(false));
    times.plain.push(await open(true));
  }
  await page.close();
  const [modeler, plain] = Object.values(times).map((list) => Math.min(...list));
  report(`${name}, opening`, modeler, "ms");
  report(`${name}, opening`, modeler / plain, "of the time of a plain HTML table", { atMost: 3 });

  const editFew = await prepareEdits(await openPage("showTable"), 10);
  const editMany = await prepareEdits(await openPage("showTable"), 1000);
  const pairs = [];
  for (let round = 0; round < 50; round++)
    pairs.push({ few: await editFew(round % 10), many: await editMany(round % 10) });
  // The first rounds compile the code.
  pairs.splice(0, 10);
  report(`${name}, one edit`, median(pairs.map(({ many }) => many)), "ms of processor time");
  const ratio = median(pairs.map(({ few, many }) => many / few));
  report(`${name}, one edit`, ratio, "of the time with 10 rules", { atMost: 2 });
});

/**
 * Shows a table, and returns a function that types a digit into one of its cells and commits it. That function gives
 * the milliseconds that the page's main thread spent on script, layout and paint. Unlike elapsed time, they don't
 * include waiting for a frame or for a processor.
 */
async function prepareEdits(page, rules) {
  await page.evaluate((count) => window.showTable(count), rules);
  const threadTime = () => page.evaluate(() => window.threadTime());
  const press = async (key) => {
    await page.keyboard.press(key);
    await page.evaluate(() => window.nextPaint());
  };
  const timeOf = async (...keys) => {
    const start = await threadTime();
    for (const key of keys) await press(key);
    return (await threadTime()) - start;
  };
  const cell = page.locator('[data-row="5"][data-col="3"]');
  await cell.click();
  await press("ArrowDown");
  return async (digit) => {
    await press("ArrowUp");
    // The cost of sending keys and measuring is the same for every table, and would flatter the ratio.
    const overhead = await timeOf("Control", "Control");
    const time = (await timeOf(`${digit}`, "Enter")) - overhead;
    if ((await cell.textContent()) !== `${digit}`) throw new Error("The edit didn't reach the table.");
    return time;
  };
}
