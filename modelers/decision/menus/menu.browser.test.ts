/*
 * Opens the menu by itself on a bare button, without a modeler, and checks its keys, its placement
 * and its child list. One helper builds the same entries for both tests and removes the menu and
 * the button afterwards.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { choose, menuEntries } from "../testing/mounted-modeler.ts";
import { Menu } from "./menu.ts";
import { SEPARATOR } from "./menu-items.ts";

const line = { name: SEPARATOR };

/**
 * The separators stand at both ends and in a pair, so that just one of the four may remain.
 */
function openMenu(position: string) {
  const opener = document.body.appendChild(document.createElement("button"));
  opener.style.cssText = `position: fixed; width: 20px; height: 20px; ${position}`;
  const callback = vi.fn();
  const entry = (name: string) => ({ name, callback() {} });
  const menu = new Menu("test-menu", {
    callback,
    items: {
      top: line,
      off: { ...entry("Off"), disabled: true },
      first: entry("First"),
      line,
      again: line,
      more: { name: "More", submenu: { items: { inner: entry("Inner") } } },
      bottom: line,
    },
  });
  menu.open(opener);
  onTestFinished(() => {
    menu.close();
    opener.remove();
  });
  return { opener, callback };
}

test("keys skip what can't be selected, stop at the ends, and enter and leave a child list", async () => {
  const { opener, callback } = openMenu("top: 0; left: 0");
  expect(page.getByRole("separator").elements()).toHaveLength(1);
  // Step by step: Enter with nothing selected does nothing; the arrows reach "First", stay there,
  // reach "More" and stay; Enter on "More" runs nothing; ArrowRight enters its list and Escape
  // closes only that list.
  await userEvent.keyboard("{Enter}{ArrowDown}{ArrowUp}{ArrowDown}{ArrowDown}{Enter}{ArrowRight}{Escape}");
  expect(menuEntries()).toEqual(["Off", "First", "More"]);
  await userEvent.keyboard("{ArrowRight}{Enter}");
  // A command in a child list reports its key to the outermost menu's callback, and closing
  // returns the focus to the button.
  expect([callback.mock.calls, menuEntries(), document.activeElement]).toEqual([[["inner"]], [], opener]);
});

test("in a corner it opens up and to the left, and resting on an entry opens its child list", async () => {
  await page.viewport(800, 600);
  const { callback } = openMenu("bottom: 10px; right: 10px");
  await expect.element(page.getByRole("menu")).toBeInViewport({ ratio: 1 });
  await userEvent.hover(page.getByRole("menuitem", { name: "More" }));
  await choose("Inner");
  expect(callback.mock.calls).toEqual([["inner"]]);
});
