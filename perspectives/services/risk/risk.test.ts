import { expect, test } from "vitest";
import { readFindings } from "./findings.ts";
import { addressOf, checkedUrl } from "./reachability.ts";
import { riskReport, riskServiceErrorText } from "./risk-report.ts";

const capitalized = {
  results: {
    tme: {
      result: {
        Results: {
          categorizer: [
            {
              KnowledgeBase: [
                { Categories: { Category: [40, 41].map((Weight) => ({ Name: ["Health"], Weight })) } },
              ],
            },
          ],
          finder: [
            {
              extract: [
                {
                  ExtractedTerm: [
                    { SourceID: "A", ConfidenceScore: 40, normalized: "a" },
                    { SourceID: "B", ConfidenceScore: 41, normalized: "b", MainTerm: { value: "raw" } },
                    { SourceID: "C", ConfidenceScore: 90, MainTerm: { value: "c" } },
                    { SourceID: "D", ConfidenceScore: 10, normalized: "raw", ClientNormalized: "d" },
                  ],
                },
              ],
            },
          ],
        },
      },
    },
    ia: { result: { Result: { weapons: 0 } } },
  },
};

const camelCase = JSON.parse(
  JSON.stringify(capitalized).replace(/"(?!Name|Weight)[A-Z](?=\w+":)/g, (start) => start.toLowerCase()),
);

test.each([[capitalized], [camelCase], [{ riskExtraction: camelCase }]])(
  "form %# of a scan's answer",
  (answer) => {
    expect(readFindings(answer)).toEqual([
      "---------PSI--------",
      "Health: 41",
      "---------PII--------",
      "B: b",
      "C: c",
      "D: d",
      "---------IMAGE/VIDEO ANALYSIS--------",
      "weapons: 0",
    ]);
  },
);

test("an answer without results is not one without findings", () => {
  expect(readFindings({ riskExtraction: {} })).toBeNull();
  expect(readFindings({ results: { tme: { status: { message: "FAILURE" } } } })).toBeNull();
  expect(readFindings({ results: { tme: { result: {} } } })).toEqual(["---------PII--------"]);
});

test.each([
  ["URL: x.example/a", "https://x.example/a"],
  ["Link: http://ann:secret@x.example/  | is reachable (200)", "http://x.example/"],
  ["URL: ftp://x.example", "https://ftp//x.example"],
  ["URL: file:///etc/passwd", undefined],
  ["URL: javascript:alert(1)", undefined],
  ["Email: ann@x.example", undefined],
  ["Security: 75", undefined],
])("the entry %j is checked at %s", (entry, url) => {
  const address = addressOf(entry);
  expect(address && checkedUrl(address)).toBe(url);
});

test("a report rates findings by the thresholds, and keeps those of an unknown format", () => {
  const pii = [0.39, 0.4, 0.7].map((score) => ({ name: "Card", value: "1", score }));
  const lines = riskReport({ result: { pii, psi: [], video: [{ scene: 2 }] } }, { medium: 0.4, high: 0.7 });
  expect(lines.map(({ main, suffix }) => suffix || main)).toEqual([
    "========General risk========",
    "not available",
    "========Detailed risk========",
    "--------PII risk--------",
    "low",
    "medium",
    "high",
    "--------Video risk--------",
    '{"scene":2}',
  ]);
});

test.each([
  [{ error: "invalid_token", error_description: "Expired" }, "Error: invalid_token (Expired)"],
  [{ fault: { faultstring: "Quota", detail: { errorcode: "q.1" } } }, "Error: Quota (q.1)"],
  [{}, ""],
])("the error text of %j", (body, text) => {
  expect(riskServiceErrorText(body)).toBe(text);
});
