/*
 * Plays two users in separate pages against one app and checks that neither loses work to the
 * other. The table of editors feeds a single parameterized test: both pages open the record, each
 * makes its edit and saves in turn, and a newly loaded page must show both edits. The tests after
 * it cover what a table can't: a real conflict, a file sent twice, a cut upload, a new version
 * during an edit and a renamed search. Their common pattern is that both pages load their state
 * before either writes, so the second writer always works from an outdated copy.
 */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { cutConnection, failNext, loseResponse } from "./failures.ts";
import { type RunningApp, startApp } from "./running-app.ts";
import { openAdmin, openPerspective } from "./screens.ts";

/*
 * Two people have one record open in its editor, and each changes something else: what the first has stored must survive
 * the second's save. Every editor that writes a stored record back has a row in `editors`; see `Editor` for its members.
 */

interface Edit {
  /**
   * Changes the field without saving. The test saves afterwards, so that it can wait for the
   * answer of the service.
   */
  make(page: Page): Promise<void>;
  /** Waits until the editor, opened again, shows the edit. */
  isKept(page: Page): Promise<void>;
}

/**
 * One row of the table. `open` is run on both pages and once more for the final check, so it has
 * to work both before and after the edits and mustn't depend on a value they change.
 */
interface Editor {
  name: string;
  /** Opens the record in its editor, from the first screen after sign-in. */
  open(page: Page): Promise<void>;
  /** The first and the second person's. `fill` makes one of a field's label and a text. */
  edits: [Edit, Edit];
  /** By default, presses "Save". The test waits until the service has answered the change. */
  save?(page: Page): Promise<void>;
  /** By default, someone who administers nothing. The sign-in page offers few people. */
  second?: string;
}

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).last();
const tab = (page: Page, name: string) => page.getByRole("tab", { name, exact: true });
/**
 * Takes the last dialog in the document, for the case that one lies over another.
 */
const dialog = (page: Page) => page.getByRole("dialog").last();

/**
 * A label is matched at its start and up to a word boundary, so "Net amount" also finds a field
 * named "Net amount" with a unit behind it, while "Name" doesn't find "Names". Number inputs have
 * the role "spinbutton", hence the second locator. The label becomes part of a regular expression
 * unescaped, so it must not contain special characters.
 */
const fieldOf = (page: Page, label: string) =>
  page
    .getByRole("textbox", { name: new RegExp(`^${label}\\b`) })
    .or(page.getByRole("spinbutton", { name: new RegExp(`^${label}\\b`) }))
    .last();

/**
 * Reading is polled, because a reopened editor can show its field before the stored value has
 * arrived.
 */
const fill = (label: string, text: string): Edit => ({
  make: (page) => fieldOf(page, label).fill(text),
  isKept: (page) => expect.poll(() => fieldOf(page, label).inputValue()).toBe(text),
});

/** Replaces a part of a value that is shown as JSON. */
const editJson = (part: string, replacement: string): Edit => ({
  // Reads the current text and replaces the first occurrence of the part. If the part isn't there,
  // the text stays as it is and `isKept` fails later.
  make: async (page) =>
    fieldOf(page, "Value").fill((await fieldOf(page, "Value").inputValue()).replace(part, replacement)),
  isKept: (page) => expect.poll(() => fieldOf(page, "Value").inputValue()).toContain(replacement),
});

/** Opens the editor of a list's entry. */
async function editRow(page: Page, text: string): Promise<void> {
  // The pointer is put on the row before its "Edit" button is looked for. Of several such rows the
  // first is taken.
  await page.getByRole("row").filter({ hasText: text }).first().hover();
  await button(page, "Edit").click();
  await dialog(page).waitFor();
}

async function editEstimate(page: Page): Promise<void> {
  // Each double click opens a folder inside the one before, so the names have to stay in this
  // order. The last match is used, since a name can occur more than once on the page.
  for (const folder of ["Claims", "2025", "Motor", "KFZ-2025-04038"])
    await page.getByText(folder, { exact: true }).last().dblclick();
  await page.getByText("Repair estimate Garage.pdf").click();
  await button(page, "Edit").click();
  // The fields of the form come after the click on "Edit", so callers could otherwise type into a
  // form that isn't there yet.
  await page.getByLabel(/^Net amount/).waitFor();
}

async function openType(page: Page): Promise<void> {
  await tab(page, "Types").click();
  await page.getByRole("grid", { name: "Types" }).getByText("nw_estimate").dblclick();
}

/**
 * The two edits of a row touch different fields, or different parts of one value. That way both
 * can be kept without a question to the second person.
 */
const editors: Editor[] = [
  {
    name: "an object's properties",
    open: editEstimate,
    edits: [fill("Mileage", "5"), fill("Description", "Checked")],
  },
  {
    name: "a type",
    open: openType,
    edits: [fill("Display name", "Estimates"), fill("Description", "Of garages")],
  },
  {
    name: "an attribute of a type",
    // Goes one level deeper than the row above: the attribute is a part of the type's record, so
    // two edits of one attribute have to be merged inside it.
    async open(page) {
      await openType(page);
      await tab(page, "Attributes").click();
      await page.getByRole("row", { name: /^mileage/ }).dblclick();
      await dialog(page).waitFor();
    },
    edits: [fill("Display name", "Odometer"), fill("Default value", "12")],
  },
  {
    name: "a retention policy",
    async open(page) {
      await openPerspective(page, "Retention");
      await editRow(page, "Supplier invoices");
    },
    edits: [fill("Mandate", "Tax code"), fill("Scope", "Invoices")],
  },
  {
    name: "a group",
    // This record is opened through the administration, so the row names a second person of its
    // own instead of the default, who administers nothing.
    async open(page) {
      await openAdmin(page);
      await editRow(page, "Claims");
    },
    edits: [fill("Name", "Claims handlers"), fill("Description", "Of all branches")],
    second: "Miriam Keller",
  },
  {
    name: "a branding",
    async open(page) {
      await openPerspective(page, "Signature");
      await tab(page, "Brandings").click();
      await editRow(page, "Nordwind Partner Sign");
    },
    edits: [fill("E-mail alias", "Partners"), fill("Help link", "https://help.example/")],
  },
  {
    name: "the configuration of an instance's tasks",
    // The configuration belongs to a task inside a model, so the model has to be chosen before the
    // task can be found.
    async open(page) {
      await openPerspective(page, "Process");
      await tab(page, "Process Tasks").click();
      await page.getByRole("combobox", { name: "Model" }).click();
      await page.getByRole("option", { name: "Claim intake" }).click();
      await page.getByText("Approve payout").first().dblclick();
      await button(page, "Configure").click();
      await dialog(page).waitFor();
    },
    edits: [fill("Payload variable", "payout"), fill("Communication ID", "letter-7")],
  },
  {
    name: "a markup",
    async open(page) {
      await page.getByText("Contracts", { exact: true }).dblclick();
      await page.getByText("Workshop agreement version 2.pdf").dblclick();
      await button(page, "Markup tools").click();
      // Picks the first drawn shape of a markup and leaves out the elements of the class for
      // targets. The form with the title appears once a markup is selected.
      await page.locator(".qv-ny-markups > g > :not(.qv-ny-markup-target)").first().click();
      await fieldOf(page, "Title").waitFor();
    },
    edits: [fill("Title", "Hourly rate"), fill("Link", "https://rates.example/")],
    // The button has another name than "Save" here, so the row brings its own way to save, and it
    // also waits for the message.
    async save(page) {
      await button(page, "Save markups").click();
      await page.getByText("Markups saved").waitFor();
    },
  },
  {
    name: "a JSON variable of a running instance",
    // Both people edit the same variable, whose value is a single JSON text. One changes the
    // remark and the other a number, so keeping both takes a merge inside the value and not merely
    // between fields.
    async open(page) {
      await openPerspective(page, "Process");
      await tab(page, "Process Instances").click();
      await page.getByText("Invoice 55117").click();
      await tab(page, "Variables").click();
      await button(page, "Change decisionData").click();
      await dialog(page).waitFor();
    },
    edits: [editJson('"remark": ""', '"remark": "Paid twice"'), editJson('"4711"', '"4712"')],
  },
];

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

/** The service has answered a change. */
const isAnswered = (page: Page) =>
  page.waitForResponse((answer) => /^(POST|PUT|PATCH)$/.test(answer.request().method()) && answer.ok());

test.each(editors)("$name: each keeps what the other has changed", { timeout: 120_000 }, async (editor) => {
  // A row without `second` gets the default person, and one without `save` gets the button "Save"
  // further down.
  const { open, edits, save, second = "Amara Okafor" } = editor;
  const first = await app.signIn();
  const windows = [first, await app.signIn(second)];
  // Both editors are open before the first save. If the second were opened later, it would start
  // from the changed record and the test would prove nothing.
  await Promise.all(windows.map(open));
  for (const [index, page] of windows.entries()) {
    await edits[index]?.make(page);
    // The wait for the answer starts before the click, so a quick answer isn't missed. Because the
    // loop is sequential, the second person saves after the first one's change has been accepted.
    await Promise.all([isAnswered(page), save ? save(page) : button(page, "Save").click()]);
  }
  // A full load drops what the page still has in memory, and the editor is then filled from the
  // service.
  await first.goto(app.address);
  await open(first);
  for (const edit of edits) await edit.isKept(first);
});

test("who changes the same as another is asked, and may replace it", async () => {
  const [first, second] = [await app.signIn(), await app.signIn("Amara Okafor")];
  // Both forms are filled with the same stored amount before either person saves, which makes the
  // second save a conflict.
  for (const page of [first, second]) await editEstimate(page);
  await fieldOf(first, "Net amount").fill("1111");
  await button(first, "Save").click();
  await first.getByText("Saved Repair estimate Garage.pdf.").waitFor();

  await fieldOf(second, "Net amount").fill("2222");
  // The name is changed by this person alone. It is there to show that an edit without a conflict
  // goes through together with the disputed one.
  await fieldOf(second, "Name").fill("Estimate.pdf");
  await button(second, "Save").click();
  // The question names the field, then the stored value, then the person's own: 1111 from the
  // first save against 2222.
  await dialog(second).getByRole("row", { name: "Net amount 1111 2222" }).waitFor();
  await button(second, "Replace").click();
  // The message carries the new name, so the save has taken the undisputed change as well.
  await second.getByText("Saved Estimate.pdf.").waitFor();
  await second
    .locator("[data-region=details]")
    .getByText(/^2\D222/)
    .waitFor();
});

test("a file that somebody else has sent for signature isn't sent again", async () => {
  const windows = [await app.signIn(), await app.signIn("Amara Okafor")];
  // Both pages are brought to the point just before sending, so neither has seen a request of the
  // other.
  for (const page of windows) {
    await page.getByText("Internal", { exact: true }).dblclick();
    await page.getByText("Audit report.pdf").click({ button: "right" });
    await page.getByRole("menuitem", { name: "Signature" }).click();
    await page.getByText("Send a request to the signers").click();
    await fieldOf(page, "E-mail").fill("ann@x.example");
  }
  // The second round starts once the first person's request shows "Invited". The second person
  // sees the same state, but with the message that nothing was sent.
  for (const page of windows) {
    await button(page, "Upload and send").click();
    await page.getByText("Invited").waitFor();
  }
  await windows[1]?.getByText("Nothing was sent").waitFor();
});

test("an upload that was cut isn't taken for a colleague's file, nor does her new version end one's edit", {
  timeout: 120_000,
}, async () => {
  const [first, second] = [await app.signIn(), await app.signIn("Amara Okafor")];
  // The exact text keeps "scan.txt" or "Audit report.pdf" apart from longer names that contain it.
  const row = (page: Page, name: string) =>
    page.getByRole("grid", { name: "Objects" }).getByText(name, { exact: true });
  for (const page of [first, second]) {
    await row(page, "Internal").dblclick();
    await row(page, "Audit report.pdf").waitFor();
  }
  // Both people create a file of the same name with different content, so the name alone can't
  // tell whose file is in the folder.
  const create = async (page: Page, text: string) => {
    const file = { name: "scan.txt", mimeType: "text/plain", buffer: Buffer.from(text) };
    await button(page, "New document").click();
    await page.locator("input[type=file]").setInputFiles(file);
    await button(page, "Create").click();
  };
  // The connection is cut for the first creating call, and the colleague's file of the same name
  // is stored before the second attempt. That attempt finds a "scan.txt" which isn't its own.
  await failNext(second, /^POST .*\/cms\//, cutConnection);
  await create(second, "mine");
  await second.getByRole("alert").getByText("Network Error").waitFor();
  await create(first, "hers");
  await first.getByText("Created scan.txt.").waitFor();
  // The dialog has closed if the failure came late; the tray opens it again.
  const tryAgain = button(second, "Try again");
  // Either button may appear, depending on when the failure came. `isVisible` on the next line
  // doesn't wait, so one of them has to be there before it is asked.
  await tryAgain.or(button(second, "Create")).waitFor();
  if (await tryAgain.isVisible()) await tryAgain.click();
  await button(second, "Create").click();
  await second.getByText("Created scan.txt.").waitFor();
  // Two entries mean that both files exist. If the repeated upload had taken the colleague's file
  // for its own, the count would stay at 1.
  await expect.poll(() => row(second, "scan.txt").count()).toBe(2);

  await row(second, "Audit report.pdf").click();
  await button(second, "Edit").click();
  await fieldOf(second, "Description").fill("Final");
  // The other page has its edit open and unsaved while this one creates a new version under a new
  // name.
  await row(first, "Audit report.pdf").click();
  await tab(first, "Versions").click();
  await button(first, "New version").click();
  await fieldOf(first, "Name").fill("Audit.pdf");
  const file = { name: "a.txt", mimeType: "text/plain", buffer: Buffer.from("a") };
  await first.locator("input[type=file]").setInputFiles(file);
  await button(first, "Create").click();
  await first.getByText("has a new version.").waitFor();
  await button(second, "Save").click();
  // The message names "Audit.pdf", the name given with the new version, although the form was
  // opened while the document was still "Audit report.pdf".
  await second.getByText("Saved Audit.pdf.").waitFor();
});

test("a search that somebody else has renamed keeps its name, and a rename whose answer was lost can be repeated", {
  timeout: 120_000,
}, async () => {
  const [first, second] = [await app.signIn(), await app.signIn("Amara Okafor")];
  for (const page of [first, second]) await tab(page, "Search").click();
  await first.getByLabel("Value of Name").fill("estimate");
  await button(first, "Save").click();
  await dialog(first).getByLabel("Name").fill("Estimates");
  await button(first, "Save").click();
  await first.getByText("Estimates is saved.").waitFor();

  await button(second, "Open").click();
  // The name of the row is looked up again at each use, and the expression accepts further text
  // after "Estimates", such as that of other cells.
  const saved = dialog(second).getByRole("row", { name: /^Estimates/ });
  await saved.hover();
  await saved.getByRole("button", { name: "Rename" }).click();
  await dialog(second).getByLabel("Name").fill("All estimates");
  // The change reaches the service but its answer is lost, so the page reports an error for a
  // rename that has been carried out.
  await failNext(second, /^PATCH/, loseResponse);
  await button(second, "Rename").click();
  await second.getByRole("alert").getByText("Network Error").waitFor();
  // The repeated rename asks for a name that the search already has, and it has to end like a
  // first one.
  await button(second, "Rename").click();
  await dialog(second).getByRole("row", { name: "All estimates" }).waitFor();

  await button(first, "Save").click();
  await dialog(first).waitFor();
  // The name in the dialog is left untouched. The message below has the colleague's name, so
  // saving from the page that opened the search as "Estimates" doesn't bring the old name back.
  await button(first, "Save").click();
  await first.getByText("All estimates is saved.").waitFor();
});
