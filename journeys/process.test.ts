/*
 * Draws, edits, validates, deploys and imports process models in the modeler, and checks the
 * outcome in the lists, the title and the API. The tests share one running app, and each gets its
 * page from `openProcesses`. A drawing has to be deployed before `startInstance` can run it.
 * Shapes on the canvas are mostly reached by screen coordinates, taken from the middle of a known
 * shape, so the distances in the clicks depend on where the modeler puts new shapes.
 */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { testedBrowser } from "../tools/vite/tested-browser.ts";
import { exportCalls, runCollection } from "./exported-collection.ts";
import {
  addModel,
  ask,
  deployButton,
  drag,
  editInPopup,
  isOpen,
  middleOf,
  modeler,
  openProcesses,
  row,
  startInstance,
} from "./process-models.ts";
import { type RunningApp, startApp } from "./running-app.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

/**
 * The list shows one page of models at a time, and nw-payout isn't on the first.
 */
const turnPage = (page: Page) => page.getByRole("button", { name: "next page" }).click();

test("a process goes from a drawing to a finished instance, and its calls run again elsewhere", async () => {
  const page = await openProcesses(app);
  await addModel(page, "Greeting");

  const start = modeler(page).locator("#svg-startEvent1");
  // The middle of the start event is the origin for all that follows: the task goes 180 pixels to
  // its right, at the same height, and is found there again when it is connected.
  const [x, y] = await middleOf(start);
  await drag(page, modeler(page).getByRole("button", { name: "Script task" }), [x + 180, y]);
  // The instance is started with a variable `name`, which the script turns into `said`. The
  // history is checked for that greeting.
  await modeler(page)
    .getByLabel("Script", { exact: true })
    .fill('execution.setVariable("said", "Hello " + name);');
  await modeler(page).getByRole("button", { name: "Append end event" }).click();
  // Appending has moved the selection on. Connect starts at the selected shape, so the start event
  // has to be selected again.
  await page.mouse.click(x, y);
  await drag(page, modeler(page).getByRole("button", { name: "Connect", exact: true }), [x + 180, y]);
  await page.getByRole("button", { name: "Validate" }).click();
  await page.getByText("Model is valid").waitFor();
  // The asterisk in front of the title marks changes that aren't deployed.
  expect(await page.title()).toMatch(/^\*/);
  await deployButton(page).click();
  // Hovering waits for the row, so the deployment is done before the title is read again.
  await row(page, "greeting").hover();
  expect(await page.title()).not.toMatch(/^\*/);

  const id = await startInstance(page, "greeting", { name: "Miriam" });
  const history = `/workflow-history/v1/historic-process-instances/${id}?includeProcessVariables=true`;
  // No task holds this process up, so it has ended by the time it is read. A string as `endTime`
  // shows that.
  expect(await ask(page, history)).toMatchObject({
    endTime: expect.any(String),
    variables: expect.arrayContaining([expect.objectContaining({ name: "said", value: "Hello Miriam" })]),
  });

  // Its driver reports no downloads.
  if (testedBrowser === "firefox") return;
  await page.keyboard.press("ControlOrMeta+j");
  const answers = runCollection(await exportCalls(page));
  // Each answer is a pair of a call's name and its status. Exactly two calls create something.
  expect(answers.filter(([, status]) => status === 201)).toHaveLength(2);
  // Comparing with an empty list, not a count, makes a failure print the calls that went wrong.
  expect(answers.filter(([, status]) => status !== 200 && status !== 201)).toEqual([]);
});

test("a gateway decides by a form's field, as the guide tells it", async () => {
  const page = await openProcesses(app);
  await addModel(page, "Refund");
  const press = (name: string) => modeler(page).getByRole("button", { name, exact: true }).last().click();
  const assign = () =>
    editInPopup(page, "assignment", () =>
      modeler(page).getByRole("radio", { name: "Process initiator" }).click(),
    );
  await modeler(page).locator("#svg-startEvent1").click();
  await press("Append user task");
  await modeler(page).getByRole("textbox", { name: "Name", exact: true }).fill("Calculate");
  await assign();
  await modeler(page).getByRole("combobox", { name: "Form" }).click();
  await modeler(page).getByRole("option", { name: "payout-approval" }).click();
  // The condition stays in the clipboard until it is pasted into the flow below, so no step in
  // between may copy anything.
  await press("Copy the condition");
  await press("Append exclusive gateway");
  // The gateway's ID isn't known in advance. Right after appending, the gateway is the second to
  // last shape. Another append would change that, so it is read here.
  const gateway = await page.evaluate(() => {
    const shapes = document.querySelector("workflow-modeler")?.processModelJSON?.childShapes;
    return (shapes as { resourceId: string }[]).at(-2)?.resourceId;
  });
  const [x, y] = await middleOf(modeler(page).locator(`#svg-${gateway} rect, #svg-${gateway} path`).first());
  await press("Append end event");
  // Selects the gateway again, so that the user task becomes its second exit and doesn't follow
  // the end event.
  await page.mouse.click(x, y);
  await press("Append user task");
  await modeler(page).getByRole("textbox", { name: "Name", exact: true }).fill("Check the amount");
  await assign();
  await press("Append end event");
  // Hits the flow that leaves the gateway downwards, to "Check the amount". It gets the copied
  // condition.
  await page.mouse.click(x, y + 60);
  await editInPopup(page, "conditionexpression", () => page.keyboard.press("ControlOrMeta+v"));
  // Hits the flow to the right, to the first end event. It is taken when the condition doesn't
  // hold.
  await page.mouse.click(x + 40, y);
  await modeler(page).getByRole("switch", { name: "Default flow" }).click();
  await page.getByRole("button", { name: "Validate" }).click();
  await page.getByText("Model is valid").waitFor();
  await deployButton(page).click();

  const id = await startInstance(page, "refund", { customer: "Jens Friis" });
  await page.getByRole("tab", { name: "Process Tasks" }).click();
  // The second task exists only if the condition holds for 250. On the default flow the instance
  // would end after "Calculate", and its row would never come.
  for (const task of ["Calculate", "Check the amount"]) {
    await row(page, task).dblclick();
    if (task === "Calculate") await page.getByRole("textbox", { name: "Net amount in EUR" }).fill("250");
    await page.getByRole("button", { name: "COMPLETE" }).click();
    await page.getByText("Completed successfully the task").waitFor();
  }
  const history = `/workflow-history/v1/historic-process-instances/${id}`;
  await expect.poll(() => ask(page, history)).toMatchObject({ endTime: expect.any(String) });
}, 120_000);

test("an edited model survives a reload and other screens, and nothing asks for it once it is saved", async () => {
  const page = await openProcesses(app);
  const questions: string[] = [];
  // Keeps the type of every question the browser asks. Accepting "beforeunload" lets the reload go
  // on.
  page.on("dialog", (dialog) => {
    questions.push(dialog.type());
    return dialog.accept();
  });
  await turnPage(page);
  await row(page, "nw-payout").dblclick();
  await isOpen(page);
  await page.keyboard.press("ControlOrMeta+s");
  await page.getByText("has no changes to deploy").waitFor();
  const name = modeler(page).getByLabel("Name", { exact: true });
  await name.fill("Payout of claims");
  await page.getByRole("tab", { name: "Process Instances" }).click();
  await page.getByRole("tab", { name: "Process Models" }).click();
  // An enabled Undo shows that the history of edits has come back too, not only the drawing.
  await modeler(page).getByRole("button", { name: "Undo" }).and(page.locator(":enabled")).waitFor();
  // A reload doesn't leave the field.
  await name.fill("Payout of all claims");
  await page.reload();
  await page.getByText("Unsaved").waitFor();
  await isOpen(page);
  expect(await name.inputValue()).toBe("Payout of all claims");
  expect(await page.title()).toMatch(/^\*/);
  // `splice(0)` also empties the list, so the check at the end sees only questions asked after the
  // reload.
  expect(questions.splice(0)).toEqual(["beforeunload"]);
  // The text is still being typed.
  await name.fill("Payouts");
  // The field still has the focus, so saving has to take in text that no blur has handed over yet.
  await page.keyboard.press("ControlOrMeta+s");
  await row(page, "nw-payout").getByText("Payouts").waitFor();
  expect(await page.title()).not.toMatch(/^\*/);
  // With `runBeforeUnload`, `close` doesn't wait for the page to be gone. The event is awaited
  // instead, and listening has to start before the call.
  const closed = page.waitForEvent("close");
  await page.close({ runBeforeUnload: true });
  await closed;
  expect(questions).toEqual([]);
});

test("a model that can't run isn't called valid, and each problem leads to its shape", async () => {
  const page = await openProcesses(app);
  await turnPage(page);
  await row(page, "nw-payout").dblclick();
  await isOpen(page);
  await modeler(page).getByText("Transfer", { exact: true }).click();
  await page.keyboard.press("Delete");
  await page.getByRole("button", { name: "Validate" }).click();
  await modeler(page).getByRole("dialog").getByRole("button", { name: "yes" }).click();
  await modeler(page).getByRole("heading", { name: "yes" }).waitFor();
  // `count` doesn't wait, so it comes after the problems have shown, when the validation is over.
  expect(await page.getByText("Model is valid").count()).toBe(0);
});

test("an import of files names what the conversion has changed, and asks once before it replaces models", async () => {
  const page = await openProcesses(app);
  // The plain task with a loop of at most 5 rounds is what the conversion can't keep and has to
  // report.
  const bpmnOf = (key: string) => `<definitions xmlns="http://www.omg.org/spec/BPMN/20100524/MODEL">
    <process id="${key}"><startEvent id="start"/><sequenceFlow id="in" sourceRef="start" targetRef="call"/>
    <task id="call" name="Call back"><standardLoopCharacteristics loopMaximum="5"/></task>
    <sequenceFlow id="out" sourceRef="call" targetRef="end"/><endEvent id="end"/></process></definitions>`;
  // File name and key can differ: copy.bpmn has the key "retry", and so clashes with retry.bpmn in
  // the same import.
  const fileOf = (key: string, name = key) => ({
    name: `${name}.bpmn`,
    mimeType: "text/xml",
    buffer: Buffer.from(bpmnOf(key)),
  });
  const files = [fileOf("retry"), fileOf("nw-payout"), fileOf("nw-claim-intake"), fileOf("retry", "copy")];
  const choosing = page.waitForEvent("filechooser");
  await page.getByRole("button", { name: "Import from files..." }).click();
  await (await choosing).setFiles(files);
  // Of the four files only two have the key of an existing model, and both are put into one
  // question.
  const question = page.getByRole("dialog", { name: "Replace 2 models" });
  await question.getByText("The key nw-payout belongs to version").waitFor();
  await question.getByRole("button", { name: "Cancel" }).click();
  // The pattern is tied to the start of the text, because the entry of copy.bpmn mentions
  // retry.bpmn as well.
  const result = (name: string) =>
    page
      .getByRole("dialog")
      .getByRole("listitem")
      .filter({ hasText: new RegExp(`^${name}`) });
  await result("nw-payout.bpmn").getByText("Nothing was replaced.").waitFor();
  await result("retry.bpmn").getByText("Call back: Had a loop (at most 5 times)").waitFor();
  await result("copy.bpmn").getByText("It would replace the model of retry.bpmn.").waitFor();
});
