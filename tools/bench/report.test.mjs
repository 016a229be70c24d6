/*
 * Checks when report marks a figure as missed and sets the exit code, and how it scales goals in
 * milliseconds.
 */
import { afterEach, expect, test, vi } from "vitest";
import { report } from "./report.mjs";

afterEach(() => {
  // A leftover 1 would fail the next case that expects undefined.
  process.exitCode = undefined;
  vi.restoreAllMocks();
});

test.each([
  [0.7, { atLeast: 0.7 }, true],
  [0.699, { atLeast: 0.7 }, false],
  [350, { atMost: 350 }, true],
  [16, { below: 16 }, false],
  [Number.NaN, {}, false],
  [undefined, { below: 16 }, false],
])("%s against %o is met: %s", (value, goal, isMet) => {
  const log = vi.spyOn(console, "log").mockImplementation(() => {});
  report("figure", value, "of the time", goal);
  expect(log.mock.lastCall[0].includes("MISSED")).toBe(!isMet);
  expect(process.exitCode).toBe(isMet ? undefined : 1);
});

test("a goal in milliseconds depends on the machine", () => {
  const log = vi.spyOn(console, "log").mockImplementation(() => {});
  // Each reading is 35 ms after the last, so the fixed work seems to take ten times its usual 3.5
  // ms. The limit of 16 becomes 160, which 159 meets.
  vi.spyOn(performance, "now").mockImplementation(
    (
      (time) => () =>
        (time += 35)
    )(0),
  );
  report("figure", 159, "ms at the median", { below: 16 });
  expect(log.mock.lastCall[0]).toContain("(goal: below 160)");
  expect(process.exitCode).toBeUndefined();
});

test("a mistyped goal doesn't pass as none", () => {
  expect(() => report("figure", 1, "times", { under: 2 })).toThrow("under");
});
