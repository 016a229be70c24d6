/*
 * Checks which option of a fixed list a typed text picks.
 */
import { expect, test } from "vitest";
import { findTypedOption } from "./typed-option.ts";

test.each([
  ["Claims", "Claims"],
  ["claims", "claims"],
  ["CLAIMS", "Claims"],
  ["cla", "Claims archive"],
  ["aims", "All claims"],
  ["zglo", "Zgłoszenie"],
  ["x", undefined],
])("%s stands for %s", (typed, expected) => {
  // "All claims" stands first and also contains "cla", so "Claims archive" wins only because
  // beginnings are tried earlier.
  const options = ["All claims", "Claims archive", "Claims", "claims", "Zgłoszenie"];
  expect(findTypedOption(options, typed, String)).toBe(expected);
});
