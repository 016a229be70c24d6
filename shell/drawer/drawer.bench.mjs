import { longestTask, measureInBrowser, report } from "#tools/bench";

const answerSize = 50_000_000;

await measureInBrowser("shell/drawer/bench-page.tsx", measure, { "large.json": largeAnswer() });

async function measure(openPage) {
  const page = await openPage("measureList");
  const few = await page.evaluate(() => window.measureList(100));
  const many = await page.evaluate(() => window.measureList(window.calls));
  for (const [key, action] of Object.entries({ added: "a new call", scrolled: "scrolling" })) {
    const name = `API Drawer with 10,000 calls, ${action}`;
    report(name, many[key], "ms at the median", { below: 16 });
    report(name, many[key] / few[key], "of the time with 100 calls");
  }

  const blocked = await longestTask(page, () => page.evaluate(() => window.requestLargeAnswer()));
  if (!(await page.evaluate(() => window.hasWholeAnswer())))
    throw new Error("The recorded answer differs from what was sent.");
  report("Answer of 50 MB", blocked, "ms of work in the page's longest task", { below: 100 });
}

/** A list such as the content service answers. */
function largeAnswer() {
  const entry = (id) => ({
    id: `${id}-4c07d1aa-6b0e-4f5c`,
    name: `Repair estimate ${id}.pdf`,
    category: "file",
    type: "nw_estimate",
    latest: true,
    properties: { claim_number: `KFZ-2025-${id}`, net_amount: id * 1.25, damage_codes: ["A1", "B2"] },
    _links: { self: { href: `/cms/instances/file/nw_estimate/${id}` } },
  });
  const count = Math.ceil(answerSize / JSON.stringify(entry(100_000)).length);
  return JSON.stringify({
    total: count,
    _embedded: { collection: Array.from({ length: count }, (_, id) => entry(id)) },
  });
}
