/*
 * Checks in a real browser that keyboard navigation follows a tab bar whose labels change while it
 * is mounted. A small host component adds a label on a click, and the test then walks the tabs by
 * keys.
 */
import { useState } from "react";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "../testing/render.tsx";
import { FittingTabs } from "./fitting-tabs.tsx";

function SelectedObject() {
  const [isFile, setIsFile] = useState(false);
  // The new label enters in the middle, so "Relations" moves from index 1 to 2.
  const labels = ["Properties", ...(isFile ? ["Versions"] : []), "Relations"];
  return (
    <>
      <button type="button" onClick={() => setIsFile(true)}>
        Select a file
      </button>
      <FittingTabs labels={labels} value={0} onChange={() => {}} />
    </>
  );
}

test("the arrow keys reach a tab that the object selected before didn't have", async () => {
  render(<SelectedObject />);
  await page.getByRole("button", { name: "Select a file" }).click();
  await expect.element(page.getByRole("tab", { name: "Versions" })).toBeVisible();
  await userEvent.tab();
  await userEvent.keyboard("{ArrowRight}");
  await expect.element(page.getByRole("tab", { name: "Versions" })).toHaveFocus();
});
