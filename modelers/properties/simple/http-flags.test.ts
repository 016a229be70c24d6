/*
 * Checks how switching one of the HTTP response flags changes the other two, and when the
 * transient flag is locked.
 */
import { expect, test } from "vitest";
import { dependentFlags, isLocked } from "./http-flags.ts";

/**
 * This order is also the order of the flags in the `before` and `after` arrays of the table.
 */
const names = ["asbase64encoded", "asjson", "parameterstransient"] as const;
const key = (name: string) => `diagram-httptasksaveresponse${name}`;
const [base64, json, transient] = names.map(key) as [string, string, string];

/** Flags as base64, JSON and transient, and as they are when one was switched. */
test.each<[string, unknown[], string, boolean, unknown[]]>([
  ["base64 takes the place of JSON", [false, true, false], base64, true, [true, false, true]],
  ["without base64, nothing is transient", [true, false, true], base64, false, [false, false, false]],
  ["JSON takes the place of base64", ["true", false, true], json, true, [false, true, false]],
  ["JSON alone leaves transient as it was", ["", "", true], json, true, [false, true, true]],
  ["no JSON changes nothing else", [false, true, true], json, false, [false, false, true]],
  ["transient changes nothing else", [false, true, false], transient, true, [false, true, true]],
])("%s", (_, before, switched, isChecked, after) => {
  const values = new Map(names.map((name, index) => [key(name), before[index]]));
  const changes = dependentFlags(switched, isChecked, values);
  // Later entries overwrite a key's value but keep its place, so the values stay in the order of
  // `names`. In the first case [false, true, false] becomes [true, true, false] by the switch and
  // [true, false, true] by the dependent changes.
  expect([...new Map([...values, [switched, isChecked], ...changes]).values()]).toEqual(after);
});

test("transient is locked while base64 is on, also if that is stored as a string", () => {
  expect(isLocked(transient, new Map([[base64, "true"]]))).toBe(true);
  expect(isLocked(transient, new Map([[base64, "false"]]))).toBe(false);
  expect(isLocked(json, new Map([[base64, true]]))).toBe(false);
});
