/*
 * Pins down how page ranges are read, how banner templates become records and XML, and how large
 * drawn banners come out. The banner tests use page boxes and a publication built in memory, and
 * the expansion test makes its state straight from the reducers, without a store.
 */
import { expect, test } from "vitest";
import { boxOfSize, readPublication } from "#viewer/services";
import { addPublication, app, content, setIntegrationDataResolver } from "#viewer/store";
import { recordOf } from "../testing/fake-service.ts";
import { bannerRecords, bannersToXml, drawBanners } from "./banners.ts";
import { parsePageRange } from "./export-form.ts";

// A repeated page keeps its first place, so the 2 after "1-3, 5" adds nothing. The empty text
// fails because a part that doesn't match counts as page 0, which is below 1.
test.each([
  ["1-3, 5,2", [0, 1, 2, 4]],
  ["１－２、５", [0, 1, 4]],
  ["", undefined],
  ["4-2", undefined],
  ["0", undefined],
  ["1-6", undefined],
])("the page range %j of five pages is %j", (text, indexes) => {
  expect(parsePageRange(text, 5)).toEqual(indexes);
});

test("banners are expanded for each page, with the host's data over the publication's", async () => {
  const publication = {
    ...readPublication(recordOf("p", 2)),
    record: {},
    tags: [{ owner: "old", unit: "<14>" }],
  };
  const state = {
    content: content.reducer(undefined, addPublication({ publication })),
    app: app.reducer(undefined, setIntegrationDataResolver({ resolver: async () => ({ owner: "Ada" }) })),
  };
  const text = "{page}/{totalPages} {integrationData.owner} {integrationData.unit} {other}";
  // Without a list of pages, the records cover both pages of the publication.
  const xml = bannersToXml(
    await bannerRecords(state, {
      TopLeft: { text, bold: true },
      TopRight: { text: "" },
      Watermark: { opacity: "0.5" },
    }),
  );
  expect(xml).toMatch(/min_page="1" max_page="1"><PublishBanners><Watermark opacity="0.5">/);
  // The resolver's "Ada" replaces the tag's "old", while `unit` still comes from the tag, with its
  // angle brackets escaped. A placeholder that nothing fills stays as written.
  expect(xml).toContain(
    '<Banner location="TopLeft"><Text bold="true" italic="false" underline="false">2/2 Ada &#60;14&#62; {other}<',
  );
  expect(xml).not.toContain("TopRight");
});

test.each([
  ["COPY", undefined, 72],
  ["Copy for the bidder, not to be passed on", undefined, 24],
  ["Copy for the bidder, not to be passed on", 60, 60],
])("the watermark %j of size %j is %d points high", (text, size, points) => {
  const style = { text, size, opacity: 1, bold: "false", italic: "false", underline: "false" } as const;
  const drawn = drawBanners({ Watermark: style }, boxOfSize({ width: 400, height: 528 }), 0);
  // With zero digits, the size may differ by less than half a point.
  expect(Number(/font-size="([\d.]+)"/.exec(drawn)?.[1])).toBeCloseTo(points, 0);
});

test("long banners that share a line are smaller, so that none runs into another", () => {
  const style = { opacity: 1, bold: "false", italic: "false", underline: "false" } as const;
  const record = {
    TopLeft: { ...style, text: "Letter to the insured person about claim 12.pdf" },
    TopCenter: { ...style, text: "May 3" },
    BottomRight: { ...style, text: "Page 1 of 2" },
  };
  const drawn = drawBanners(record, boxOfSize({ width: 400, height: 528 }), 0);
  const sizes = [...drawn.matchAll(/font-size="([\d.]+)"/g)].map(([, size]) => Math.round(Number(size)));
  // The two banners at the top shrink together to 5, though "May 3" is short, and the one alone at
  // the bottom keeps 10.
  expect(sizes).toEqual([5, 5, 10]);
});
