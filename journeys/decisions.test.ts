/*
 * Builds, edits, imports and test-runs decision models in a browser. The tests share one page and
 * one app and run in order, so each has to end with the list of decision models in view: testRun
 * closes its result with Escape, and tests that only edit discard their changes. A deployed model
 * stays for the tests after it.
 */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openProcesses, row } from "./process-models.ts";
import { type RunningApp, startApp } from "./running-app.ts";

let app: RunningApp;
let page: Page;

beforeAll(async () => {
  app = await startApp();
  page = await openProcesses(app);
  await page.getByRole("tab", { name: "Decision Models" }).click();
});
afterAll(() => app.stop());

const modeler = () => page.locator("decision-modeler");
/**
 * Several buttons can carry the same name at once; the first in document order is pressed.
 */
const press = (name: string) => page.getByRole("button", { name, exact: true }).first().click();

/** Types texts, and presses the keys that stand in braces. */
async function keys(sequence: string): Promise<void> {
  // "nordwind{Tab}Age band" gives three matches: typed text, the key Tab, and typed text again.
  // The group is filled only for braces, which tells the two apart. An opening brace can't be
  // typed as text this way.
  for (const [part, key] of sequence.matchAll(/\{(.+?)\}|[^{]+/g)) {
    await (key ? page.keyboard.press(key) : page.keyboard.type(part));
  }
}

/** The text of a test run's result. */
async function testRun(key: string, inputs: Record<string, string>): Promise<string> {
  await row(page, key).hover();
  await row(page, key).getByRole("button", { name: "Test" }).click();
  for (const [name, value] of Object.entries(inputs)) await page.getByLabel(`Value of ${name}`).fill(value);
  await page.keyboard.press("Enter");
  const result = page.getByRole("region", { name: "Result" });
  await result.getByRole("heading").waitFor();
  const text = await result.innerText();
  // Closes the result, so that the rows can be reached by the next step.
  await page.keyboard.press("Escape");
  return text;
}

test("a table is built by keyboard, tested, and tested again with another hit policy", async () => {
  await press("Add new decision table");
  await press("Validate");
  await page.getByText("Missing key (").waitFor();

  // From here on the focus moves by keyboard alone, so a field added to or taken from the tab
  // order shifts all later input.
  await modeler().getByLabel("Namespace").focus();
  await keys("nordwind{Tab}Age band{Tab}age-band{Tab}{Tab}{Tab}");
  await keys("{Tab}{Tab}{Enter}{Enter}Age{Tab}age{Tab}n{Tab}{Tab}{Tab}{Tab}{Enter}");
  await keys(
    "{Tab}{Space}{Enter}Band{Tab}band{Tab}{Tab}young{Enter}adult{Enter}old{Enter}{ControlOrMeta+Enter}",
  );
  // The rules become: below 18 young, up to 65 adult, and "-" for old, which matches whatever the
  // age is. "y" and "ad" are the beginnings of values entered above.
  await keys("{Tab}{ArrowRight}<{Tab}18{Tab}y{Enter}");
  await keys("{Home}{ArrowLeft}{Enter}{ArrowDown}{Enter}{ArrowRight}<={Tab}65{Tab}ad{Enter}");
  // The last cell is still being edited when the table is deployed.
  await keys("{Home}{ArrowLeft}{Enter}{ArrowDown}{Enter}{ArrowRight}{Tab}-{Tab}old{ControlOrMeta+s}");
  // 80 is neither below 18 nor at most 65, so only the third rule is left.
  expect(await testRun("age-band", { age: "80" })).toMatch(/band\s+string\s+old/);

  await row(page, "age-band").dblclick();
  await modeler().getByLabel("Hit policy").click();
  await modeler().getByRole("option", { name: "Unique" }).click();
  await page.getByRole("tab", { name: "Process Models" }).click();
  // Leaving with unsaved changes asks first. Cancel stays in the table, so the new hit policy can
  // still be deployed.
  await page.getByRole("dialog", { name: "Discard changes" }).getByRole("button", { name: "Cancel" }).click();
  await press("Deploy");
  // 40 is at most 65 and also meets "-", so rules 2 and 3 both match, which Unique forbids.
  expect(await testRun("age-band", { age: "40" })).toContain("the rules 2, 3 match");
});

test("correcting a number in a table keeps its decimal sign, although the region has another", async () => {
  await row(page, "nw-claim-routing").dblclick();
  const cells = modeler().getByRole("gridcell");
  await cells.nth(3).click();
  // The comma is this region's decimal sign, and the cell then holds 1.125. Opening it again keeps
  // the text: Backspace leaves 1.12, and 6 makes it 1.126.
  await keys("1,125{Enter}");
  await cells.nth(3).dblclick();
  await keys("{Backspace}6{Enter}");
  expect(await cells.nth(3).innerText()).toBe("1.126");
  // The first button asks and the second confirms. The next test opens the same table and needs it
  // without this change.
  await press("Discard changes");
  await press("Discard");
});

test("a file that can't be imported leaves the open table untouched", async () => {
  await row(page, "nw-claim-routing").dblclick();
  await modeler().getByRole("button", { name: "Import" }).click();
  // The result is serialized on its way out of the browser, so "before" is a copy that later
  // changes to the element can't reach.
  const read = () => modeler().evaluate((element) => Reflect.get(element, "decisionModel"));
  const before = await read();
  // The first parameter is the decision's attributes as raw text, so an empty one yields a
  // decision without an id.
  const file = (decision: string, policy: string) =>
    `<definitions xmlns="https://www.omg.org/spec/DMN/20191111/MODEL/"><decision ${decision}>
      <decisionTable hitPolicy="${policy}"><input/><output/></decisionTable></decision></definitions>`;
  const upload = (xml: string) =>
    modeler()
      .locator("input[type=file]")
      .setInputFiles({ name: "table.dmn", mimeType: "text/xml", buffer: Buffer.from(xml) });
  // Each file has one flaw: XML that breaks off, an unknown hit policy, or no id to take the key
  // from.
  for (const [xml, message] of [
    ["<definitions", "The XML is broken"],
    [file('id="a"', "BEST"), "Rule hit policy in the imported model is not supported"],
    [file("", "FIRST"), "Key is not available in the imported model"],
  ] as const) {
    await upload(xml);
    await modeler().getByText(message).waitFor();
  }
  expect(await read()).toEqual(before);

  // With both flaws mended the same file is accepted, so the refusals above came from the flaws
  // and not from the rest of the file.
  await upload(file('id="a"', "FIRST"));
  await press("Discard changes");
  await press("Discard");
});

test("a diagram runs the decisions that its output needs, also after passing through its modeler", async () => {
  const claim = { netAmount: "400", earlierClaims: "3", policyMonths: "2" };
  expect(await testRun("nw-claim-triage", claim)).toContain("Investigation");
  await row(page, "nw-claim-triage").dblclick();
  // Deploying before the diagram is drawn could send something other than the loaded model.
  await page.locator("drd-modeler").getByText("Fraud risk", { exact: true }).waitFor();
  await press("Deploy");
  // Nothing was edited, so the deployed diagram is what the modeler made of the loaded one. Only
  // policyMonths differs from the first run, 24 instead of 2, and that alone changes the answer.
  expect(await testRun("nw-claim-triage", { ...claim, policyMonths: "24" })).toContain("Claims desk");
});
