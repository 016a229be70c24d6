/*
 * Drives the search tab of a started app in a browser, from typed conditions through the result
 * grid to saved searches and their links. The three tests share one app, started before them and
 * stopped after them, and each signs in for its own page. They act through labels and roles, then
 * compare what the page shows: the text of the rows, the generated query or the value of a field.
 * The first test is one long chain in which later steps need the saved search, its link and its
 * new name from earlier ones. In it two pages of one browser context play two tabs of the same
 * user.
 */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type RunningApp, startApp } from "./running-app.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

/**
 * A locator holds no element but looks it up at each use, so the result can be used before the
 * grid exists and again after it was drawn anew.
 */
const results = (page: Page) => page.getByRole("grid", { name: "Objects" });

/** The names of the folders arrive after the rows. */
async function rowsOf(page: Page): Promise<string> {
  // Without this wait, two readings of the same result could differ because one was taken before
  // the folder names had come.
  await results(page).getByText("KFZ-").first().waitFor();
  // The whole body is read as one string, so a comparison covers the order of the rows as well as
  // their cells.
  return results(page).locator("tbody").innerText();
}

test("a search in a folder is built, saved, and opens by its link with the same rows", async () => {
  const page = await app.signIn();
  await page.getByRole("tab", { name: "Search" }).click();
  await page.getByLabel("Value of Name").fill("estimate brandt");
  await page.getByRole("button", { name: "All folders" }).click();
  await page.getByRole("dialog").getByText("Claims").click();
  await page.getByRole("button", { name: "Select", exact: true }).click();

  await page.getByLabel("Add condition").fill("name");
  await page.getByRole("option", { name: "Name", exact: false }).first().click();
  // The text goes to whatever has the focus, so this line relies on the chosen option having moved
  // the focus into the value field of the new condition.
  await page.keyboard.type("estimate O'Brien");
  // The button shows the current operator, and a click switches it: the query below has "or"
  // between the two names.
  await page.getByRole("button", { name: "and", exact: true }).click();
  await page.getByLabel("Value of Name").last().press("ControlOrMeta+Enter");
  const rows = await rowsOf(page);
  const request = page.getByText(/^any\/cms_any/);
  // Two rules of the query are checked. An apostrophe inside a literal is doubled, so O'Brien
  // becomes O''Brien. The two names stand in parentheses, because "and" binds more tightly than
  // "or" and the folder would otherwise limit the first name alone.
  expect(await request.innerText()).toMatch(
    /IN_TREE\('[^']+'\) and \(all\(name\) like '%estimate brandt%' or all\(name\) like '%estimate O''Brien%'\)$/,
  );

  // The exact name is needed, as "Save: more options" contains "Save" too.
  await page.getByRole("button", { name: "Save", exact: true }).click();
  await page.getByRole("dialog").getByLabel("Name").fill("Estimates");
  await page.keyboard.press("ControlOrMeta+Enter");
  await page.getByText("Estimates is saved.").waitFor();
  await page.getByRole("button", { name: "Save: more options" }).click();
  await page.getByRole("menuitem", { name: "Show link" }).click();
  const link = await page.getByRole("textbox", { name: "Link" }).inputValue();

  // A page of the same context shares local storage and cookies with the first one, so the link
  // opens without another sign-in.
  const other = await page.context().newPage();
  await other.goto(link);
  expect(await rowsOf(other)).toBe(rows);
  await other.getByRole("button", { name: "Clear", exact: true }).click();
  await other.getByLabel("Value of Name").fill("never saved");
  // A reload would open the saved search in place of these conditions.
  await expect.poll(() => other.url()).not.toContain("searchid");
  await other.getByRole("button", { name: "Open", exact: true }).click();
  await other.getByRole("dialog").getByText("Estimates", { exact: true }).dblclick();
  await other.getByText("Your conditions were replaced.").waitFor();
  // The button "Open" is pressed again next, so the dialog of the first opening has to be gone by
  // then.
  await other.getByRole("dialog").waitFor({ state: "detached" });

  await other.getByRole("button", { name: "Open", exact: true }).click();
  const saved = other.getByRole("dialog").getByRole("row", { name: /^Estimates/ });
  await saved.hover();
  await saved.getByRole("button", { name: "Rename" }).click();
  await other.getByRole("dialog").getByLabel("Name").fill("Estimates of Brandt");
  await other.keyboard.press("ControlOrMeta+Enter");
  await other.getByRole("dialog").getByText("Estimates of Brandt").waitFor();
  await other.keyboard.press("Escape");
  await other.getByRole("button", { name: "Save", exact: true }).click();
  // The save dialog proposes the name of the open search. The new name here shows that a rename in
  // the list also reaches the search that is open.
  expect(await other.getByRole("dialog").getByLabel("Name").inputValue()).toBe("Estimates of Brandt");

  await page.keyboard.press("Escape");
  await page.getByLabel("Value of Name").last().fill("changed");
  await page.getByRole("button", { name: "Open", exact: true }).click();
  await page.getByRole("dialog").getByText("Estimates of Brandt").dblclick();
  // The first page still knows its search as "Estimates", although the other page has renamed it
  // and the list already shows the new name.
  await page.getByText("Estimates was closed with unsaved changes.").waitFor();
  // Keys belong to the dialog until it has closed.
  await page.getByRole("dialog").waitFor({ state: "detached" });
  await page.keyboard.press("ControlOrMeta+z");
  await page.getByText("The search was restored.").waitFor();
  expect(await page.getByLabel("Value of Name").last().inputValue()).toBe("changed");
  // The wait for the dialog begins before the close. With `runBeforeUnload` the page runs its
  // handlers and may stay open, so the close itself isn't awaited.
  const question = page.waitForEvent("dialog");
  void page.close({ runBeforeUnload: true });
  expect((await question).type()).toBe("beforeunload");
});

test("filters in the head of the results are conditions of the search, and clearing empties both", async () => {
  const page = await app.signIn();
  await page.getByRole("tab", { name: "Search" }).click();
  await page.getByLabel("Value of Name").fill("O'Brien");
  await page.keyboard.press("Enter");
  await results(page).getByText("Notice of claim O'Brien.pdf").first().waitFor();
  await page.reload();
  expect(await page.getByLabel("Value of Name").inputValue()).toBe("O'Brien");
  // The reload brings back the condition, and the search is run again here to get its rows.
  await page.getByLabel("Value of Name").press("Enter");
  await results(page).getByText("Notice of claim O'Brien.pdf").first().waitFor();

  await page.getByRole("columnheader", { name: "ContentSize" }).hover();
  await page.getByRole("button", { name: "Filter ContentSize" }).click();
  await page.getByRole("dialog").getByLabel("Value").fill("1");
  await page.keyboard.press("Enter");
  await page.getByText("No object matches the conditions").waitFor();
  // The filter set in the column head has to appear as a condition as well. One attribute has
  // three spellings here: ContentSize in the head, Content size at the field and content_size at
  // the button that removes it.
  expect(await page.getByLabel("Value of Content size").inputValue()).toBe("1");

  await page.getByRole("button", { name: /^Remove the condition on content_size/ }).click();
  await page.keyboard.press("ControlOrMeta+Enter");
  await results(page).getByText("Notice of claim O'Brien.pdf").first().waitFor();
  await page.getByRole("button", { name: "Clear", exact: true }).click();
  await page.getByText("No results yet").waitFor();
  expect(await page.getByLabel("Value of Name").inputValue()).toBe("");
});

test("a condition whose value can't be read isn't left out: the search waits for it", async () => {
  const page = await app.signIn();
  await page.getByRole("tab", { name: "Search" }).click();
  // "2027" is no complete time and "many" is no number, so neither text can become a value of its
  // attribute.
  for (const [attribute, text] of [
    ["update_time", "2027"],
    ["content_size", "many"],
  ] as const) {
    await page.getByLabel("Add condition").fill(attribute);
    await page.getByRole("option").first().click();
    await page.keyboard.type(text);
    // This locator finds the input that has the focus at the moment of use. A click on a button
    // takes the focus away, so the check below passes when the focus has come back to the value
    // and its text is unchanged.
    const value = page.locator("input:focus");
    for (const name of ["Search", "Save"]) {
      await page.getByRole("button", { name, exact: true }).first().click();
      expect(await value.inputValue()).toBe(text);
    }
    // The condition is removed so that the next round is stopped by its own value and not by this
    // one.
    await page.getByRole("button", { name: `Remove the condition on ${attribute}` }).click();
  }
  expect(await page.getByText("No results yet").isVisible()).toBe(true);
});
