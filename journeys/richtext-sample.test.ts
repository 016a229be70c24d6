/*
 * Sets the first two letters of a heading in bold with the keyboard, in each mode of the rich text
 * sample. The same page is used throughout, and the text goes along from mode to mode, so each
 * round starts with what the last one has left.
 */
import { expect, onTestFinished, test } from "vitest";
import { elementsAddress, serveElements } from "./elements.ts";
import { launchBrowser, windowOptions } from "./running-app.ts";

test("a hotkey makes half a word bold, and it stays one word from mode to mode", async () => {
  const browser = await launchBrowser();
  onTestFinished(() => browser.close());
  const page = await browser.newPage(windowOptions());
  await serveElements(page);
  await page.goto(`${elementsAddress}/richtext-editor.html`);

  // The hotkey toggles: "Cl" turns bold in the first mode, plain in the second and bold again in
  // the third.
  for (const [mode, boldTexts] of [
    ["direct", ["Cl"]],
    ["shadowRoot", []],
    ["iframe", ["Cl"]],
  ] as const) {
    await page.locator("#sample-mode").selectOption(mode);
    // The document shows before its plugins are loaded.
    await page.locator("#sample-hotkeys button").first().waitFor();
    // Locators see into open shadow roots by themselves, but not into frames.
    const root = mode === "iframe" ? page.frameLocator("iframe") : page;
    const heading = root.getByRole("textbox", { name: "Rich text" }).getByRole("heading", { level: 1 });
    await heading.click();
    for (const key of ["Home", "Shift+ArrowRight", "Shift+ArrowRight", "ControlOrMeta+b"])
      await page.keyboard.press(key);
    expect(await heading.locator(".format-bold").allTextContents(), mode).toEqual(boldTexts);
    expect(await heading.innerText()).toBe("Claim 2041: water damage");
  }
});
