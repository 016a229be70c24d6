/*
 * Checks how a place among the visible tabs becomes an id, and what comes back where no tab can be
 * opened.
 */
import { expect, test, vi } from "vitest";
import type { PerspectiveTab } from "#shell/config";
import { getPerspectiveTabId } from "./perspective-tab-id.ts";

const tab = (id: number, visible: boolean, enabled: boolean): PerspectiveTab => ({
  id,
  visible,
  enabled,
  name: "",
  display: "",
});

const idAt = (index: number, ...tabs: PerspectiveTab[]) =>
  getPerspectiveTabId(index, { debug: { enabled: true, tabs } }, "debug");

test("a tab is found by its place among the visible ones", () => {
  expect(idAt(1, tab(4, true, true), tab(5, false, true), tab(6, true, true))).toBe(6);
  // Place 0 is tab 4, which is off. Tab 5 is on but hidden, so the fallback passes over it to 6.
  expect(idAt(0, tab(4, true, false), tab(5, false, true), tab(6, true, true))).toBe(6);
  // Past the end nothing is chosen, so the first tab that is both visible and on is taken.
  expect(idAt(9, tab(4, true, true))).toBe(4);
  expect(idAt(0, tab(4, true, false))).toBe(-1);
  expect(idAt(0)).toBe(-1);
});

test("a perspective without tabs in the configuration is worth a warning", () => {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  expect(getPerspectiveTabId(0, {}, "bir")).toBe(-1);
  expect(warn).toHaveBeenCalledWith("No tabs found for perspective bir in appConfig");
});
