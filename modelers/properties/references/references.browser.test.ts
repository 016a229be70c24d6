/*
 * Runs the reference pickers in the modeler page, first with a small stub repository and then with
 * the REST repository over a fake `fetch`. The first group is a table of popup cases about models
 * missing from the list, an older version, an empty list and clearing by a second click. The
 * second group scripts the server's answers by path and follows them through to the posted bodies,
 * the stored property and the location hash. Scripted answers are used up in order, so the order
 * of the presses matters.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import {
  alertText,
  choose,
  control,
  dialog,
  fill,
  modeler,
  mountModelerForEachTest,
  ofShape,
  open,
  openPopup,
  press,
  select,
  shape,
} from "../testing/modeler-page.ts";
import { testPopups } from "../testing/popup-table.ts";

mountModelerForEachTest();

/**
 * Has just the members that a table reference keeps, so the same object serves as list entry and
 * as expected stored value.
 */
const payout = { id: "m1", name: "Payout", key: "payout" };
const models = [payout, { id: "m2", name: "Audit", key: "audit" }];
const pick = (name: string) => control("radio", name).click();

async function openPicker(decisiontablereference: unknown = ""): Promise<void> {
  await open({ childShapes: [shape("decide", "DecisionTask", 100, { decisiontablereference })] });
  await select("decide");
  await openPopup("decisiontablereference");
}

describe("with a host's list", () => {
  beforeEach(() =>
    modeler.registerModelRepository({
      listModels: async (kind) => (kind === "case" ? [] : models),
      // Only this one id leads to a key. "m0" gets none, so "Old payout" stays outside the list.
      findKey: async (_, id) => (id === "m1 of last year" ? "payout" : ""),
    }),
  );

  testPopups([
    {
      stencil: "CallActivity",
      property: "processreference",
      stored: { id: "m0", name: "Old payout" },
      summary: "Old payout",
      shows: ["Old payout, not in the current list", "Audit (audit)"],
      // The list entry has a key, but a process reference is stored without it.
      edit: () => pick("Payout (payout)"),
      edited: { id: "m1", name: "Payout" },
    },
    {
      // An older version stands for its model, which a second click clears.
      stencil: "CallActivity",
      property: "processreference",
      stored: { id: "m1 of last year", name: "Payout" },
      summary: "Payout",
      shows: ["NonePayout (payout)Audit (audit)"],
      // The key "payout" has already led from the old id to "m1", so this option is selected and
      // the click counts as a repeat.
      edit: () => pick("Payout (payout)"),
      edited: null,
    },
    {
      stencil: "CaseTask",
      property: "casereference",
      stored: { id: "c1", name: "Claim" },
      summary: "Claim",
      shows: ["There are no case models."],
      // A second click clears the selection.
      edit: () => pick("Claim, not in the current list"),
      edited: null,
    },
    {
      stencil: "DecisionTask",
      property: "decisiontablereference",
      stored: "",
      summary: "No decision table selected",
      shows: ["Payout"],
      edit: () => pick("Payout (payout)"),
      edited: payout,
    },
  ]);
});

describe("with the REST repository", () => {
  // The answers still to come, by the part of the URL after "/rest/". Each test sets them before
  // it opens the picker.
  let answers: Record<string, Response[]>;
  let posts: { path: string; body: unknown }[];
  const page = () => Reflect.get(globalThis, "WORKFLOW");
  const refusal = (message: string) => Response.json({ message }, { status: 409 });

  beforeEach(() => {
    posts = [];
    vi.stubGlobal("fetch", async (url: string, { method, body }: RequestInit) => {
      // "/rest/" has six characters, so a URL that ends in "/rest/models/7/editor/json" gives
      // "models/7/editor/json".
      const path = url.slice(url.indexOf("/rest/") + 6);
      if (method === "POST") posts.push({ path, body });
      // Takes the next answer for the path. With none left it returns the model list, in a new
      // response each time because a body can be read only once.
      return answers[path]?.shift() ?? Response.json({ data: models });
    });
    modeler.registerModelRepository(
      page().restModelRepository({ modelId: "7", name: "Claim & pay", key: "claim" }, [
        { id: "s1", name: "Tariffs" },
      ]),
    );
  });
  afterEach(() => {
    vi.unstubAllGlobals();
    // Removes the hash that opening a table sets. Otherwise the next test, which expects an empty
    // hash, would depend on the order of the tests.
    history.replaceState(null, "", location.pathname + location.search);
  });

  test("a failed list can be retried; opening a table first saves the model with the reference", async () => {
    answers = { "decision-table-models": [refusal("Busy.")] };
    await openPicker();
    await expect.element(dialog.getByText("The decision tables couldn't be loaded. Busy.")).toBeVisible();
    // The only scripted answer is used up, so the retry gets the default list.
    await press("Try again");
    await pick("Payout (payout)");
    await press("Save and open");
    await expect.poll(() => location.hash).toBe("#/decision-table-editor/m1");
    const json = encodeURIComponent(JSON.stringify(modeler.processModelJSON));
    // The space and the ampersand in "Claim & pay" show that the form values are encoded.
    const body = `modeltype=&json_xml=${json}&name=Claim%20%26%20pay&key=claim&description=&newversion=false&lastUpdated=`;
    expect(posts).toEqual([{ path: "models/7/editor/json", body }]);
    expect(ofShape("decide").decisiontablereference).toEqual(payout);
    expect(page().editorManager.hasUnsavedChanges()).toBe(false);
    expect(page().editorHistory.at(-1)).toMatchObject({ id: "7", stepId: "decide" });
  });

  test("a refused creation stores nothing; a created table stays referenced if saving the model fails", async () => {
    const created = { id: "m3", name: "Rates", key: "rates" };
    // One answer for each press of "Create": a refusal, an empty answer that names no table, and
    // the created table.
    answers = {
      models: [refusal("The key is taken."), new Response(), Response.json(created)],
      "models/7/editor/json": [new Response("<html>Sign in</html>")],
    };
    await openPicker();
    await press("New decision table");
    await fill("Name", "Rates");
    await expect.element(control("button", "Create")).toBeDisabled();
    await fill("Key", "rates");
    await press("Create");
    await expect.element(dialog.getByText("The key is taken.")).toBeVisible();
    await press("Create");
    await expect.element(dialog.getByText(/doesn't name the new table/)).toBeVisible();
    // Neither failed attempt has written a reference.
    expect(ofShape("decide").decisiontablereference).toBe("");
    // Chosen only before the third attempt, so the second post shows a request without a stencil
    // set and the third one with it.
    await choose("Stencil set", "Tariffs");
    await press("Create");
    await expect.poll(alertText).toBe("The model couldn't be saved. The server's answer wasn't understood.");
    expect(posts[1]?.body).toBe('{"name":"Rates","key":"rates","description":"","modelType":4}');
    expect(posts[2]?.body).toMatch(/"stencilSet":"s1"/);
    // The first three posts are the creations. This one is the save of the model, which also
    // carries the stencil set.
    expect(posts[3]?.body).toMatch(/&lastUpdated=&stencilSet=s1$/);
    // The reference is kept, but the empty hash shows that the editor wasn't left.
    expect([ofShape("decide").decisiontablereference, location.hash]).toEqual([created, ""]);
    expect(page().editorManager.hasUnsavedChanges()).toBe(true);
  });
});
