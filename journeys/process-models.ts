/*
 * Gives journeys the steps they need to build, deploy and start process models. Drawing works with
 * the mouse on screen coordinates: `middleOf` measures an element, `drag` moves from there to a
 * point, and `appendStep` combines the two and returns the point of the new step, from which the
 * next one can be appended. Properties are edited through `property` and `editInPopup`. `ask`
 * skips the interface and calls the platform with the session stored in the page.
 */
import type { Locator, Page } from "playwright-core";
import type { RunningApp } from "./running-app.ts";

export const modeler = (page: Page) => page.locator("workflow-modeler");
export const deployButton = (page: Page) => page.getByRole("button", { name: "Deploy", exact: true });
export const row = (page: Page, text: string) => page.locator("tr[aria-rowindex]").filter({ hasText: text });

/**
 * Resolves once the Deploy button is both visible and enabled, which serves as the sign that a
 * model is open.
 */
export const isOpen = (page: Page) => deployButton(page).and(page.locator(":enabled")).waitFor();

export async function middleOf(target: Locator): Promise<[x: number, y: number]> {
  // The menu of a shape gets its place a frame after the shape was selected.
  await (await target.elementHandle())?.waitForElementState("stable");
  // The box is null for an element that isn't visible. A box at x 100 with a width of 40 gives 120
  // as its middle.
  const box = await target.boundingBox();
  if (!box) throw new Error(`${target} has no place on the screen.`);
  return [box.x + box.width / 2, box.y + box.height / 2];
}

export async function drag(page: Page, source: Locator, [x, y]: [number, number]): Promise<void> {
  await page.mouse.move(...(await middleOf(source)));
  await page.mouse.down();
  // Ten steps send intermediate moves, where the default would be a single jump to the end.
  await page.mouse.move(x, y, { steps: 10 });
  await page.mouse.up();
}

export async function openProcesses(app: RunningApp): Promise<Page> {
  const page = await app.signIn();
  await page.getByRole("button", { name: "Process", exact: true }).click();
  return page;
}

/** Creates a model, which opens in the modeler. */
export async function addModel(page: Page, name: string): Promise<void> {
  await page.getByRole("button", { name: "Add new" }).click();
  await page.getByRole("dialog").getByRole("textbox", { name: "Name", exact: true }).fill(name);
  await page.getByRole("button", { name: "Create", exact: true }).click();
  await isOpen(page);
}

/** The control of a property of the selection, on whichever tab it is. */
export async function property(page: Page, id: string): Promise<Locator> {
  const control = modeler(page).locator(`[data-property=${id}] :is(input, textarea, select, button)`).first();
  for (const tab of ["Basic", "Advanced"]) {
    // `isVisible` answers at once, so a control already in view costs no click. Otherwise "Basic"
    // is tried first and then "Advanced"; the locator returned still waits when it is used.
    if (!(await control.isVisible())) await modeler(page).getByRole("tab", { name: tab }).click();
  }
  return control;
}

export async function editInPopup(page: Page, id: string, edit: () => Promise<unknown>): Promise<void> {
  await (await property(page, id)).click();
  await edit();
  // The last "Save" is taken because the modeler can have another one before that of the popup.
  await modeler(page).getByRole("button", { name: "Save", exact: true }).last().click();
  await modeler(page).getByRole("dialog").waitFor({ state: "detached" });
}

/** Drops a step from the palette to the right of `from`, connects the two, and leaves the new step selected. */
export async function appendStep(
  page: Page,
  from: [number, number],
  group: string,
  stencil: string,
): Promise<[number, number]> {
  // Same height, 160 pixels to the right: [300, 200] leads to [460, 200].
  const place: [number, number] = [from[0] + 160, from[1]];
  const press = (name: string) => modeler(page).getByRole("button", { name, exact: true }).last();
  const entry = modeler(page).locator(`[data-stencil=${stencil}]`);
  // The group is pressed just when its entry is hidden, as another press on an open group could
  // close it.
  if (!(await entry.isVisible())) await press(group).click();
  await entry.scrollIntoViewIfNeeded();
  await drag(page, entry, place);
  // Selecting the earlier step brings up its "Connect" button, which is then dragged onto the new
  // step. The last click moves the selection there.
  await page.mouse.click(...from);
  await drag(page, press("Connect"), place);
  await page.mouse.click(...place);
  return place;
}

/** Starts an instance with the given text variables, and returns its id. */
export async function startInstance(
  page: Page,
  key: string,
  variables: Record<string, string>,
): Promise<string | undefined> {
  await row(page, key).hover();
  await row(page, key).getByRole("button", { name: "Start" }).click();
  for (const [name, value] of Object.entries(variables)) {
    await page.getByRole("button", { name: "Add variable" }).click();
    // Each variable adds a further "Name" field, so the last one is the new one. It is filled
    // first because the label of the value contains the name.
    await page.getByRole("dialog").getByRole("textbox", { name: "Name", exact: true }).last().fill(name);
    await page.getByLabel(`Value of ${name}`).fill(value);
  }
  await page.getByRole("button", { name: "Start", exact: true }).last().click();
  const notice = await page.getByText("Instance started with id:").innerText();
  // "Instance started with id: 42" gives "42"; without text after the colon and space there is no
  // usable id.
  return notice.split(": ")[1];
}

/** Calls a service of the platform as the signed-in user: with POST if there is a body. */
export async function ask(page: Page, path: string, body?: object): Promise<Record<string, unknown>> {
  // The function runs in the browser and can't see variables of the test, so path and body are
  // handed over as arguments, the body already as JSON.
  return page.evaluate(
    async ([path, body]) => {
      const platform = localStorage.getItem("lib-appbaseurl");
      // The key continues after this prefix, so it has to be searched for.
      const session = Object.keys(localStorage).find((key) => key.startsWith("lib-session ")) ?? "";
      const headers = {
        Authorization: `Bearer ${JSON.parse(localStorage.getItem(session) ?? "").token}`,
        "Content-Type": "application/json",
        qvProxyUrl: `${platform}${path}`,
      };
      const response = await fetch("/proxy", { headers, method: body ? "POST" : "GET", body });
      // A 204 has no content, and parsing it as JSON would throw.
      return response.status === 204 ? {} : response.json();
    },
    [path, body && JSON.stringify(body)],
  );
}
