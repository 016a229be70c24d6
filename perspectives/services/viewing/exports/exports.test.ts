/*
 * Checks how exports are named and how script rows turn into boxes on pages, including the rows
 * that must be refused.
 */
import { expect, test } from "vitest";
import { exportedName } from "./export-names.ts";
import { redactedPages } from "./redaction-script.ts";

// The fixed time 36 is "10" in base 36, hence the mark in the second case. The last case shows
// that ".2026" doesn't count as a file extension.
test.each([
  ["report.final.docx", "newRendition", "report.final.pdf"],
  ["report.final.docx", "newFile", "report.final_viewer_export_10_.pdf"],
  ["report", "newFile", "report"],
  ["report 30.12.2026", "newVersion", "report 30.12.2026.pdf"],
] as const)("%s is exported for %s as %s", (name, action, expected) =>
  expect(exportedName(name, "pdf", action, 36)).toBe(expected),
);

const sizes = [100, 200, 300].map((height) => ({ width: 50, height }));
const row = { comment: "", hyperlink: "", lognote: "", pages: "" };
const zone = { ...row, left: "10", top: "20", right: "90", bottom: "30" };

test("rows cover whole pages, and zones are measured from the top of each page", () => {
  // "3-2, 2" covers pages 2 and 3 once each. On page 2, 200 high, top 20 and bottom 30 become 180
  // and 170 from below, and right 90 is cut to the width of 50.
  const pages = redactedPages(
    [
      { ...row, pages: "1" },
      { ...zone, pages: "3-2, 2", comment: "<b>" },
    ],
    sizes,
  );
  expect(pages).toMatchObject({
    data: [
      { index: 0, redactions: [{ llx: 0, lly: 0, urx: 50, ury: 100 }] },
      {
        index: 1,
        redactions: [{ llx: 10, lly: 170, urx: 50, ury: 180 }],
        overlay: expect.stringContaining("&#60;b&#62;"),
      },
      { index: 2, redactions: [{ lly: 270 }] },
    ],
  });
});

// Blank pages mean all three, so the last zone fails for page 1 alone, which is only 100 high.
test.each([{ pages: "4" }, { pages: "1;2" }, { left: "" }, { right: "5" }, { top: "150", bottom: "160" }])(
  "a zone that would cover nothing is refused: %o",
  (changes) => expect(redactedPages([{ ...zone, ...changes }], sizes).ok).toBe(false),
);
