import { measureInBrowser, report } from "#tools/bench";

await measureInBrowser("modelers/decision/bench/table-page.ts", async (openPage) => {
  const page = await openPage("measureEdits");
  const open = (isPlain) => page.evaluate((plain) => window.measureOpening(1000, plain), isPlain);
  const edit = (rules) => page.evaluate((count) => window.measureEdits(count), rules);

  // Alternating and taking the minimum keeps other load on the machine out of the ratios.
  const times = { modeler: [], plain: [], few: [], many: [] };
  for (let round = 0; round < 5; round++) {
    times.modeler.push(await open(false));
    times.plain.push(await open(true));
  }
  for (let round = 0; round < 3; round++) {
    times.few.push(...(await edit(10)));
    times.many.push(...(await edit(1000)));
  }
  const [modeler, plain, few, many] = Object.values(times).map((list) => Math.min(...list));
  const name = "Decision table of 1,000 rules and 10 columns";
  report(`${name}, opening`, modeler, "ms");
  report(`${name}, opening`, modeler / plain, "of the time of a plain HTML table", { atMost: 3 });
  report(`${name}, one edit`, many, "ms");
  report(`${name}, one edit`, many / few, "of the time with 10 rules", { atMost: 2 });
});
