/*
 * Tests heading lists in a real browser, with real keyboard and mouse input for most steps. Each
 * test mounts the sample form afresh through `mount`, which hands out the lists by role: a sorted
 * list, an attribute list, the address folder nested in it, and a collapsible form display.
 * Expected values come from the sample's models, so changing those changes the results here.
 * Within a test the steps build on each other, since selection, focus and filters carry over from
 * one to the next.
 */
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { JsonRecord } from "#base/json";
import type { FormSettings } from "../sample/sample-form.ts";
import { findSeriousViolations, focusedElement, inside, mountForm, settle } from "../testing/mount-form.ts";
import type { HeadingList } from "./heading-list.ts";
import { headingListSample } from "./sample.ts";

/**
 * The related models are cloned because `change` writes into them; otherwise one test's edits
 * would reach the next mount. The rest of the sample is shared, so tests must not modify it.
 */
async function mount(settings?: FormSettings) {
  const form = await mountForm(
    { ...headingListSample, relatedModels: structuredClone(headingListSample.relatedModels) },
    settings,
  );
  const list = (id: string) => form.control<HeadingList>(id);
  const [components, attributes, address] = [
    list("components"),
    list("child_items"),
    list("child_items_Address"),
  ];
  /** Changes a model, and rebinds the list that shows it. */
  const change = (id: string, data: JsonRecord, shownIn: HeadingList) => {
    // Merges only the top level, so a given `child_items` replaces the whole list. An unknown id
    // changes a throwaway object and raises no error, though the rebind still runs.
    Object.assign(form.host.itemManager.models[id]?.data ?? {}, data);
    return form.command({
      type: "rebind",
      itemId: shownIn.itemId,
      propertyPath: shownIn.config.propertyPath,
    });
  };
  return { ...form, components, attributes, address, properties: list("properties"), change };
}

/**
 * Finds an entry by its item id, which can differ from the text it shows.
 */
const entry = (list: HeadingList, id: string) => inside(list, `.kzr-list-item[data-item-id="${id}"]`);
/**
 * Reads one list's own shadow root, in document order. The query doesn't reach into nested lists,
 * so the folder's entries have to be asked for separately.
 */
const texts = (list: HeadingList, selector = ".kzr-list-item") =>
  [...list.shadowRoot.querySelectorAll(selector)].map((element) => element.textContent);

test("sorts entries, nests folders, and has no serious accessibility finding", async () => {
  const { root, components, attributes, address } = await mount({ theme: "RODevezoz" });
  expect(texts(components)).toEqual([
    "Check box",
    "Date",
    "Internationalization",
    "Radio button group",
    "Table",
  ]);
  expect([texts(attributes), texts(address)]).toEqual([
    ["Name", "Born", "Email", "Joined"],
    ["Street", "City"],
  ]);
  // The long single word and the short text get different display values. Polling allows for
  // styles that are set only after the mount.
  await expect
    .poll(() => ["Internationalization", "Date"].map((id) => entry(components, id).style.display))
    .toEqual(["inline", "-webkit-box"]);
  // Done before the accessibility check, so that the check covers the list with its filter
  // toggled.
  attributes.clickFilter();
  expect(await findSeriousViolations(root)).toEqual([]);
});

// Each step starts from the focus and selection that the previous one left, so their order
// matters. After Born, three presses of ArrowDown get no further than Joined, two entries below:
// focus stops at the end. Shift extends the selection to there, the control key then takes Joined
// out, and both keys together one entry higher leave only Born. A plain space replaces the
// selection with Email.
test("selects entries and ranges by keyboard", async () => {
  const { attributes } = await mount({ theme: "YELQLight" });
  inside(attributes, ".kzr-control-table-filter").focus();
  const steps: [string, string[]][] = [
    ["{Tab}{ArrowUp}{ArrowDown}{Enter}", ["Born"]],
    ["{ArrowDown}{ArrowDown}{ArrowDown}{Shift>}{Enter}{/Shift}", ["Born", "Email", "Joined"]],
    ["{ControlOrMeta>}{Enter}{/ControlOrMeta}", ["Born", "Email"]],
    ["{ArrowUp}{ControlOrMeta>}{Shift>}{Enter}{/Shift}{/ControlOrMeta}", ["Born"]],
    [" ", ["Email"]],
  ];
  for (const [keys, selected] of steps) {
    await userEvent.keyboard(keys);
    expect(texts(attributes, '[aria-selected="true"]')).toEqual(selected);
  }
  // One step back from Email reaches the filter button, so the entries above it are not tab stops
  // of their own.
  await userEvent.tab({ shift: true });
  expect(focusedElement()).toHaveClass("kzr-control-table-filter");
});

test("a selection spans the tree, and a press on a part of it keeps it for dragging", async () => {
  const { root, attributes, address } = await mount();
  // Sends a mousedown alone, without the release and click that `userEvent.click` would add, as at
  // the start of a drag. It must be composed to cross shadow roots. A missing element is skipped
  // silently.
  const press = (element?: HTMLElement) =>
    element?.dispatchEvent(new MouseEvent("mousedown", { bubbles: true, composed: true }));
  await userEvent.click(entry(attributes, "Born"));
  await userEvent.click(entry(address, "City"), { modifiers: ["ControlOrMeta"] });
  press(entry(attributes, "Born"));
  press(attributes.header);
  expect(attributes.getSelectedItemIds()).toEqual(["Born", "City"]);
  // The folder's heading isn't part of the selection, so pressing it selects the folder alone, and
  // the outer list reports that too.
  press(address.header);
  expect(attributes.getSelectedItemIds()).toEqual(["Address"]);
  // From here a press on an unselected entry must leave the selection as it was.
  root.setAttribute("data-read-only", "true");
  press(entry(attributes, "Name"));
  expect(attributes.getSelectedItemIds()).toEqual(["Address"]);
});

// The listener records the heading's state at each change. Enter in the title field must add
// nothing, the click on the heading adds "false", and Enter on the list itself adds "true". Making
// the list non-collapsible afterwards must not report a third change.
test("the form display collapses by its heading, but not by keys in its controls", async () => {
  const { properties, control } = await mount();
  const states: unknown[] = [];
  properties.addEventListener("qz5mc-onchange-expanded", () => states.push(properties.header?.ariaExpanded));
  expect(properties.listForm).toBe(control("pane"));
  control("title").focus();
  await userEvent.keyboard("{Enter}");
  await userEvent.click(inside(properties, ".kzr-list-heading"));
  expect(control("title").checkVisibility()).toBe(false);
  properties.focus();
  await userEvent.keyboard("{Enter}");
  properties.config.isCollapsible = false;
  properties.setAriaExpanded();
  expect(states).toEqual(["false", "true"]);
});

test("search and facets filter the whole tree, and hosts hear of the filter", async () => {
  const { root, attributes, address } = await mount({ theme: "RODevezoz" });
  const shown = () => [...texts(attributes), ...texts(address)];
  // The capital letter also checks that case is ignored: Email, Joined and City contain an "i",
  // while Name, Born and Street don't.
  await userEvent.fill(attributes.searchInput as HTMLElement, "I");
  expect(shown()).toEqual(["Email", "Joined", "City"]);

  const listener = vi.fn();
  for (const name of ["filter-display", "facets"])
    attributes.addEventListener(`qz5mc-onchange-${name}`, listener);
  await userEvent.click(inside(attributes, ".kzr-control-table-filter"));
  await userEvent.click(page.getByRole("checkbox", { name: /Date/ }));
  // Both filters apply together. Born has the Date facet as well, as the last check shows, but the
  // search text still excludes it.
  expect(shown()).toEqual(["Joined"]);
  expect(listener.mock.calls.map(([event]) => event.detail)).toEqual([{ isVisible: true }, null]);

  // No hidden search text goes on filtering.
  root.setAttribute("data-theme", "YELQLight");
  // Nothing is awaited after the theme changes, so the list has to react synchronously. Born
  // returns because only the facet is left.
  expect(attributes.searchInput).not.toBeVisible();
  expect(shown()).toEqual(["Born", "Joined"]);
});

// The stripped text leaves no image element, and the remote picture fails the pattern for safe
// images, so no style is written. The folder is then made to list itself: the new children replace
// Street, and the self-reference must yield neither an entry nor a nested container.
test("a model can't load a picture, add elements, or nest a folder in itself", async () => {
  const { attributes, address, change } = await mount();
  await change("Name", { text: "<img src=x>Name", imageCss: "url(https://example.com/a.png)" }, attributes);
  expect(entry(attributes, "Name").querySelector("img, [style]")).toBeNull();
  await change("Address", { child_items: ["City", "Address"] }, address);
  // Gives any nested list that is rendered late the time to appear before its absence is checked.
  await settle();
  expect([texts(address), address.getAllContainers()]).toEqual([["City"], []]);
});
