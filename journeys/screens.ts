/*
 * Holds recipes that bring a signed-in page to one named screen, together with the navigation
 * helpers they share. A recipe takes a page that shows the first screen after sign-in, clicks and
 * types its way onward, and leaves the page open where it ends. Many finish by waiting for
 * something that shows the content has arrived, while some finish with their last click. The
 * module keeps no state: it is all in the page and the app behind it, and no recipe finds its own
 * way back to the first screen. A locator that fits several elements makes its action throw, which
 * is why names are so often scoped, made exact, or cut down with first().
 */
import type { Page } from "playwright-core";
import { chooseSource, connectDestination } from "./migration-steps.ts";

/**
 * The promise of open resolves after the recipe's last action or wait, and rejects if a step finds
 * no element in time. Names have to stay distinct, and some differ by one letter: case-model is an
 * opened model, case-models the list of them.
 */
export interface Screen {
  /** Name of its picture. */
  name: string;
  /** Navigates to it from the first screen after sign-in. */
  open(page: Page): Promise<void>;
}

/**
 * Looks in the rail alone, as a tab or button elsewhere may carry the same word. The name matches
 * as a part and in any case. It resolves with the click and does not wait for the perspective, so
 * callers wait for something in it themselves.
 */
export const openPerspective = (page: Page, name: string): Promise<void> =>
  page.locator("[data-region=rail]").getByRole("button", { name }).click();

/**
 * Waiting for the Groups grid matters to callers that go on with a page-wide lookup, such as the
 * second row in admin-groups. Without it, that lookup could hit a row of the list that is being
 * left.
 */
export async function openAdmin(page: Page): Promise<void> {
  await openPerspective(page, "Admin");
  await page.getByRole("grid", { name: "Groups" }).waitFor();
}

/** Chooses a file in the open dialog of the View perspective. */
export async function pickDocument(page: Page, name: string): Promise<void> {
  // Narrowing the list first brings the wanted file into view even when the folder is long. The
  // typed name does not count as text of the dialog, so the next lookup finds the file and not
  // this field.
  await page.getByRole("dialog").getByLabel("Name contains").fill(name);
  await page.getByRole("dialog").getByText(name).dblclick();
}

/**
 * Returns right after the double click, before the task has loaded. Both recipes that use it go on
 * with an element of the opened task, which does the waiting.
 */
async function openCaptureTask(page: Page): Promise<void> {
  await openPerspective(page, "Capture");
  await page.getByRole("tab", { name: "Capture Tasks" }).click();
  await page.getByText("Towing invoice").dblclick();
}

/**
 * The button name is exact, but the tab name matches as a part, so it has to fit a single tab.
 * "Process History" is specific enough where "Process" would not be.
 */
async function openProcessTab(page: Page, name: string): Promise<void> {
  await page.getByRole("button", { name: "Process", exact: true }).click();
  await page.getByRole("tab", { name }).click();
}

/**
 * Takes the full tab title, such as "Case Instances", and returns without waiting for the rows of
 * the list.
 */
async function openCaseTab(page: Page, name: string): Promise<void> {
  await openPerspective(page, "Case");
  await page.getByRole("tab", { name }).click();
}

/**
 * Exact, since the match would otherwise accept any text that contains the word. The next click
 * waits by itself until the folder's files are listed.
 */
const openInternalFolder = (page: Page): Promise<void> =>
  page.getByText("Internal", { exact: true }).dblclick();

/**
 * The button bears the name of the person whom signIn takes by default, so recipes that come
 * through here count on that sign-in.
 */
async function openUserPanel(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Miriam Keller" }).click();
  await page.getByRole("region", { name: "Roles" }).waitFor();
}

/**
 * Some entries are spread from a small table or list and yield two or four screens with the same
 * steps. A new entry has to start from the first screen, not from where the entry above it ends.
 */
export const screens: Screen[] = [
  {
    name: "library",
    // Already the first screen, so there is nothing to click. The word is also part of longer
    // names, such as "Claims statistics.csv", hence first().
    open: (page) => page.getByText("Claims").first().waitFor(),
  },
  {
    name: "search",
    async open(page) {
      await page.getByRole("tab", { name: "Search" }).click();
      await page.getByLabel("Value of Name").fill("O'Brien");
      // The key goes to whatever has the focus, and fill has just put it in the value field.
      // Another step in between could send Enter elsewhere.
      await page.keyboard.press("Enter");
      await page.getByText("Notice of claim O'Brien.pdf").first().waitFor();
    },
  },
  {
    name: "library-details",
    async open(page) {
      await openInternalFolder(page);
      // A single click selects the file and a double click would open it. The details shown here
      // belong to the selection.
      await page.getByText("Audit report.pdf").click();
      await page.getByText("Mime type").waitFor();
    },
  },
  {
    name: "library-renditions",
    async open(page) {
      await openInternalFolder(page);
      await page.getByText("Claims statistics.csv").click();
      await page.getByRole("tab", { name: "Renditions" }).click();
      // The folder's own list holds a file of the same name, so the lookup stays within the
      // Renditions grid.
      await page.getByRole("grid", { name: "Renditions" }).getByText("Claims statistics.csv").dblclick();
      await page.getByRole("button", { name: "Show larger" }).click();
      await page.locator("pre").waitFor();
    },
  },
  {
    name: "library-properties",
    async open(page) {
      // Opens four levels in turn, Claims, 2025, Motor and the case folder. The name of a folder
      // can stand in several places on the page, and last() takes the one that comes latest in the
      // document.
      for (const folder of ["Claims", "2025", "Motor", "KFZ-2025-04038"])
        await page.getByText(folder, { exact: true }).last().dblclick();
      await page.getByText("Repair estimate Garage.pdf").click();
      await page.getByRole("button", { name: "Edit", exact: true }).click();
      // The labels are matched by their beginning, so a unit or a mark after the name does no
      // harm.
      await page.getByLabel(/^Net amount/).fill("5120");
      // Of the two values filled in, 5120 is a number and this one is not. That fits the single
      // field to correct which the recipe waits for at its end.
      await page.getByLabel(/^Mileage/).fill("unknown");
      // Besides changing the field, the click moves the focus out of Mileage, so that its entry is
      // complete. The recipe ends without saving.
      await page.getByLabel(/^Total loss/).click();
      await page.getByText("1 to correct").waitFor();
    },
  },
  {
    name: "library-acls",
    async open(page) {
      await page.getByRole("tab", { name: "ACLs" }).click();
      await page.getByText("Claims department").click();
    },
  },
  {
    name: "library-types",
    async open(page) {
      await page.getByRole("tab", { name: "Types" }).click();
      await page.getByText("nw_estimate").dblclick();
      // The attributes are on a tab of the opened type, so the double click has to come first.
      await page.getByRole("tab", { name: "Attributes" }).click();
      await page.getByText("net_amount").waitFor();
    },
  },
  {
    name: "create-type",
    async open(page) {
      await page.getByRole("tab", { name: "Types" }).click();
      // The order counts: the first button begins a new type, and the other three add a part to
      // it. Each click waits until its button can be used.
      for (const name of ["Add new", "Add attribute", "Add required trait", "Add index"])
        await page.getByRole("button", { name }).click();
    },
  },
  {
    name: "library-taxonomy",
    async open(page) {
      await page.getByRole("tab", { name: "Taxonomy" }).click();
      // The caret unfolds the branch without choosing it. The child 2025 then proves that it is
      // open, before Internal is chosen for the list beside the tree.
      await page.getByRole("treeitem", { name: "Claims" }).locator(".caret").click();
      await page.getByRole("treeitem", { name: "2025" }).waitFor();
      await page.getByRole("treeitem", { name: "Internal" }).click();
      await page.getByText("Audit report.pdf").waitFor();
    },
  },
  {
    name: "retention-policy",
    async open(page) {
      await page.getByRole("button", { name: "Retention" }).click();
      await page.getByText("Insurance policies, end of contract").dblclick();
      // Phases belong to the opened policy, so waiting for the second one shows that its content
      // is there, not just an empty editor.
      await page.getByRole("region", { name: "Phase 2" }).waitFor();
    },
  },
  {
    name: "retained-objects",
    async open(page) {
      await page.getByRole("button", { name: "Retention" }).click();
      await page.getByRole("tab", { name: "Retained Objects" }).click();
      // nth counts from zero, so this is the second row. In a grid with column headings the first
      // one is the heading row.
      await page.getByRole("row").nth(1).click();
    },
  },
  {
    name: "admin-groups",
    async open(page) {
      await openAdmin(page);
      await page.getByRole("row").nth(1).click();
      await page.getByRole("grid", { name: "Members" }).getByRole("row").nth(1).waitFor();
    },
  },
  {
    name: "library-migration",
    async open(page) {
      // Source, destination and start have to follow in this order. The recipe really runs the
      // migration and waits for its end, so it takes longer than one that merely shows a form.
      await chooseSource(page, "Workspaces");
      await connectDestination(page);
      await page.getByRole("button", { name: "Start" }).click();
      await page.getByText("Migration finished.").waitFor();
    },
  },
  {
    name: "create-document",
    async open(page) {
      // Exact is needed because the button beside it is called "New document: more options", as
      // create-workspace shows. A partial match would fit both, and the click would throw.
      await page.getByRole("button", { name: "New document", exact: true }).click();
      await page.getByRole("dialog").getByRole("combobox").click();
      await page.getByRole("option", { name: /nw_estimate/ }).click();
      // This text depends on the type chosen just before, so it tells that the dialog has caught
      // up with the choice.
      await page.getByText("nw_review / first").waitFor();
    },
  },
  {
    name: "process-models",
    async open(page) {
      await page.getByRole("button", { name: "Process" }).click();
      // One click selects the model and brings up its tabs, while process-modeler double-clicks
      // the same name to open it.
      await page.getByText("nw-claim-intake").click();
      await page.getByRole("tab", { name: "Versions" }).click();
    },
  },
  {
    name: "process-modeler",
    async open(page) {
      await page.getByRole("button", { name: "Process" }).click();
      await page.getByText("nw-claim-intake").dblclick();
      await page.getByText("Assess claim", { exact: true }).click();
    },
  },
  {
    name: "decision-models",
    async open(page) {
      await openProcessTab(page, "Decision Models");
      await page.getByText("nw-claim-triage").click();
    },
  },
  ...Object.entries({ "decision-table": "nw-claim-routing", "decision-diagram": "nw-claim-triage" }).map(
    ([name, key]): Screen => ({
      name,
      // Runs once for each pair above: decision-table opens nw-claim-routing, and decision-diagram
      // opens nw-claim-triage.
      async open(page) {
        await openProcessTab(page, "Decision Models");
        await page.getByText(key).dblclick();
        // The two models open in different editors, so the selector accepts either element. The
        // word may occur several times in a model, hence first().
        await page
          .locator("decision-modeler, drd-modeler")
          .getByText(/severity/i)
          .first()
          .waitFor();
      },
    }),
  ),
  {
    name: "decision-test",
    async open(page) {
      await openProcessTab(page, "Decision Models");
      // The pointer has to rest on the row before its Test button is used, so that the button
      // belongs to this model.
      await page.getByText("nw-claim-triage").hover();
      await page.getByRole("button", { name: "Test" }).click();
      // The dialog has a Test button of its own. Scoping keeps this click from meeting the one
      // that opened the dialog.
      await page.getByRole("dialog").getByRole("button", { name: "Test" }).click();
      await page.getByText("Fast track").waitFor();
    },
  },
  {
    name: "process-debugger",
    async open(page) {
      await page.getByRole("button", { name: "Process" }).click();
      await page.getByText("nw-claim-intake").hover();
      await page.getByRole("button", { name: "Debug", exact: true }).click();
      // Switches clicks on the diagram to setting breakpoints, and Select below switches them
      // back. The breakpoint has to exist before Continue, or the run would have nothing to halt
      // at.
      await page.getByRole("button", { name: "Set breakpoints" }).click();
      await page.locator("#hoverbox_assessClaim").click();
      await page.getByRole("button", { name: "Select", exact: true }).click();
      await page.getByRole("button", { name: "Continue" }).click();
      await page.getByText("Halted").waitFor();
    },
  },
  {
    name: "process-start",
    async open(page) {
      await page.getByRole("button", { name: "Process" }).click();
      await page.getByText("nw-claim-intake").hover();
      await page.getByRole("button", { name: "Start" }).click();
      // Stops at the start form. Nothing is submitted, so no instance is started from here.
      await page.getByLabel("Policy number").waitFor();
    },
  },
  {
    name: "forms",
    async open(page) {
      await page.getByRole("button", { name: "Forms" }).click();
      await page.getByText("claim-assessment").waitFor();
    },
  },
  {
    name: "form-designer",
    async open(page) {
      await page.getByRole("button", { name: "Forms" }).click();
      await page.getByText("claim-assessment").dblclick();
      // Looks inside the canvas, as the designer may name the field in its other panels too.
      await page.locator("kzrd-designer-canvas").getByText("Claim number").first().waitFor();
    },
  },
  {
    name: "create-workspace",
    async open(page) {
      await page.getByRole("button", { name: "New document: more options" }).click();
      await page.getByRole("menuitem", { name: "New workspace" }).click();
      // This dialog offers more than one choice, and the first one sets the kind of workspace. The
      // text awaited at the end follows from choosing it.
      await page.getByRole("dialog").getByRole("combobox").first().click();
      await page.getByRole("option", { name: /^Audit/ }).click();
      await page.getByText("Yearly audit").waitFor();
    },
  },
  {
    name: "process-instances",
    async open(page) {
      await page.getByRole("button", { name: "Process" }).click();
      await page.getByRole("tab", { name: "Process Instances" }).click();
      // The middle number is left open, so KFZ-2025-08853 and KFZ-2026-08853 both fit. The anchors
      // rule out longer texts that merely contain the number.
      await page.getByText(/^KFZ-\d+-08853$/).click();
      await page.getByRole("tab", { name: "Variables" }).click();
      await page.getByText("netAmount", { exact: true }).waitFor();
    },
  },
  {
    name: "case-model",
    async open(page) {
      await openCaseTab(page, "Case Models");
      await page.getByText("nw-water-damage").dblclick();
      // Waits for a shape within the diagram, since the editor element can be there before its
      // model is drawn.
      await page.locator("case-modeler #svg-assessment").waitFor();
    },
  },
  ...["Models", "Instances", "Tasks", "History"].map(
    (tab): Screen => ({
      name: `case-${tab.toLowerCase()}`,
      // The word "Tasks" gives the name case-tasks and the tab "Case Tasks". All four tabs show a
      // list, so one wait serves them: the first cell of a numbered row.
      async open(page) {
        await openCaseTab(page, `Case ${tab}`);
        await page.locator("tr[aria-rowindex] td").first().waitFor();
      },
    }),
  ),
  {
    name: "case-instance",
    async open(page) {
      await openCaseTab(page, "Case Instances");
      // The middle number may vary here as well. A double click opens the instance, whose diagram
      // is an image found by its alternative text.
      await page.getByText(/^WOH-\d+-02358$/).dblclick();
      await page.getByAltText("Diagram of the instance").waitFor();
    },
  },
  {
    name: "process-instance",
    async open(page) {
      await page.getByRole("button", { name: "Process" }).click();
      await page.getByRole("tab", { name: "Process Instances" }).click();
      // The same instance that process-instances selects with one click is opened here with two.
      await page.getByText(/^KFZ-\d+-08853$/).dblclick();
      await page.getByAltText("Diagram of the instance").waitFor();
    },
  },
  {
    name: "business-models",
    async open(page) {
      await openProcessTab(page, "Business Models");
      await page.getByText("nw-bonus-check").click();
    },
  },
  {
    name: "process-tasks",
    async open(page) {
      await openProcessTab(page, "Process Tasks");
      await page.getByRole("row").nth(1).click();
    },
  },
  {
    name: "process-task",
    async open(page) {
      await openProcessTab(page, "Process Tasks");
      // Choosing the model first leaves the tasks of claim intake, so that the first "Approve
      // payout" is one of that process.
      await page.getByRole("combobox", { name: "Model" }).click();
      await page.getByRole("option", { name: "Claim intake" }).click();
      await page.getByText("Approve payout").first().dblclick();
      await page.getByRole("button", { name: "Reduce" }).waitFor();
    },
  },
  {
    name: "process-history",
    async open(page) {
      await openProcessTab(page, "Process History");
      await page.getByRole("row").nth(1).click();
    },
  },
  {
    name: "process-history-instance",
    async open(page) {
      await openProcessTab(page, "Process History");
      // Exact, because "Process Instances" is also the name of a tab and contains this word.
      await page.getByRole("tab", { name: "Instances", exact: true }).click();
      await page.getByRole("grid", { name: "Instances" }).getByRole("row").nth(1).dblclick();
      await page.getByRole("table", { name: "Variables" }).waitFor();
    },
  },
  {
    name: "library-viewer",
    async open(page) {
      await page.getByText("Contracts", { exact: true }).dblclick();
      await page.getByText("Workshop agreement version 2.pdf").dblclick();
      // The markup tools belong to the opened document, so this click also waits for the viewer.
      await page.getByRole("button", { name: "Markup tools" }).click();
      await page.getByText("New in this version").waitFor();
      // The canvas element alone would not do: the data-drawn attribute has to be on it, so the
      // wait lasts until a page is marked as drawn.
      await page.locator("canvas[data-drawn]").first().waitFor();
    },
  },
  {
    name: "view-compare",
    async open(page) {
      await openPerspective(page, "View");
      await page.getByRole("tab", { name: "Compare" }).click();
      // The index pairs each slot with a version: 0 puts version 1 in the first slot, and 1 puts
      // version 2 in the second. The picks run one after the other because both use the same kind
      // of dialog.
      for (const [index, slot] of ["First document", "Second document"].entries()) {
        await page.getByRole("button", { name: slot }).click();
        await pickDocument(page, `Workshop agreement version ${index + 1}.pdf`);
      }
      await page.getByText("warranty").first().waitFor();
      // A page's loading message fades in, and is too pale until then.
      await page.locator("[data-issue=pageLoading]").first().waitFor({ state: "detached" });
    },
  },
  {
    name: "view-layout-editor",
    async open(page) {
      await openPerspective(page, "View");
      await page.getByRole("button", { name: "Edit layout" }).click();
      await page.getByRole("tab", { name: "Panes" }).click();
    },
  },
  {
    name: "capture-validation",
    async open(page) {
      await openPerspective(page, "Capture");
      await page.getByRole("button", { name: "Upload" }).click();
    },
  },
  {
    name: "capture-task",
    async open(page) {
      await openCaptureTask(page);
      await page.getByRole("img", { name: "Page 1" }).waitFor();
    },
  },
  {
    name: "capture-correction",
    async open(page) {
      await openCaptureTask(page);
      await page.getByRole("tab", { name: "Correction" }).click();
      // The click puts the cursor in the amount of the second row, so the screen shows the
      // correction at work on a field.
      await page.getByRole("textbox", { name: "Amount, row 2" }).click();
    },
  },
  {
    name: "capture-processing",
    async open(page) {
      await openPerspective(page, "Capture");
      await page.getByRole("tab", { name: "Image Processing" }).click();
      await page.getByText("Inbox").waitFor();
    },
  },
  {
    name: "signature-request",
    async open(page) {
      await openPerspective(page, "Signature");
      // check leaves a box alone that is already ticked, where a click would clear it. The request
      // is filled in but not sent.
      await page.getByLabel("Send a request to the signers listed here").check();
      await page.getByLabel("E-mail").fill("m.keller@nw.example");
    },
  },
  {
    name: "signature-documents",
    async open(page) {
      await openPerspective(page, "Signature");
      await page.getByRole("tab", { name: "Documents" }).click();
      await page.getByText("Repair order").first().click();
      // The heading has to come first. A wait for something to be detached passes at once if it
      // was never there, so without the heading it could end before loading has begun.
      await page.getByRole("heading", { name: "Signers" }).waitFor();
      await page.getByRole("progressbar", { name: "Loading the signers" }).waitFor({ state: "detached" });
    },
  },
  ...["Risk analysis", "Text mining"].map(
    (action): Screen => ({
      name: action.toLowerCase().replace(" ", "-"),
      // The screen name comes from the menu item: "Text mining" becomes text-mining. The
      // replacement changes the first space alone, which is enough for two words.
      async open(page) {
        await page.getByText("Letters", { exact: true }).dblclick();
        await page.getByText("Letter from Nina Albers.pdf").click({ button: "right" });
        await page.getByRole("menuitem", { name: action }).click();
        // Text mining opens a form that has to be run, while the risk analysis needs no further
        // click. Both then show the number awaited below.
        if (action === "Text mining") await page.getByRole("button", { name: "Run", exact: true }).click();
        await page.getByText("4111111111111111").first().waitFor();
      },
    }),
  ),
  {
    name: "messaging",
    async open(page) {
      await openPerspective(page, "Messaging");
      await page.getByText("Job Status").waitFor();
    },
  },
  ...Object.entries({ "communication-generate": "Generate", "communication-editor": "Edit" }).map(
    ([name, action]): Screen => ({
      name,
      async open(page) {
        await openPerspective(page, "Communications");
        await page.getByText("Settlement offer").hover();
        await page.getByRole("button", { name: action, exact: true }).click();
        // One action brings up an iframe or a textarea, and the wait accepts either. It expects a
        // single match in the dialog, so a second one would make it throw.
        await page.getByRole("dialog").locator("iframe, textarea").waitFor();
      },
    }),
  ),
  {
    name: "report",
    async open(page) {
      await openPerspective(page, "BI & Reporting");
      await page.getByRole("button", { name: "Process instances" }).click();
      await page.getByRole("table", { name: "By process" }).waitFor();
    },
  },
  {
    name: "dashboard",
    async open(page) {
      await openPerspective(page, "BI & Reporting");
      await page.getByRole("tab", { name: "Dashboards" }).click();
      await page.getByRole("button", { name: "Subscription overview" }).click();
      await page.getByRole("table", { name: "Documents by type" }).waitFor();
    },
  },
  {
    name: "headless-query",
    async open(page) {
      await openPerspective(page, "BI & Reporting");
      await page.getByRole("tab", { name: "Headless Query" }).click();
      await page.getByRole("button", { name: "Run query" }).click();
      // The column exists in the result of the query, so its heading tells that the answer has
      // arrived.
      await page.getByRole("columnheader", { name: "Avg Credit Limit" }).waitFor();
    },
  },
  {
    name: "automation",
    async open(page) {
      await openAutomation(page, "Towing invoice Nordring 55140.pdf");
      await page.getByRole("button", { name: "Open", exact: true }).click();
      // The double click loads a stored workflow into the panel that openAutomation has opened. It
      // has to be there before it can be started.
      await page.getByRole("dialog").getByText("Classify and sign", { exact: true }).dblclick();
      await page.getByRole("button", { name: "Start workflow" }).click();
      await page.getByText("Classify document").waitFor();
    },
  },
  {
    name: "list-filter",
    async open(page) {
      // The pointer goes to the heading first, as its filter button is meant for use from there.
      // The recipe ends with the filter open and not applied.
      await page.getByRole("columnheader", { name: "Updated", exact: true }).hover();
      await page.getByRole("button", { name: "Filter Updated", exact: true }).click();
      await page.getByRole("button", { name: "Apply" }).waitFor();
    },
  },
  {
    name: "row-menu",
    async open(page) {
      await openInternalFolder(page);
      await page.getByText("Audit report.pdf").click({ button: "right" });
      // Leaves the menu open, as the menu itself is the screen. object-history takes the same path
      // and goes on through this item.
      await page.getByRole("menuitem", { name: "History" }).waitFor();
    },
  },
  {
    name: "object-history",
    async open(page) {
      await openInternalFolder(page);
      await page.getByText("Audit report.pdf").click({ button: "right" });
      await page.getByRole("menuitem", { name: "History" }).click();
      await page.getByRole("dialog").getByRole("row").nth(1).waitFor();
    },
  },
  {
    name: "delete-model",
    async open(page) {
      await page.getByRole("button", { name: "Process" }).click();
      await page.getByText("nw-glass-damage").click();
      // The key goes to the focused element, so the click on the model has to come before it.
      await page.keyboard.press("Delete");
      // Waits for the question and does not answer it, so this recipe deletes nothing.
      await page.getByRole("dialog").getByRole("button", { name: "Delete" }).waitFor();
    },
  },
  {
    name: "import-json",
    async open(page) {
      await page.getByRole("tab", { name: "Types" }).click();
      await page.getByRole("button", { name: "Import JSON" }).click();
      await page.getByRole("dialog").waitFor();
    },
  },
  {
    name: "app-config",
    async open(page) {
      await page.getByRole("button", { name: "App Config" }).click();
      await page.getByLabel("Name of library_browse").waitFor();
    },
  },
  {
    name: "login-settings",
    async open(page) {
      await page.getByRole("button", { name: "Login settings" }).click();
      // The button is awaited and not pressed, since pressing it would leave the screen.
      await page.getByRole("dialog").getByRole("button", { name: "Save and sign in" }).waitFor();
    },
  },
  {
    name: "user-panel",
    open: openUserPanel,
  },
  {
    name: "release-notes",
    async open(page) {
      await openUserPanel(page);
      await page.getByRole("button", { name: "Release notes" }).click();
      // Waits for the second heading in the dialog, so a dialog that shows no more than its title
      // does not count as ready.
      await page.getByRole("dialog", { name: "Release notes" }).getByRole("heading").nth(1).waitFor();
    },
  },
  {
    name: "organization-browser",
    async open(page) {
      // Keeps the host and port of the page and replaces the rest: /x?y=1 becomes
      // /?action=orgSelect. This loads the app anew, so the steps below go through a sign-in
      // again.
      await page.goto(new URL("/?action=orgSelect", page.url()).href);
      await page.getByRole("button", { name: "Sign in" }).click();
      // The person is chosen in this same page, not in a popup as in the usual sign-in. The recipe
      // stops at the last button, before that sign-in is complete.
      await page.getByRole("button", { name: "Miriam Keller" }).click();
      await page.getByText("Nordwind Insurance").click();
      await page.getByRole("button", { name: "Sign in to Nordwind Insurance" }).waitFor();
    },
  },
  {
    name: "api-drawer",
    async open(page) {
      // A key press waits for nothing, unlike a click. Sent before the app is up, it would be
      // lost, so the list has to show first.
      await page.getByText("Claims").first().waitFor();
      // ControlOrMeta is Command on macOS and Control elsewhere, so the shortcut works on both.
      await page.keyboard.press("ControlOrMeta+j");
      await page.getByRole("tree").waitFor();
    },
  },
  {
    name: "api-drawer-whole",
    async open(page) {
      await page.getByText("Claims").first().waitFor();
      await page.keyboard.press("ControlOrMeta+j");
      // Exact matters for the last of the three, because the button awaited afterwards also begins
      // with "Export". The number of calls in it may vary: "Export 12 calls" fits.
      for (const name of ["Whole screen", "Settings", "Export"])
        await page.getByRole("button", { name, exact: true }).click();
      await page.getByRole("button", { name: /^Export \d+ calls/ }).waitFor();
    },
  },
];

/** Opens the automation panel for one of the sample invoices. */
export async function openAutomation(page: Page, invoice: string): Promise<void> {
  // Starts from the first screen and opens the folder of the invoices, so it can't be called from
  // inside another folder.
  await page.getByText("Supplier invoices", { exact: true }).dblclick();
  // The invoice matches as a part of a text, so the name has to be complete enough to fit one
  // file. The right click opens the menu used next.
  await page.getByText(invoice).click({ button: "right" });
  await page.getByRole("menuitem", { name: "Automation" }).click();
  await page.getByRole("heading", { name: "New automation" }).waitFor();
}
