import { Menu, MenuItem } from "@mui/material";
import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { ignoreStrayClicks } from "#base/clicks";
import { render } from "#shell/widgets/testing";
import { ignoreRepeatedRemovals } from "./repeated-removals.ts";

function press(target: Element | null, detail: number): void {
  target?.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  target?.dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, detail }));
}

test("the second click of a double click presses nothing behind a menu's item, unless the first was beside the menu", async () => {
  ignoreStrayClicks(window);
  const remove = vi.fn();
  const open = vi.fn();
  render(
    <>
      <button type="button" onClick={remove} onDoubleClick={open}>
        Delete
      </button>
      <input type="checkbox" aria-label="Paid" />
      <Menu open anchorReference="anchorPosition" anchorPosition={{ top: 9, left: 9 }}>
        <MenuItem>Rename</MenuItem>
      </Menu>
    </>,
  );
  await expect.element(page.getByRole("menuitem")).toBeVisible();
  const button = page.getByText("Delete").element();
  press(page.getByRole("menuitem").element(), 1);
  press(button, 2);
  button.dispatchEvent(new MouseEvent("dblclick", { bubbles: true, detail: 2 }));
  expect(remove).not.toHaveBeenCalled();
  expect(open).not.toHaveBeenCalled();
  const box = page.getByLabelText("Paid").element();
  press(page.getByRole("menuitem").element(), 1);
  press(box, 2);
  expect(box).not.toBeChecked();
  press(document.elementFromPoint(300, 300), 1);
  press(button, 2);
  expect(remove).toHaveBeenCalledOnce();
});

test("a double click on a row's Remove leaves the row that comes to its place", async () => {
  ignoreRepeatedRemovals();
  const remove = vi.fn();
  render(
    <button type="button" aria-label="Remove Invoice.pdf" onClick={remove}>
      X
    </button>,
  );
  const found = page.getByRole("button", { name: "Remove Invoice.pdf" });
  await expect.element(found).toBeVisible();
  const button = found.element();
  press(button, 1);
  press(button, 2);
  expect(remove).toHaveBeenCalledOnce();
  press(button, 1);
  expect(remove).toHaveBeenCalledTimes(2);
});
