import { expect, test } from "vitest";
import { quarrowPath } from "./quarrow-actions.ts";

test.each([
  [{ endpoint: "classify", action: "" }, "classify"],
  [{ endpoint: "extract", action: "entities" }, "extract?action=entities&entities=pii"],
  [{ endpoint: "extract", action: "entities", parameter: "" }, "extract?action=entities&entities="],
  [
    { endpoint: "process", action: "risk-extraction-full" },
    "process?action=risk-extraction&fullTmeResult=true",
  ],
  [{ endpoint: "../x", action: "a&b" }, "..%2Fx?action=a%26b"],
])("the address of %j", (task, path) => {
  expect(quarrowPath(task)).toBe(`/api/v1/${path}`);
});
