/*
 * Drives the property panel and its popups in a mounted modeler and checks what ends up in the
 * model. A test opens a model, selects a shape or stays with the process, edits through fields,
 * buttons or keys, and reads the result with `ofShape` or `ofProcess`. Where the host supplies
 * data, the test registers a provider, in some cases one that fails or whose answers the test
 * gives itself. Many results arrive asynchronously and are therefore polled.
 */
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { page as screen, userEvent } from "vitest/browser";
import {
  field,
  find,
  findPopup,
  modeler,
  mountModelerForEachTest,
  ofProcess,
  ofShape,
  open,
  openTab,
  select,
  selectById,
  shape,
  undo,
} from "./testing/modeler-page.ts";

mountModelerForEachTest();

describe("the flags of a response", () => {
  // Takes the values in the order base64, JSON, transient, and serves for the stored input as well
  // as for the expected result.
  const flags = (...values: unknown[]) => ({
    httptasksaveresponseasbase64encoded: values[0],
    httptasksaveresponseasjson: values[1],
    httptasksaveresponseparameterstransient: values[2],
  });
  const flag = (name: string) => screen.getByRole("switch", { name });

  test("change together in one undo step, also if they are stored as strings", async () => {
    await open({ childShapes: [shape("call", "HttpTask", 100, flags("true", false, "true"))] });
    await select("call");
    await openTab("Advanced");
    await expect.element(flag("Transient response")).toBeDisabled();
    await flag("Response as JSON").click();
    // Switching JSON on clears the other two flags, and what was stored as strings is now written
    // as booleans.
    expect(ofShape("call")).toMatchObject(flags(false, true, false));
    // The switch has the focus, and the history's keys work all the same.
    await userEvent.keyboard("{ControlOrMeta>}z{/ControlOrMeta}");
    // A single undo brings back all three values, including the original strings.
    expect(ofShape("call")).toMatchObject(flags("true", false, "true"));
    // The panel has to follow the undo as well, not just the model.
    await expect.element(flag("Transient response")).toBeDisabled();
  });
});

describe("the form of a user task", () => {
  // The part of an id after the bar is the version: "payout|0" in a later test is an older form of
  // "payout|1".
  const forms = ["payout", "refusal"].map((name) => ({ id: `${name}|1`, name, namespace: "claims" }));
  const names = () =>
    (ofProcess("dataproperties") as { items: Record<string, unknown>[] }).items.map(
      (item) => item.dataproperty_name,
    );
  // Returns once the keys are pressed. The form's content may still be loading then, so callers
  // wait for the result themselves.
  async function choose(name: string): Promise<void> {
    await userEvent.fill(field("formversionid", "input"), name);
    await userEvent.keyboard("{Enter}");
  }

  test("adds a data object, which is removed with the last task that uses it", async () => {
    // Forms are offered for "claims" only, so the test also depends on the process's namespace
    // reaching the provider.
    modeler.registerFormsProvider((namespace: string) => (namespace === "claims" ? forms : []));
    modeler.registerFormContentProvider(async (id: string) => ({ of: id }));
    const tasks = [shape("first", "UserTask", 100), shape("second", "UserTask", 300)];
    await open({ properties: { process_namespace: "claims" }, childShapes: tasks }, { showFormsList: true });
    for (const id of ["first", "second"]) {
      await select(id);
      await choose("payout");
      await vi.waitFor(() => expect(ofShape(id).formdatavariablename).toBe("claims$payout"));
    }
    // Both tasks use the same form, yet there is just one data object for it.
    expect(names()).toEqual(["claims$payout"]);
    // Deleting the first task leaves the data object, which the second still uses; deleting the
    // second removes it.
    for (const [id, left] of [
      ["first", ["claims$payout"]],
      ["second", []],
    ] as const) {
      await select(id);
      await userEvent.keyboard("{Delete}");
      expect(names()).toEqual(left);
    }
    // One undo restores the deleted task together with its data object.
    undo();
    expect([names(), ofShape("second").formversionid]).toEqual([["claims$payout"], "payout|1"]);
  });

  test("can be one that was made after the task was selected, and its content is the modeler's own", async () => {
    const offered = forms.slice(0, 1);
    // Returns a copy, so a form added to `offered` later shows up only if the provider is called
    // again.
    modeler.registerFormsProvider(() => [...offered]);
    modeler.registerFormContentProvider(() => "own");
    await open({ childShapes: [shape("task", "UserTask", 100)] }, { showFormsList: true });
    await select("task");
    await vi.waitFor(() => expect(field("formversionid", "input")).toBeVisible());
    // The task is already selected at this point.
    offered.push(...forms.slice(1));
    const other = document.createElement("workflow-modeler") as typeof modeler;
    document.body.append(other);
    onTestFinished(() => other.remove());
    // Registered after the first modeler's provider. If modelers shared one provider, the data
    // object would hold this text and not "own".
    other.registerFormContentProvider(() => "of the other one");
    await userEvent.click(field("formversionid", "input"));
    await screen.getByRole("option", { name: "refusal" }).click();
    await vi.waitFor(() => expect(ofShape("task").formversionid).toBe("refusal|1"));
    expect(ofProcess("dataproperties")).toMatchObject({ items: [{ dataproperty_value: "own" }] });
  });

  test("is the one chosen last, for the task it was chosen for; a failure changes nothing and says so", async () => {
    modeler.registerFormsProvider(() => forms);
    // Keeps the resolve and reject functions of pending requests by form id, so the test decides
    // when and in which order they are answered. A repeated request for an id replaces the earlier
    // entry.
    const answers = new Map<string, { give(content: unknown): void; fail(error: Error): void }>();
    modeler.registerFormContentProvider(
      (id: string) => new Promise((give, fail) => answers.set(id, { give, fail })),
    );
    const tasks = [
      shape("first", "UserTask", 100, { formversionid: "old|1" }),
      shape("second", "UserTask", 300),
    ];
    await open({ childShapes: tasks }, { showFormsList: true });
    await select("first");
    // The stored "old|1" matches none of the offered forms.
    await vi.waitFor(() => expect(field("formversionid", "input")).toHaveValue("Invalid Selection"));
    await choose("payout");
    await choose("refusal");
    await select("second");
    // The later choice is answered first, and both answers come after another task was selected.
    // The late "payout" must neither replace "refusal" nor end up in the second task.
    answers.get("refusal|1")?.give({});
    answers.get("payout|1")?.give({});
    await vi.waitFor(() => expect(ofShape("first").formversionid).toBe("refusal|1"));
    // This goes to the second task and makes a new request, which replaces the answered one in
    // `answers`.
    await choose("payout");
    answers.get("payout|1")?.fail(new Error("gone"));
    await vi.waitFor(() => expect(find("#messageInfo")?.textContent).toContain("payout couldn't be loaded"));
    // The first task keeps its form, and the second stays without one after the failure.
    expect([ofShape("first").formversionid, ofShape("second").formversionid]).toEqual(["refusal|1", ""]);
  });

  test("of an earlier version is named, and its newer one leaves the data where the process reads it", async () => {
    modeler.registerFormsProvider(() => forms);
    modeler.registerFormContentProvider(() => []);
    // The tasks differ in where the form's data goes: "apart" has no variable name, while
    // "together" has one.
    const tasks = [
      shape("apart", "UserTask", 100, { formversionid: "payout|0" }),
      shape("together", "UserTask", 300, { formversionid: "payout|0", formdatavariablename: "hr$old" }),
    ];
    await open({ childShapes: tasks }, { showFormsList: true });
    for (const id of ["apart", "together"]) {
      await select(id);
      await vi.waitFor(() => expect(field("formversionid", "input")).toHaveValue("payout (older version)"));
      await choose("payout");
      await vi.waitFor(() => expect(ofShape(id).formversionid).toBe("payout|1"));
    }
    // The newer form leaves the empty name empty and renames the existing one after the form. The
    // part before the dollar sign is left open, as this process sets no namespace.
    const variables = ["apart", "together"].map((id) => ofShape(id).formdatavariablename);
    expect(variables).toEqual(["", expect.stringContaining("$payout")]);
  });
});

test("editing a text keeps what belongs to it: addresses, markup and its line breaks", async () => {
  // These values contain angle brackets and line breaks, which would be lost if a field treated
  // its text as markup or as a single line.
  const mail = { mailtaskcc: "Anna <anna@x.com>", mailtaskheaders: "X-A: 1\nX-B: 2" };
  const note = { text: "Up to <100>:\nask the garage" };
  const file = { category: "file", operation: "CREATE", filecontent: "<a>1</a>\n<b>2</b>" };
  await open({
    childShapes: [
      shape("mail", "MailTask", 100, mail),
      shape("note", "TextAnnotation", 300, note),
      shape("file", "CMSContentTask", 500, file),
      shape("task", "UserTask", 700, { name: "Check" }),
    ],
  });
  // Appends to what the field displays, so anything lost on display would be missing from the
  // result too. The value is read after the blur.
  const append = async (id: string, property: string, text: string) => {
    selectById(id);
    await vi.waitFor(() => expect(field(property, "textarea")).toBeVisible());
    const area = field(property, "textarea") as HTMLTextAreaElement;
    await userEvent.fill(area, area.value + text);
    area.blur();
    return ofShape(id)[property];
  };
  // In this field a line break separates addresses: the added one is joined with a comma, and the
  // trailing break adds no empty entry.
  expect(await append("mail", "mailtaskcc", "\n<bo@x.com>\n")).toBe(`${mail.mailtaskcc}, <bo@x.com>`);
  expect(await append("mail", "mailtaskheaders", "0")).toBe(`${mail.mailtaskheaders}0`);
  expect(await append("note", "text", "!")).toBe(`${note.text}!`);
  expect(await append("file", "filecontent", "<c/>")).toBe(`${file.filecontent}<c/>`);
  // A task's name is the exception, as the line break becomes a space and the tags are dropped.
  expect(await append("task", "name", "\nthe <b>claim</b>")).toBe("Check the claim");
});

test("a failed host list can be retried, and the value is kept", async () => {
  let isDown = true;
  modeler.registerNameSpaceProvider(async () => {
    if (isDown) throw new Error("offline");
    return [
      { id: "a", display_name: "Claims" },
      { id: "b", display_name: "Travel" },
    ];
  });
  await open({ properties: { process_namespace: "a" } }, { showTargetNameSpaceAsDropdown: true });
  const retry = screen.getByRole("button", { name: "Try again" });
  await expect.element(retry).toBeVisible();
  // The provider reads this when it is called, so the retry succeeds without registering another
  // one.
  isDown = false;
  await retry.click();
  // The stored "a" outlived the failure and is shown by its display name now that the list is
  // there.
  await expect.element(screen.getByRole("combobox", { name: "Namespace" })).toHaveValue("Claims");
  await userEvent.keyboard("{ArrowDown}{ArrowDown}{Enter}");
  // The keys reach "Travel", and its id is stored, not its name.
  expect(ofProcess("process_namespace")).toBe("b");
});

describe("access lists", () => {
  // Without `exact`, a name would also match as part of a longer one and regardless of case.
  const button = (name: string) => screen.getByRole("button", { name, exact: true });
  const role = (name: string) => screen.getByRole("checkbox", { name, exact: true });

  test("are set, saved in one step and read back", async () => {
    modeler.registerAclGroupsFn(() => [
      { id: "clerks", name: "Clerks" },
      { id: "managers", name: "Managers" },
    ]);
    await open({});
    await openTab("Advanced");
    await userEvent.click(field("aclpermissions", "button"));
    // Enter and Tab both accept a typed group, and "clerks" finds the group "Clerks" despite the
    // case.
    for (const [group, key, name] of [
      ["Managers", "Enter", "administer"],
      ["clerks", "Tab", "read"],
    ] as const) {
      await screen.getByRole("combobox", { name: "Add a group" }).fill(group);
      await userEvent.keyboard(`{${key}}`);
      await role(name).click();
    }
    await button("Save").click();
    const saved = ofProcess("aclpermissions");
    // Groups are stored by id, in the order in which they were added.
    expect(saved).toMatchObject([
      {
        type: "model",
        accessList: {
          clientAccess: { roleAssignments: [] },
          userAccess: {
            roleAssignments: [
              { id: "managers", role: "administer" },
              { id: "clerks", role: "read" },
            ],
          },
        },
      },
    ]);
    // One undo takes back the whole list, both groups at once. The redo below restores it for
    // reading.
    undo();
    expect(ofProcess("aclpermissions")).toBe("");
    modeler.dispatchEvent(new Event("redo"));

    await userEvent.click(field("aclpermissions", "button"));
    await expect.element(role("administer")).toBeChecked();
    await button("Revoke").click();
    // Escape backs out of the revocation and leaves the popup open, so saving gives the same list
    // as before.
    await userEvent.keyboard("{Escape}");
    await button("Save").click();
    expect(ofProcess("aclpermissions")).toEqual(saved);
  });

  test("without an administrator are refused, with an error event in vscode mode", async () => {
    modeler.setAttribute("vscode", "true");
    const heard = vi.fn();
    // In this mode messages are heard as events on the shadow root, so they are collected there.
    modeler.shadowRoot?.addEventListener("wfModelerErrorDialog", (event) =>
      heard((event as CustomEvent).detail.message),
    );
    await open({}, { showAclDropdown: false });
    await openTab("Advanced");
    await userEvent.click(field("aclpermissions", "button"));
    await screen.getByRole("combobox", { name: "Add a group" }).fill("Clerks");
    // The first Enter adds the group. The second, with the modifier, tries to save and is refused
    // because the group has no role yet.
    await userEvent.keyboard("{Enter}{ControlOrMeta>}{Enter}{/ControlOrMeta}");
    await role("read").click();
    await button("Save").click();
    // The second refusal comes from the Save button: Clerks have a role by then, but it is "read".
    expect(heard.mock.calls).toEqual([
      ["Choose a role for Clerks."],
      ["Each access list needs someone with the role administer."],
    ]);
    expect(ofProcess("aclpermissions")).toBe("");
  });
});

describe("a popup", () => {
  // Stored as JSON text. `note` isn't among the members of a new signal, so it shows whether
  // saving preserves members it doesn't know.
  const signals = JSON.stringify([{ id: "paid", name: "Paid", scope: "global", note: "kept" }]);

  test("works by keyboard and restores the focus", async () => {
    await open({ properties: { signaldefinitions: signals } });
    await openTab("Advanced");
    const opener = field("signaldefinitions", "button");
    opener.focus();
    await userEvent.keyboard("{Enter}");
    await expect.poll(() => modeler.shadowRoot?.activeElement?.ariaLabel).toBe("Add");
    // Enter on "Add" creates a row and puts the focus into its id, and Tab leads on to the name.
    // Enter with the modifier saves and closes the popup.
    await userEvent.keyboard("{Enter}refused{Tab}Refused{ControlOrMeta>}{Enter}{/ControlOrMeta}");
    expect(findPopup()).toBeNull();
    expect(modeler.shadowRoot?.activeElement).toBe(opener);
    expect(ofProcess("signaldefinitions")).toEqual([
      ...JSON.parse(signals),
      { id: "refused", name: "Refused", scope: "global" },
    ]);
    await userEvent.keyboard("{ControlOrMeta>}z{/ControlOrMeta}");
    // Undo restores the original text, not the array parsed from it.
    expect(ofProcess("signaldefinitions")).toBe(signals);
  });

  test("confirms before Escape or a reload discards changes; Cancel discards at once", async () => {
    // `dispatchEvent` returns false if a listener cancelled the event, so true here means that the
    // page would ask before a reload.
    const isHeldBack = () => !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
    await open({ properties: { signaldefinitions: signals } });
    await openTab("Advanced");
    await userEvent.click(field("signaldefinitions", "button"));
    await expect.poll(findPopup).not.toBeNull();
    // Nothing has been changed yet, so Escape closes the popup without a question.
    await userEvent.keyboard("{Escape}");
    expect(findPopup()).toBeNull();
    await userEvent.click(field("signaldefinitions", "button"));
    await expect.poll(findPopup).not.toBeNull();
    expect(isHeldBack()).toBe(false);
    await userEvent.keyboard("{Enter}new");
    expect(isHeldBack()).toBe(true);
    await userEvent.keyboard("{Escape}");
    await expect.element(screen.getByText("Your changes aren't saved.")).toBeVisible();
    // This Escape dismisses the question only. The focus is back in the field, so "er" continues
    // "new" to "newer".
    await userEvent.keyboard("{Escape}er");
    await expect.element(screen.getByLabelText("Id", { exact: true }).last()).toHaveValue("newer");
    await screen.getByRole("button", { name: "Cancel" }).click();
    expect([findPopup(), ofProcess("signaldefinitions")]).toEqual([null, signals]);
  });

  test("is read-only for an unreadable value", async () => {
    await open({ properties: { signaldefinitions: "[broken" } });
    await openTab("Advanced");
    expect(field("signaldefinitions", "button").textContent).toBe("[broken");
    await userEvent.click(field("signaldefinitions", "button"));
    await expect.element(screen.getByText("It stays in the model unchanged.")).toBeVisible();
    // Without a Save button the popup offers no way to overwrite the text it couldn't read.
    expect(screen.getByRole("button", { name: "Save" }).query()).toBeNull();
    await userEvent.keyboard("{Escape}");
    expect(ofProcess("signaldefinitions")).toBe("[broken");
  });
});

test("keys still reach the diagram after an undo in the panel that takes the shape away", async () => {
  await open({});
  find("[data-stencil=UserTask]")?.focus();
  await userEvent.keyboard("{Enter}");
  field("assignment", "button").focus();
  // The undo removes the new shape and with it the focused field, so the focus has to move to the
  // diagram.
  await userEvent.keyboard("{ControlOrMeta>}z{/ControlOrMeta}");
  await expect.poll(() => modeler.shadowRoot?.activeElement?.id).toBe("diagramcanvas");
  // Nothing is clicked in between: the redo works only if the keys reach the diagram from where
  // the undo left the focus.
  await userEvent.keyboard("{ControlOrMeta>}y{/ControlOrMeta}");
  expect(modeler.processModelJSON?.childShapes).toHaveLength(1);
});
