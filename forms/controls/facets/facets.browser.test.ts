/*
 * Tests the facet elements in a real browser, from buildFacet through the rendered check boxes to
 * matchesFacets. Each test mounts a filter with one facet of cities, which is removed when the
 * test ends. The input comes from real clicks and keys, so focus moves and events are covered too.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import "../define.ts";
import { focusedElement, inside } from "../testing/mount-form.ts";
import {
  buildFacet,
  FACETS_CHANGED_EVENT,
  type FacetedFilter,
  type FacetMulti,
  matchesFacets,
} from "./index.ts";

/**
 * Already in the collator's order, so a slice can be compared with the shown options. The first
 * name looks like markup and must stay plain text.
 */
const cities = ["<b>Oslo", "Bern", "Graz", "Lund", "Lyon", "Metz", "Pisa", "Riga"];

function showFacet(count: number) {
  const filter = document.body.appendChild(document.createElement("qz5mc-faceted-filter")) as FacetedFilter;
  onTestFinished(() => filter.remove());
  const entries = cities.slice(0, count).map((city) => [city]);
  filter.setFacets([buildFacet("City", "city", entries)]);
  const list = inside<FacetMulti>(filter, "qz5mc-facet-multi");
  return { filter, list, shown: () => list.getAllControls().map((box) => box.getAriaLabel()) };
}

// The counts lie on both sides of the limits: the button needs more than 5 options, the search box
// more than 7.
test.each([
  [5, false, false],
  [6, true, false],
  [7, true, false],
  [8, true, true],
])("%i options show five; show-more button: %s, search box: %s", (count, hasMore, hasSearch) => {
  const { list, shown } = showFacet(count);
  expect(shown()).toEqual(cities.slice(0, 5));
  expect(Boolean(list.find(".kzr-facet-show-more-button"))).toBe(hasMore);
  expect(inside(list, "input").checkVisibility()).toBe(hasSearch);
});

test("options are found in any case, and selected by keyboard", async () => {
  const { filter, list, shown } = showFacet(8);
  const changed = vi.fn();
  filter.addEventListener(FACETS_CHANGED_EVENT, changed);
  await userEvent.click(inside(list, ".kzr-facet-show-more-button"));
  expect(shown()).toEqual(cities);

  inside(list, "input").focus();
  // The letter matches Oslo and Lyon in lower case, and Tab leads to the first box. ArrowUp has no
  // box to go to, so the focus stays and the space selects Oslo. The first ArrowDown reaches Lyon,
  // the second again finds nothing.
  await userEvent.keyboard("O{Tab}{ArrowUp} {ArrowDown}{ArrowDown}");
  expect(shown()).toEqual(["<b>Oslo", "Lyon"]);
  expect(focusedElement()?.ariaLabel).toBe("Lyon");
  expect(changed).toHaveBeenCalledOnce();
  // Each city stands for an entry with that one value, so just the selected one passes.
  expect(cities.filter((city) => matchesFacets(filter.facets, () => [city]))).toEqual(["<b>Oslo"]);
  expect(filter.find(".kzr-facet-applied-indicator-selected")).toBeDefined();

  await userEvent.click(inside(filter, ".kzr-faceted-filter-clear"));
  expect(filter.find(".kzr-facet-applied-indicator-selected")).toBeUndefined();
  expect(list.getAllControls()[0]?.find("[aria-checked=false]")).toBeDefined();
});

test("a collapsed facet is reported with its property", async () => {
  const { filter, list } = showFacet(2);
  const collapsed = vi.fn();
  filter.addEventListener("qz5mc-onchange-facet-collapse", (event) =>
    collapsed((event as CustomEvent).detail.facet),
  );
  await userEvent.click(inside(filter, ".kzr-facet-menu"));
  // The selector needs the collapsed class, so this also checks that the reported element shows
  // its new state.
  expect(collapsed).toHaveBeenCalledWith(
    inside(filter, '.kzr-facet-collapsed:has([data-propertyName="city"])'),
  );
  expect(list.checkVisibility()).toBe(false);
});
