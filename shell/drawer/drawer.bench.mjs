import { measureInBrowser, report } from "#tools/bench";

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

  // The best round counts, which keeps other load on the machine out of the figure.
  let best;
  for (let round = 0; round < 5; round++) {
    const answer = await page.evaluate(() => window.measureLargeAnswer());
    if (!answer.isComplete) throw new Error("The recorded answer differs from what was sent.");
    if (!best || answer.hold < best.hold) best = answer;
  }
  report("Answer of 50 MB", best.hold, "ms the longest block of the page");
  report("Answer of 50 MB", best.hold / best.atOnce, "of the time for JSON.parse", { below: 0.25 });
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
