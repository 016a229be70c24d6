/*
 * Follows a form from the designer into a running process and back out of its history. The tests
 * build on each other and need their order: the first one publishes the form `repair` and deploys
 * the process `repair-order`, the second one starts instances of it, the third one saves a changed
 * form without publishing it, and the last one publishes that change. They share one app and one
 * signed-in page, which each test takes over where the one before has left it. What arrives in the
 * process is checked through the service, not on the screen.
 */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { addForm, dropComponent, publishForm, setProperty } from "./form-designs.ts";
import { addModel, ask, deployButton, modeler, row, startInstance } from "./process-models.ts";
import { type RunningApp, requestToken, startApp } from "./running-app.ts";
import { openPerspective } from "./screens.ts";

let app: RunningApp;
let page: Page;

beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
});
afterAll(() => app.stop());

const button = (name: string) => page.getByRole("button", { name, exact: true }).last();
const textbox = (name: string) => page.getByRole("textbox", { name, exact: true });
const option = (name: string) => page.getByRole("option", { name, exact: true });
const dialog = () => page.getByRole("dialog");
const canvas = () => page.getByRole("group", { name: "Canvas", exact: true });

/** The new row's first field takes the focus. */
async function addRow(...texts: string[]): Promise<void> {
  // `addRow("glass", "Glass")` types the first text into the field that has the focus, and goes on
  // to the next column with Tab.
  await button("Add row").click();
  const focused = page.getByRole("table").locator("input:focus");
  for (const [column, text] of texts.entries()) {
    if (column > 0) await page.keyboard.press("Tab");
    // An empty field shows that the focus has moved on. Keys typed too early would end up in the
    // column before.
    await expect.poll(() => focused.inputValue()).toBe("");
    await page.keyboard.type(text);
  }
}

/**
 * Designs the form that the other tests in here rely on: a text with a default value and a
 * constraint, a date, a choice, a checkbox and a grid. The property names given here come back as
 * the keys of the variable `claims$repair`.
 */
async function designForm(): Promise<void> {
  await addForm(page, "repair", "claims");
  await dropComponent(page, "Text", [0.12, 40], "workshop");
  await setProperty(page, "Label text", "Workshop");
  await setProperty(page, "Default value", "W-1");
  await canvas().getByText("Workshop").waitFor();
  await button("Additional constraints").click();
  await dialog().getByRole("combobox").click();
  await option("starts with").click();
  await dialog().getByRole("combobox").nth(1).fill("W-");
  await textbox("Error message").fill("must start with W-");
  await dialog().getByRole("button", { name: "Save" }).click();
  await dialog().waitFor({ state: "detached" });

  // Selects the page's text, which the browser could drag in place of a component.
  await page.keyboard.press("ControlOrMeta+a");
  await dropComponent(page, "Date", [0.37, 40], "due");
  await dropComponent(page, "Selectbox", [0.62, 40], "work");
  await button("Add options").click();
  await addRow("glass", "Glass");
  await addRow("paint", "Paint");
  await dialog().getByRole("button", { name: "Close" }).last().click();
  await dialog().waitFor({ state: "detached" });

  await dropComponent(page, "Checkbox", [0.87, 40], "urgent");
  await dropComponent(page, "Data grid", [0.4, 120], "parts");
  // Lands within the grid dropped just before, and so becomes its column: an entry arrives as
  // `parts: [{ part: "Door" }]`.
  await dropComponent(page, "Text", [0.4, 260], "part");
}

/**
 * Draws start, user task and end, and deploys them. Each step is appended to the one selected, so
 * the order of the clicks makes the order of the process.
 */
async function drawProcess(): Promise<void> {
  await button("Process").click();
  await addModel(page, "Repair order");
  await modeler(page).locator("#svg-startEvent1").click();
  await button("Append user task").click();
  await modeler(page).getByRole("textbox", { name: "Name", exact: true }).fill("Order repair");
  await modeler(page).getByRole("combobox", { name: "Form" }).click();
  const readModel = () =>
    page.evaluate(() => JSON.stringify(document.querySelector("workflow-modeler")?.processModelJSON));
  await option("repair").click();
  // Waits until the fields of the chosen form are part of the model. Deployed earlier, the process
  // could lack them.
  await expect.poll(readModel).toContain('{"name":"workshop","type":"string"');
  await button("Append end event").click();
  await deployButton(page).click();
}

test("a form is designed, published and chosen in a user task, and its entries arrive in the process", async () => {
  await designForm();
  await button("Show preview").click();
  // The preview has to apply the constraint already: `7` doesn't start with `W-`.
  await dialog().getByRole("textbox", { name: "Workshop" }).fill("7");
  await page.keyboard.press("Tab");
  await dialog().getByText("Workshop must start with W-").waitFor();
  await dialog().getByRole("button", { name: "Close" }).click();
  await publishForm(page, "repair");

  await drawProcess();
  const id = await startInstance(page, "repair-order", { name: "Jens Friis" });
  await page.getByRole("tab", { name: "Process Tasks" }).click();
  await page.getByLabel("Instance ID").fill(id ?? "");
  await page.keyboard.press("Enter");
  // A single row means that the filter has worked, so the next step can't open the task of another
  // instance.
  await expect.poll(() => page.locator("tbody tr[aria-rowindex]").count()).toBe(1);
  const openTask = async () => {
    await row(page, "Order repair").hover();
    await button("Open").click();
  };
  await openTask();
  // Removes the default `W-1`, to see later that an emptied field stays empty.
  await textbox("Workshop").fill("");
  // The day comes first here: the process gets `2031-04-03`.
  await page.getByRole("combobox", { name: "Date" }).fill("03/04/2031");
  await page.getByRole("combobox", { name: "Selectbox" }).fill("Pa");
  await option("Paint").click();
  await button("Save").click();
  // Typed while the save is on its way, so it isn't part of what is saved. Leaving the task
  // therefore has to ask, and discarding loses this text but not the saved entries.
  await textbox("Workshop").fill("Entered while the rest is saved");
  await page.getByText("Saved Order repair.").waitFor();
  await button("Back to Process Tasks").click();
  await button("Discard").click();
  await openTask();
  // The default value doesn't come back.
  await expect(textbox("Workshop").inputValue()).resolves.toBe("");
  // Breaks the constraint again, so that the first attempt to complete the task is refused.
  await textbox("Workshop").fill("7");
  await addRow("Door");
  // Who goes on typing has the button that deletes the row under the keys.
  await page.keyboard.press("Tab");
  // A space presses the button that has the focus, and this text contains one. The row has to
  // survive that: the door is still expected in `parts` below.
  await page.keyboard.type("Left mirror");
  await button("COMPLETE").click();
  await page.getByText("There are problems in the form validation").waitFor();
  await page.getByText("Workshop must start with W-").waitFor();
  await textbox("Workshop").fill("W-7");
  await button("COMPLETE").click();
  await page.getByText("Completed successfully the task").waitFor();

  const value = {
    workshop: "W-7",
    due: "2031-04-03",
    work: "paint",
    // Nobody has touched the box.
    urgent: false,
    parts: [expect.objectContaining({ part: "Door" })],
  };
  // Polled until the instance has an end time, because the message on the screen can come before
  // the history is up to date.
  const history = `/workflow-history/v1/historic-process-instances/${id}?includeProcessVariables=true`;
  await expect
    .poll(() => ask(page, history))
    .toMatchObject({
      endTime: expect.any(String),
      variables: expect.arrayContaining([expect.objectContaining({ name: "claims$repair", value })]),
    });
}, 180_000);

test("a task changes only what was entered in its form, also while somebody else changes the same variable", async () => {
  // These requests go straight to the service with a token of their own, past the page and its
  // proxy.
  const headers = {
    authorization: `Bearer ${await requestToken(app)}`,
    "content-type": "application/json",
  };
  // Gives back the text as it came, because parsing would round: 9223372036854775807 would turn
  // into 9223372036854776000. A call with a body is a POST, one without is a GET.
  const call = async (path: string, body?: string) =>
    (await fetch(`${app.sandbox}${path}`, { method: body ? "POST" : "GET", headers, body })).text();
  /** The form has neither a column for the price nor a field for the total. */
  const order =
    '{"workshop":"W-1","due":"2031-03-04","urgent":true,"parts":[{"part":"Door","price":120},{"part":"Hood","price":80}],"total":9223372036854775807,"rate":0.12345678901234567891}';
  // `order` goes in as text for the same reason, so its long numbers reach the service digit by
  // digit.
  const variable = `{"name":"claims$repair","type":"json","value":${order},"encryption":false,"scope":"local"}`;
  // Starts an instance, opens its task in the page by address, and returns the instance's id once
  // the form is there. The process has a single user task, so the first one in the list is the
  // right one.
  const start = async () => {
    const started = await call(
      "/workflow/v1/process-instances",
      `{"processDefinitionKey":"repair-order","name":"Hail","variables":[${variable}]}`,
    );
    const { id } = JSON.parse(started);
    const tasks = JSON.parse(await call(`/workflow/v1/tasks?processInstanceId=${id}`));
    await page.goto(`${app.address}?action=viewTask&id=${tasks._embedded.tasks[0].id}`);
    await textbox("Workshop").waitFor();
    return id;
  };
  const history = (id: string) =>
    call(`/workflow-history/v1/historic-process-instances/${id}?includeProcessVariables=true`);
  const complete = async () => {
    await button("COMPLETE").click();
    await page.getByText("Completed successfully the task").waitFor();
  };

  // Collects the writes to variables that the page sends. The listener stays until the end, but
  // the list is checked before anything is entered.
  const sent: string[] = [];
  page.on("request", (request) => {
    // The header holds the address that the proxy is to call; a request without it counts as an
    // empty text.
    const { qvproxyurl = "" } = request.headers();
    if (request.method() !== "GET" && qvproxyurl.includes("/variables")) sent.push(qvproxyurl);
  });
  const untouched = await start();
  await complete();
  expect(sent).toEqual([]);
  // Compares the text, so even a number written in another way would be noticed.
  expect(await history(untouched)).toContain(order);

  const id = await start();
  // The form of the first user is open by now and has read the old value. The change made here
  // happens behind its back.
  const other = await app.signIn("Amara Okafor");
  await other.getByRole("button", { name: "Process", exact: true }).click();
  await other.getByRole("tab", { name: "Process Instances" }).click();
  await row(other, "Hail").click();
  await other.getByRole("tab", { name: "Variables" }).click();
  await other.getByRole("button", { name: "Change claims$repair" }).click();
  const value = other.getByRole("dialog").getByLabel("Value");
  await value.fill((await value.inputValue()).replace("80", "90"));
  await other.getByRole("button", { name: "Save", exact: true }).click();
  await other.getByRole("dialog").waitFor({ state: "detached" });

  await textbox("Workshop").fill("W-9");
  await complete();
  // Both changes have to be there. `replace` with a text changes the first match alone: the hood's
  // price of 80, and not the `80` within the total.
  expect(await history(id)).toContain(order.replace("W-1", "W-9").replace("80", "90"));
}, 180_000);

test("a form that is named without a version shows as it was published, while somebody changes it", async () => {
  await openPerspective(page, "Forms");
  await row(page, "repair").dblclick();
  await dropComponent(page, "Text", [0.87, 120], "note");
  await setProperty(page, "Label text", "Note");
  // Saved but not published, so the published form still has no note. The last test relies on this
  // unpublished version.
  await button("Save").click();
  await page.getByText("Saved repair.").waitFor();

  // Gives the namespace and the name of the form, but no version.
  const value = { form: "claims__repair" };
  const variables = [{ name: "wf_task_config", type: "json", value, encryption: false, scope: "local" }];
  const instance = { processDefinitionKey: "repair-order", variables };
  const { id } = await ask(page, "/workflow/v1/process-instances", instance);
  await openPerspective(page, "Process");
  await page.getByRole("tab", { name: "Process Tasks" }).click();
  await page.getByLabel("Instance ID").fill(String(id));
  await page.keyboard.press("Enter");
  await expect.poll(() => page.locator("tbody tr[aria-rowindex]").count()).toBe(1);
  await row(page, "Order repair").dblclick();
  await textbox("Workshop").waitFor();
  // Counting doesn't wait, so the form has to be on the screen before this line; the field above
  // makes sure of that.
  expect(await page.getByText("Note", { exact: true }).count()).toBe(0);
}, 120_000);

test("a start form that has changed shows again, and a step can name a field that was left empty", async () => {
  await openPerspective(page, "Process");
  await page.getByRole("tab", { name: "Process Models" }).click();
  await addModel(page, "Repair");
  await modeler(page).locator("#svg-startEvent1").click();
  await button("Append user task").click();
  // biome-ignore lint/suspicious/noTemplateCurlyInString: The engine fills it in.
  await modeler(page).getByRole("textbox", { name: "Name", exact: true }).fill("Repair until ${due}");
  await button("Append end event").click();
  await deployButton(page).click();
  // The pattern keeps out the other model, whose row starts with `Repair order`.
  const model = page.getByRole("row", { name: /^Repair repair / });
  await model.hover();
  await model.getByRole("button", { name: "Start", exact: true }).click();
  // Entered before the form changes, to see that the entry outlasts the exchange of the form.
  await textbox("Workshop").fill("W-8");

  // Meanwhile, somebody publishes the version with the note.
  const [form] = (await ask(page, "/ui/v2/definitions?name=repair")).definitions as { id: string }[];
  const published = await fetch(`${app.sandbox}/ui/v2/definitions/${form?.id}`, {
    method: "PATCH",
    headers: { authorization: `Bearer ${await requestToken(app)}`, "content-type": "application/json" },
    body: '{"status":"PUBLISHED"}',
  });
  expect(published.status).toBe(200);
  // The first attempt is refused because the form is no longer the one on the screen. The dialog
  // then shows the new one, and the second attempt goes through.
  await dialog().getByRole("button", { name: "Start", exact: true }).click();
  await page.getByText("The form has changed since you opened it.").waitFor();
  await dialog().getByText("Note", { exact: true }).waitFor();
  expect(await textbox("Workshop").inputValue()).toBe("W-8");

  await dialog().getByRole("button", { name: "Start", exact: true }).click();
  const started = page.getByText("Instance started with id:");
  // Takes what follows `id:` up to the next space, so `Instance started with id: 42` gives `42`.
  const id = /id: *(\S+)/.exec(await started.innerText())?.[1];
  const instance = await ask(
    page,
    `/workflow-history/v1/historic-process-instances/${id}?includeProcessVariables=true`,
  );
  // A sub-process can repeat for each row, so also for none.
  expect(instance.variables).toContainEqual(expect.objectContaining({ name: "parts", value: [] }));
  // The columns of a table are no fields of their own.
  expect(JSON.stringify(instance)).not.toContain("parts.part");
  await page.getByRole("tab", { name: "Process Tasks" }).click();
  // Empties the filter, in which an earlier test has entered its own instance.
  await page.getByLabel("Instance ID").fill("");
  await page.keyboard.press("Enter");
  // The date was left empty, yet the step that names it in its title has to be reached.
  await row(page, "Repair until").waitFor();
}, 120_000);
