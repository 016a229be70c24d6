/*
 * Runs ChipsInput in a browser within a small component that holds the list as state and prints
 * it, joined by commas, into an output element. The tests find that element by its role, status,
 * to see what a save would get, and look for the Remove buttons to see which values are chips.
 */
import { useState } from "react";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "#shell/widgets/testing";
import { ChipsInput } from "./chips-input.tsx";
import type { SingleValue } from "./field-value.ts";
import { attribute } from "./testing.ts";

function Topics() {
  const [value, onChange] = useState<readonly SingleValue[]>(["fire"]);
  return (
    <>
      <ChipsInput attribute={attribute("string")} field={{ id: "topics", value, onChange }} />
      <output>{value.join()}</output>
    </>
  );
}

test("what is typed beside the chips is a value already, which a save takes", async () => {
  render(<Topics />);
  const value = page.getByRole("status");
  await page.getByRole("combobox").fill("glass");
  await expect.element(value).toHaveTextContent("fire,glass");
  // Enter makes glass a chip and empties the field, so theft starts a value of its own.
  await userEvent.keyboard("{Enter}theft");
  await expect.element(value).toHaveTextContent("fire,glass,theft");
  await page.getByRole("button", { name: "Remove fire" }).click();
  await expect.element(value).toHaveTextContent(/^glass,theft$/);
  // Leaving the field makes theft a chip, while the list stays the same because it held the text
  // already.
  await userEvent.tab();
  await expect.element(page.getByRole("button", { name: "Remove theft" })).toBeVisible();
  await expect.element(value).toHaveTextContent(/^glass,theft$/);
  // The list has glass already; the second one must be kept and not taken for a click on the
  // first.
  await page.getByRole("combobox").fill("glass");
  await userEvent.keyboard("{Enter}flood{Enter}");
  await expect.element(value).toHaveTextContent(/^glass,theft,glass,flood$/);
});

test("cells pasted from a spreadsheet become a value each", async () => {
  render(<Topics />);
  const clipboardData = new DataTransfer();
  // Only tabs and line breaks divide cells, so the comma stays in its value, and the break at the
  // end adds no empty one.
  clipboardData.setData("text/plain", "glass, broken\r\ntheft\r\n");
  const field = page.getByRole("combobox");
  await expect.element(field).toBeVisible();
  field
    .element()
    .dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }));
  await expect.element(page.getByRole("button", { name: "Remove glass, broken" })).toBeVisible();
  await expect.element(page.getByRole("status")).toHaveTextContent("fire,glass, broken,theft");
});
