/*
 * Works the form designer as a user would, for tests that need a form of their own. `addForm`
 * opens the designer, `dropComponent` and `setProperty` then work on the form shown there, and
 * `publishForm` ends the work.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { drag } from "./process-models.ts";
import { openPerspective } from "./screens.ts";

/**
 * Where several buttons share a name, the last one in the document is taken.
 */
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).last();
const textbox = (page: Page, name: string) => page.getByRole("textbox", { name, exact: true });

/** Creates a form, which opens in the designer. */
export async function addForm(page: Page, name: string, namespace: string): Promise<void> {
  await openPerspective(page, "Forms");
  await button(page, "Add new").click();
  await page.getByRole("dialog").getByLabel("Name", { exact: true }).fill(name);
  await page.getByRole("dialog").getByLabel("Namespace").fill(namespace);
  await button(page, "Create").click();
}

export async function setProperty(page: Page, label: string, text: string): Promise<void> {
  await textbox(page, label).fill(text);
  // Leaving the field makes the browser report the change, which filling it alone doesn't.
  await page.keyboard.press("Tab");
}

/** Drops a component on the canvas, and names its property. `x` is a share of the width, `y` in pixels. */
export async function dropComponent(
  page: Page,
  component: string,
  [x, y]: [number, number],
  propertyName: string,
): Promise<void> {
  const entry = page
    .getByRole("listbox", { name: "Components" })
    .getByRole("option", { name: component, exact: true });
  await entry.scrollIntoViewIfNeeded();
  const box = await page.locator("kzrd-designer-canvas").boundingBox();
  if (!box) throw new Error("The canvas has no place on the screen.");
  // On a canvas that starts at 200 and is 1000 wide, an `x` of 0.5 gives 700.
  await drag(page, entry, [box.x + box.width * x, box.y + y]);
  // A name ending like `_1` shows that the new component is selected. Without this wait, the name
  // could go to the component selected before.
  await expect.poll(() => textbox(page, "Property name").inputValue()).toMatch(/_\d$/);
  await setProperty(page, "Property name", propertyName);
}

export async function publishForm(page: Page, name: string): Promise<void> {
  await button(page, "Save").click();
  await page.getByText(`Saved ${name}.`).waitFor();
  await button(page, "Publish").click();
  await page.getByText(`Published ${name}.`).waitFor();
}
