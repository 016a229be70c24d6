import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./running-app.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).last();

/** Clicks between two signs of a field's text, as a hand would: the driver's own click goes to the field's middle. */
async function clickBehind(field: Locator, text: string): Promise<void> {
  const { x, y } = await field.evaluate((input: HTMLInputElement, text) => {
    const { fontSize, fontFamily, textAlign, paddingLeft, paddingRight } = getComputedStyle(input);
    const context = document.createElement("canvas").getContext("2d") as CanvasRenderingContext2D;
    context.font = `${fontSize} ${fontFamily}`;
    const widthOf = (part: string) => context.measureText(part).width;
    const { left, right, top, height } = input.getBoundingClientRect();
    const start = /right|end/.test(textAlign)
      ? right - Number.parseFloat(paddingRight) - widthOf(input.value)
      : left + Number.parseFloat(paddingLeft);
    return { x: start + widthOf(text), y: top + height / 2 };
  }, text);
  await field.page().mouse.click(x, y);
}

async function openEstimate(page: Page): Promise<Locator> {
  for (const folder of ["Claims", "2025", "Motor", "KFZ-2025-04038"])
    await page.getByText(folder, { exact: true }).last().dblclick();
  await page.getByText("Repair estimate Garage.pdf").click();
  await button(page, "Edit").click();
  return page.getByLabel(/^Net amount/);
}

async function openClaimForm(page: Page): Promise<Locator> {
  await button(page, "Process").click();
  await page.getByRole("row", { name: /^Claim intake/ }).hover();
  await button(page, "Start").click();
  return page.getByRole("textbox", { name: "Net amount in EUR" });
}

test.each([
  ["a document's attribute", openEstimate],
  ["a form", openClaimForm],
])("in %s, a click places the caret in an amount", async (_place, open) => {
  const page = await app.signIn();
  const field = await open(page);
  const amount = /^\d,\d{3}\.\d+$/;
  await expect.poll(() => field.inputValue()).toMatch(amount);
  const shown = await field.inputValue();
  await clickBehind(field, shown);
  await page.keyboard.press("Backspace");
  expect(await field.inputValue()).toBe(shown.replace(",", "").slice(0, -1));

  await page.keyboard.type("5");
  await page.keyboard.press("Tab");
  await expect.poll(() => field.inputValue()).toMatch(amount);
  const [start = ""] = /^.../.exec(shown) ?? [];
  await clickBehind(field, start);
  await page.keyboard.type("0");
  expect(await field.inputValue()).toMatch(new RegExp(`^${start.replace(",", "")}0`));
});

/** Writes a word as a Japanese keyboard on a Mac does: the first Enter accepts it. */
async function compose(page: Page, word: string): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const enter = { key: "Enter", code: "Enter", windowsVirtualKeyCode: 229 };
  await session.send("Input.imeSetComposition", { text: "ほけん", selectionStart: 3, selectionEnd: 3 });
  await session.send("Input.dispatchKeyEvent", { type: "rawKeyDown", ...enter });
  await session.send("Input.insertText", { text: word });
  await session.send("Input.dispatchKeyEvent", { type: "keyUp", ...enter });
}

/** A field, and what Enter adds or shows. */
type Place = [field: Locator, result: Locator];

async function openParameters(): Promise<Place> {
  const page = await app.signIn();
  await page.getByText("Claims").first().waitFor();
  await page.keyboard.press("ControlOrMeta+j");
  await button(page, "Edit").click();
  await page.getByRole("tab", { name: /^Parameters/ }).click();
  return [page.getByLabel("New parameter: name"), page.getByLabel(/^(ほけん|保険)$/)];
}

async function openElement(name: string): Promise<Page> {
  const page = await (await app.open()).newPage();
  await page.goto(new URL(`elements/${name}.html`, app.address).href);
  return page;
}

async function openViewer(): Promise<Place> {
  const page = await openElement("viewer");
  // The page has no service for it.
  return [page.getByLabel("Search text"), page.getByText("The search failed.")];
}

async function openForm(): Promise<Place> {
  const page = await openElement("form-controls");
  return [page.getByLabel("Repaired on").first(), page.getByText("Repaired on must be a valid date")];
}

test.each([
  ["the app", openParameters],
  ["the viewer", openViewer],
  ["a form", openForm],
])("in a field of %s, the Enter that accepts a composed word does nothing else", async (_place, open) => {
  const [field, result] = await open();
  await field.click();
  await compose(field.page(), "保険");
  expect([await field.inputValue(), await result.count()]).toEqual(["保険", 0]);
  await field.page().keyboard.press("Enter");
  await result.first().waitFor();
});
