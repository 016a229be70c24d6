import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { readRecord } from "#base/json";
import type { WorkflowVariable } from "#content/variables";
// Loaded with the test file: on demand, a busy machine would spend the time limit of a test on it.
import "#forms/client";
import { checkDocument, editorFrameId } from "#content/document-editor";
import { caseFamily, processFamily, readTask, type Task } from "#perspectives/process/services";
import { fakeService } from "#perspectives/process/services/testing";
import { useNotification } from "#shell/context";
import type { SentCall } from "#shell/net/testing";
import { OpenDialog } from "#shell/widgets";
import { render } from "#shell/widgets/testing";
import { complete, resolve } from "./completion.ts";
import { FormVariables, initialFormData } from "./form-variables.ts";
import { findSharedData } from "./shared-fields.ts";
import { chooseForm, formatFormReference, parseFormReference } from "./task-config.ts";
import { loadTaskDefinition } from "./task-definition.ts";
import { DebuggerTaskFormDialog, TaskExecutionDialog } from "./task-execution-dialog.tsx";
import { TaskForm } from "./task-form.tsx";

const taskRow = { id: "t", name: "Vote", processInstanceId: "i", activityId: "vote" };
const task = readTask(processFamily, taskRow) as Task;

const variable = (name: string, type: string, value: unknown): WorkflowVariable => ({
  name,
  type,
  value,
  encryption: false,
  scope: "local",
});

/** The instance runs version 1 of two, and has its task inside a sub-process. */
function answerModel({ line }: SentCall): object {
  const form = { formkeydefinition: "f", formVersionId: "3", formDataVariableName: "ballot" };
  const userTask = (possibleoutcomes: string, own: object = form) => ({
    resourceId: "vote",
    properties: { possibleoutcomes, ...own },
  });
  if (line.includes("/models/v1"))
    return { modelContent: { childShapes: [{ childShapes: [userTask("Approve,Reject")] }] } };
  if (line.includes("/models/v2"))
    return { modelContent: { childShapes: [userTask("Other", { formkeydefinition: "hr__vote" })] } };
  if (line.includes("/models?"))
    return { _embedded: { models: [2, 1].map((version) => ({ id: `v${version}`, key: "k", version })) } };
  // The address has the instance's id, so the answer needn't.
  return { processDefinitionId: "k:1:7", processDefinitionName: "K" };
}

test("outcomes and form come from the version that the instance runs", async () => {
  fakeService(answerModel);
  expect(await loadTaskDefinition(processFamily, task)).toMatchObject({
    data: { outcomes: ["Approve", "Reject"], form: { id: "f", versionId: "3" }, payload: "ballot" },
  });
  // A service whose list doesn't tell the versions apart.
  fakeService((call) =>
    call.line.includes("latestVersion=false")
      ? { _embedded: { models: [{ id: "v2" }, { id: "v1" }] } }
      : answerModel(call),
  );
  expect(await loadTaskDefinition(processFamily, task)).toMatchObject({
    data: { outcomes: ["Other"], form: { namespace: "hr", name: "vote" }, payload: "hr$vote" },
  });
  fakeService((call) => (call.line.includes("/models?") ? {} : answerModel(call)));
  expect(await loadTaskDefinition(processFamily, task)).toMatchObject({
    data: { outcomes: ["COMPLETE"], problem: "Model ID could not be found." },
  });
});

test("a task whose model is known waits for nothing but its instance", async () => {
  const listed = { ...task, definitionId: "k:1:7" };
  const calls = fakeService(answerModel);
  const first = await loadTaskDefinition(processFamily, listed);
  calls.length = 0;
  expect(await loadTaskDefinition(processFamily, { ...listed, instanceId: "j" })).toEqual(first);
  const lines = calls.map(({ line }) => line).filter((line) => line.includes("/workflow/"));
  expect(lines).toEqual(["GET /workflow/v1/process-instances/j"]);
});

test("a requested form comes before the configured one, and that before the model's", () => {
  const model = { form: { id: "f", versionId: "" }, payload: "ballot" };
  const config = { type: "", payload: "", form: "hr__leave__2" };
  expect(chooseForm("hr__trip", config, model).form).toEqual({ namespace: "hr", name: "trip", version: "" });
  expect(chooseForm("", config, model)).toEqual({ form: parseFormReference(config.form), payload: "" });
  expect(chooseForm("", { ...config, form: "hr__" }, model)).toEqual(model);
  expect(formatFormReference({ ...parseFormReference(config.form), version: "" })).toBe("hr__leave");
});

/** Answers with these variables as the instance has them now, and collects what is written. */
function fakeVariables(...now: WorkflowVariable[]) {
  const calls = fakeService(({ body }) => (body ? {} : { _embedded: { variables: now } }));
  return () => calls.filter(({ body }) => body);
}

test("a payload keeps what another task has written", async () => {
  const written = fakeVariables(variable("a/b", "json", { a: 9, b: 2, c: 1 }));
  const store = new FormVariables(caseFamily, "i", [variable("a/b", "json", { a: 1, b: 2 })]);
  const initialData = { a: 1, b: 2 };
  expect((await store.submit({ initialData, formData: initialData }, "a/b")).ok).toBe(true);
  expect(written()).toEqual([]);
  expect((await store.submit({ initialData, formData: { a: 1, b: 3 } }, "a/b")).ok).toBe(true);
  expect(written()).toMatchObject([
    { line: "PUT /workflow/v1/case/case-instances/i/variables/a%2Fb", body: { value: { a: 9, b: 3, c: 1 } } },
  ]);
});

test("an entry is written again if somebody who had read the data before has overwritten it", async () => {
  const written = fakeVariables(variable("p", "json", { a: 9, b: 2 }));
  const store = new FormVariables(processFamily, "i", [variable("p", "json", { a: 1, b: 2 })]);
  const entries = { initialData: { a: 1, b: 2 }, formData: { a: 1, b: 3 } };
  expect((await store.submit(entries, "p", true)).ok).toBe(true);
  expect(written().map(({ body }) => body)).toMatchObject(Array(2).fill({ value: { a: 9, b: 3 } }));
});

test("an encrypted payload, which no form shows, is replaced only after a question", async () => {
  const opened = [{ ...variable("order", "json", null), encryption: true }];
  const written = fakeVariables(...opened);
  render(<OpenDialog />);
  const store = new FormVariables(processFamily, "i", opened);
  const initialData = { kind: "car" };
  expect((await store.submit({ initialData, formData: initialData }, "order")).ok).toBe(true);
  for (const [answer, count] of [
    ["Cancel", 0],
    ["Replace", 1],
  ] as const) {
    const submitted = store.submit({ initialData, formData: { kind: "van" } }, "order");
    await page.getByRole("button", { name: answer }).click();
    expect([(await submitted).ok, written().length]).toEqual([count > 0, count]);
  }
  expect(written()).toMatchObject([{ body: { value: { kind: "van" }, encryption: true } }]);
});

test("files of two people are joined where the field takes them, else one replaces the other's after a question", async () => {
  const payload = (file: string) => ({ one: [{ id: file, name: file }], more: [{ id: file, name: file }] });
  const written = fakeVariables(variable("p", "json", payload("a")));
  render(<OpenDialog />);
  const store = new FormVariables(processFamily, "i", [variable("p", "json", {})]);
  const look = (maxFiles: number) => ({ label: "", isReadOnly: false, maxFiles });
  const readLooks = async () => new Map(Object.entries({ one: look(1), more: look(2) }));
  const submitted = store.submit({ initialData: {}, formData: payload("b"), readLooks }, "p");
  await page.getByRole("button", { name: "Replace" }).click();
  expect((await submitted).ok).toBe(true);
  const [{ body }] = written() as [SentCall];
  expect(body).toMatchObject({ value: { one: [{ name: "b" }], more: [{ name: "a" }, { name: "b" }] } });
});

test("an untouched field keeps what others have stored, and a default value is new", async () => {
  const opened = [variable("due", "date", "2025-01-01"), variable("list", "json", [1])];
  const written = fakeVariables(variable("due", "date", "2025-02-02"), variable("vote", "string", "yes"));
  const formData = { due: "2025-01-01", list: [1], vote: "no", kind: "car" };
  const store = new FormVariables(processFamily, "i", opened);
  expect((await store.submit({ formData, initialData: formData }, "")).ok).toBe(true);
  expect(written().map(({ body }) => body)).toMatchObject([[{ name: "kind", value: "car" }]]);
});

test("a field that was left empty becomes a variable without a value, which takes a number later", async () => {
  const secret = { ...variable("pin", "string", "x"), encryption: true };
  const written = fakeVariables(
    secret,
    variable("rate", "string", null),
    variable("note", "string", "theirs"),
  );
  const store = new FormVariables(processFamily, "i", [secret, variable("rate", "string", null)]);
  const blank = { due: null, note: null, pin: null, rate: null };
  await store.submit({ initialData: blank, formData: { ...blank, rate: 3 }, types: { due: "date" } }, "");
  expect(written().map(({ body }) => body)).toMatchObject([
    [{ name: "due", type: "date", value: null }],
    { name: "rate", type: "double", value: 3 },
  ]);
});

test("until a task has filled a form in, it shows what the start form has asked for, and then stores it", async () => {
  const fields = variable("hr$leave", "json", [{ name: "days", type: "number" }, { name: "note" }]);
  const opened = [fields, variable("days", "double", 5), variable("other", "string", "x")];
  const dataOf = async (variables: WorkflowVariable[]) =>
    initialFormData(
      variables,
      "hr$leave",
      await findSharedData(variables, { form: null, payload: "hr$leave" }, "k"),
    ).data;
  const data = await dataOf(opened);
  expect(data).toEqual({ days: 5 });
  const written = fakeVariables(...opened);
  const store = new FormVariables(processFamily, "i", opened);
  expect((await store.submit({ initialData: data, formData: data }, "hr$leave")).ok).toBe(true);
  expect(written()).toMatchObject([{ body: { name: "hr$leave", type: "json", value: { days: 5 } } }]);
  // A case doesn't list the fields.
  expect(await dataOf(opened.slice(1))).toEqual({ days: 5, other: "x" });
  const filled = [{ ...fields, value: { note: "skiing" } }, ...opened];
  expect(await dataOf(filled)).toEqual({ note: "skiing" });
  // Another form, with which a task has corrected that, or emptied it.
  for (const days of [7, null])
    expect(await dataOf([variable("hr$plan", "json", { days }), ...opened])).toEqual({ days });
});

test("a field that a form only shows follows what a script or another form has changed since, and stores it", async () => {
  const opened = [
    variable("hr$leave", "json", { days: 7, cost: 50, note: "skiing" }),
    variable("hr$approval", "json", { days: 5, cost: 50, fee: "35.50", note: "fine" }),
    variable("days", "double", 5),
    // The same amount, which the form shows with its cents.
    variable("fee", "double", 35.5),
    // The other form only shows it, too, and has kept the former value.
    variable("cost", "double", 60),
    // The script that has filled the form in has left it out.
    variable("team", "string", "Sales"),
  ];
  const formOf = (name: string, readOnly: string[]) => {
    const fields = ["days", "cost", "fee", "team"].map((propertyPath) => ({
      propertyPath,
      readOnly: readOnly.includes(propertyPath),
    }));
    const design = { controls: fields.map((runtime, id) => ({ id: `${id}`, runtime, designer: {} })) };
    const [number, text] = [{ type: "number" }, { type: "string" }];
    const properties = { days: number, cost: number, fee: text, team: text };
    const schema = { $id: "root", type: "object", properties, required: [] };
    const content = { schema: JSON.stringify(schema), design: JSON.stringify(design) };
    return { id: name, versionId: "1", namespace: "hr", name, defaultLocale: "en", content };
  };
  fakeService(({ url }) => {
    if (url.searchParams.get("name")) return { definitions: [formOf("leave", ["cost"])] };
    return url.pathname.endsWith("/leave")
      ? formOf("leave", ["cost"])
      : formOf("approval", ["days", "cost", "fee", "team"]);
  });
  const payload = "hr$approval";
  const shared = await findSharedData(opened, { form: { id: "approval", versionId: "1" }, payload }, "k");
  const { data } = initialFormData(opened, payload, shared);
  const all = { days: 7, cost: 60, fee: "35.50", note: "fine", team: "Sales" };
  expect(data).toEqual(all);
  const written = fakeVariables(...opened);
  const store = new FormVariables(processFamily, "i", opened);
  expect((await store.submit({ initialData: data, formData: data }, payload)).ok).toBe(true);
  expect(written()).toMatchObject([{ body: { value: all } }]);
});

test("a name that the designer gives, such as text_1, is the same field in forms that label it alike", async () => {
  const labels: Record<string, string> = {
    k: "Cost center",
    details: "Last name",
    contact: "First name",
    check: "Cost center",
    approval: "Cost center",
    k1: "Account",
  };
  const formOf = (name: string, versionId: string | null = null) => {
    const properties = { text_1: { type: "string" } };
    const runtime = { propertyPath: "text_1", label: { text: labels[versionId ?? ""] ?? labels[name] } };
    const design = { controls: [{ id: "1", runtime, designer: {} }] };
    const schema = { $id: "root", type: "object", properties, required: [] };
    const content = { schema: JSON.stringify(schema), design: JSON.stringify(design) };
    return {
      id: name,
      versionId: versionId ?? `${name}2`,
      namespace: "hr",
      name,
      defaultLocale: "en",
      content,
    };
  };
  fakeService(({ url }) => {
    const name = url.searchParams.get("name");
    if (name) return { definitions: [formOf(name)] };
    return formOf(url.pathname.split("/").at(-1) ?? "", url.searchParams.get("versionId"));
  });
  const entered = variable("text_1", "string", "4711");
  const filled = [
    variable("hr$check", "json", { text_1: "4712" }),
    variable("hr$contact", "json", { text_1: "Ann" }),
  ];
  const dataOf = async (name: string, older?: { id: string; versionId: string }) => {
    const payload = `hr$${name}`;
    const variables = [...(older ? [] : filled), variable(payload, "json", [{ name: "text_1" }]), entered];
    const form = older ?? { namespace: "hr", name, version: "" };
    return findSharedData(variables, { form, payload }, "k");
  };
  expect(await dataOf("details")).toEqual({});
  expect(await dataOf("approval")).toEqual({ text_1: "4712" });
  // The start form has got another label since.
  expect(await dataOf("k", { id: "k", versionId: "k1" })).toEqual({ text_1: "4711" });
});

// Which type and value it is, the table in entered-value.test.ts tells.
test.each<[type: string | null, entered: unknown, sent: object | null]>([
  ["string", "old", null],
  ["integer", "12", { type: "integer", value: 12 }],
  ["date", "soon", { type: "string", value: "soon" }],
  [null, 42, [{ type: "double", value: 42 }]],
])("a field for a variable of type %s with %j is sent as %j", async (type, entered, sent) => {
  const variables = type ? [variable("x", type, "old")] : [];
  const written = fakeVariables(...variables);
  const store = new FormVariables(processFamily, "i", variables);
  const initialData = type ? { x: "old" } : {};
  expect((await store.submit({ initialData, formData: { x: entered } }, "")).ok).toBe(true);
  expect(written().map(({ body }) => body)).toMatchObject(sent ? [sent] : []);
});

test("a refused variable fails the submission, and the next one writes only what is missing", async () => {
  let status = 500;
  const variables = [variable("refused", "string", ""), variable("count", "double", 1)];
  const calls = fakeService(({ line, body }) => {
    if (line.endsWith("/refused")) return status;
    const { name, value } = (body ?? {}) as WorkflowVariable;
    if (Array.isArray(body)) variables.push(...body);
    return { _embedded: { variables: variables.map((v) => (v.name === name ? { ...v, value } : v)) } };
  });
  const store = new FormVariables(processFamily, "i", variables.slice());
  const initialData = { refused: "", count: 1 };
  const formData = { refused: "a", count: 1, added: "b" };
  expect(await store.submit({ initialData, formData }, "")).toEqual({
    ok: false,
    reason: "Could not save refused.",
  });
  status = 204;
  calls.length = 0;
  expect((await store.submit({ initialData, formData: { ...formData, count: 2 } }, "")).ok).toBe(true);
  expect(calls.filter(({ body }) => body).map(({ body }) => body)).toMatchObject([
    { name: "refused" },
    { name: "count" },
  ]);
  calls.length = 0;
  expect((await store.submit({ initialData, formData: { refused: "a", count: 2 } }, "")).ok).toBe(true);
  expect(calls.filter(({ body }) => body).map(({ body }) => body)).toMatchObject([
    { name: "added", value: null },
  ]);
});

test("a row that was stored though the connection broke is still the same row when it is corrected", async () => {
  const payload = variable("p", "json", { rows: [] });
  const row = (text: string) => ({ rows: [{ "qz5mc-row-id": "a", text }] });
  let isDown = false;
  fakeService(({ body }) => {
    if (isDown) return 503;
    if (!body) return { _embedded: { variables: [{ ...payload }] } };
    payload.value = (body as WorkflowVariable).value;
    isDown = JSON.stringify(body).includes("first");
    return isDown ? 503 : {};
  });
  const store = new FormVariables(caseFamily, "i", [{ ...payload }]);
  const initialData = { rows: [] };
  expect((await store.submit({ initialData, formData: row("first") }, "p")).ok).toBe(false);
  isDown = false;
  expect((await store.submit({ initialData, formData: row("corrected") }, "p")).ok).toBe(true);
  expect(payload.value).toEqual(row("corrected"));
});

test("a capture task sends exactly its three variables", async () => {
  const calls = fakeService(() => 204);
  const variables = [variable("wf_task_config", "json", { type: "capture_file" })];
  const own = { ...task, assignee: "me" };
  await complete({ family: processFamily, task: own, variables }, "", { id: "scan", newFileId: "" });
  expect(calls[0]?.body).toEqual({
    action: "complete",
    variables: [
      variable("learningJSON", "json", {}),
      variable("newFileId", "string", ""),
      variable("upFileId", "string", "scan"),
    ],
  });
});

test("what was corrected in a delegated capture task is there for its owner", async () => {
  const calls = fakeService(() => ({ _embedded: { variables: [] } }));
  const learningJson = { requestItems: [] };
  const delegated = { ...task, assignee: "me", delegationState: "pending" };
  const capture = { id: "scan", newFileId: "", learningJson };
  expect(await resolve({ family: processFamily, task: delegated, variables: [] }, capture)).toBe(true);
  expect(calls.flatMap(({ body }) => (body ? [body] : []))).toMatchObject([
    [{ name: "learningJSON", type: "json", value: learningJson }],
    { action: "resolve" },
  ]);
});

test("a task that is offered to others, has ended or passed to another person meanwhile changes nothing in its instance", async () => {
  const lent = { ...taskRow, assignee: "me", delegationState: "pending" };
  let open: object[] = [taskRow];
  let status = 200;
  let isOffered = false;
  const variables = [variable("amount", "string", "5")];
  const answer = () => ({
    caseDefinitionName: "C",
    modelContent: {},
    _embedded: { "case-tasks": open, caseModels: [{ id: "m" }], variables },
  });
  const calls = fakeService(({ body }) => {
    const { action } = readRecord(body);
    if (action === "claim" && !isOffered) return 403;
    if (action === "claim" && open[0] !== taskRow && open[0] !== lent) return 409;
    return action === "complete" && status !== 200 ? status : answer();
  });
  const onDone = vi.fn();
  const opened = { family: caseFamily, task, variables };
  render(<TaskForm {...opened} onEntries={() => {}} onDone={onDone} />);
  await page.getByRole("textbox", { name: "amount" }).fill("7");
  await page.getByRole("button", { name: "COMPLETE" }).click();
  await expect.poll(() => useNotification.getState().current?.severity).toBe("error");
  isOffered = true;
  for (const [now, problem] of [
    [[], "The task has already ended."],
    [[{ ...taskRow, assignee: "ann" }], "The task is assigned to ann."],
    [[lent], "The task was delegated"],
  ] as const) {
    open = [...now];
    await page.getByRole("button", { name: "COMPLETE" }).click();
    await expect.element(page.getByRole("alert")).toHaveTextContent(problem);
  }
  const sent = () => calls.flatMap(({ body }) => (body ? [readRecord(body)] : []));
  expect(sent().filter(({ action }) => action !== "claim")).toEqual([]);
  calls.length = 0;
  open = [taskRow];
  status = 400;
  await page.getByRole("button", { name: "COMPLETE" }).click();
  // The history names the assignee, so only that person writes. Nobody keeps a task that can't be completed.
  await expect
    .poll(sent)
    .toMatchObject([
      { action: "claim", assignee: "me" },
      { value: "7" },
      { action: "complete" },
      { action: "unclaim" },
    ]);
  status = 200;
  await page.getByRole("button", { name: "COMPLETE" }).click();
  await expect.poll(() => onDone.mock.calls).toHaveLength(1);
  expect(sent().slice(-2)).toMatchObject([{ action: "claim" }, { action: "complete" }]);
});

test("entries for a task that was delegated and came back meanwhile can be saved, so that it can be opened again", async () => {
  const variables = [variable("amount", "string", "5")];
  const delegated = { ...taskRow, assignee: "me", delegationState: "pending" };
  const calls = fakeService(() => ({
    caseDefinitionName: "C",
    modelContent: {},
    _embedded: { "case-tasks": [delegated], caseModels: [{ id: "m" }], variables },
  }));
  render(
    <TaskForm family={caseFamily} task={task} variables={variables} onEntries={() => {}} onDone={() => {}} />,
  );
  await page.getByRole("textbox", { name: "amount" }).fill("7");
  await page.getByRole("button", { name: "Save" }).click();
  await expect.poll(() => calls.map(({ body }) => readRecord(body).value)).toContain("7");
});

test("a task doesn't end with half a date", async () => {
  const calls = fakeService(() => ({ caseDefinitionName: "C", modelContent: {} }));
  const opened = { family: caseFamily, task, variables: [variable("due", "date", "")] };
  render(<TaskForm {...opened} onEntries={() => {}} onDone={() => {}} />);
  const due = page.getByLabelText("Value of due");
  await due.click();
  await userEvent.keyboard("1220");
  const read = calls.length;
  await page.getByRole("button", { name: "COMPLETE" }).click();
  await expect.element(due).toHaveFocus();
  expect(calls).toHaveLength(read);
});

test("another person's task can be completed by the initiator if the model says so, else it has no buttons", async () => {
  const properties = {
    assignment: JSON.stringify({ assignment: { initiatorCanCompleteTask: true } }),
    possibleoutcomes: "Agreed,Refused",
  };
  const opened = { family: caseFamily, task: { ...task, assignee: "ann" }, variables: [] };
  function show(startUserId: string): void {
    fakeService(({ line }) => {
      if (line.includes("/models/m"))
        return { modelContent: { childShapes: [{ resourceId: "vote", properties }] } };
      if (line.includes("/models?"))
        return { _embedded: { caseModels: [{ id: "m", caseDefinitionId: "c:1:7" }] } };
      return { id: "i", caseDefinitionId: "c:1:7", startUserId };
    });
    render(<TaskForm {...opened} onEntries={() => {}} onDone={() => {}} />);
  }
  show("ann");
  await expect.element(page.getByText("The task is assigned to ann.")).toBeVisible();
  expect(page.getByRole("button", { name: "Agreed" }).elements()).toEqual([]);
  show("me");
  await expect.element(page.getByRole("button", { name: "Agreed" })).toBeVisible();
});

test("a task can't be ended while its outcomes are unknown", async () => {
  let status = 500;
  fakeService((call) => (call.line.includes("/models/v1") && status !== 200 ? status : answerModel(call)));
  render(
    <TaskForm family={processFamily} task={task} variables={[]} onEntries={() => {}} onDone={() => {}} />,
  );
  await expect.element(page.getByText("The outcomes could not be loaded.")).toBeVisible();
  expect(page.getByRole("button").elements()).toHaveLength(1);
  status = 200;
  await page.getByRole("button", { name: "Try again" }).click();
  await expect.element(page.getByRole("button", { name: "Approve" })).toBeVisible();
});

test("whoever may not read models can complete a task, after a question", async () => {
  const calls = fakeService(({ line, body }) => {
    if (line.includes("/models")) return 403;
    const tasks = [{ ...taskRow, assignee: "me" }];
    return body ? 204 : { processDefinitionId: "k:1:7", _embedded: { tasks } };
  });
  const onDone = vi.fn();
  const opened = { family: processFamily, task: { ...task, assignee: "me" }, variables: [] };
  render(
    <>
      <OpenDialog />
      <TaskForm {...opened} onEntries={() => {}} onDone={onDone} />
    </>,
  );
  for (const [answer, sent] of [
    ["Cancel", []],
    ["Complete", [{ action: "complete", outcome: "COMPLETE" }]],
  ] as const) {
    await page.getByRole("button", { name: "COMPLETE", exact: true }).click();
    await page.getByRole("dialog").getByRole("button", { name: answer, exact: true }).click();
    await expect.poll(() => calls.flatMap(({ body }) => body ?? [])).toEqual(sent);
  }
  expect(onDone).toHaveBeenCalledOnce();
});

test("only an editor that reports an unchanged document lets the completion go on, each frame by its own client", async () => {
  const check = async (hasChanged?: boolean) => {
    const frame = document.body.appendChild(
      Object.assign(document.createElement("iframe"), { id: editorFrameId, src: "about:blank" }),
    );
    const ask = (answer: (changed: boolean) => void) => hasChanged !== undefined && answer(hasChanged);
    vi.stubGlobal("EditorAPI", { getInstance: () => ({ document: { hasChanged: ask } }) });
    vi.useFakeTimers();
    const checked = checkDocument();
    vi.advanceTimersByTime(10_000);
    vi.useRealTimers();
    frame.remove();
    return (await checked).ok;
  };
  expect([await check(true), await check(false), await check()]).toEqual([false, true, false]);
  expect(await checkDocument()).toMatchObject({ reason: "Cannot find the document editor!" });
});

test("a debug run completes each task of an activity, and remembers whose task it took over", async () => {
  const tasks = ["me", "ann"].map((assignee) => ({ ...taskRow, id: assignee, assignee }));
  // A third task was completed before the dialog opened.
  const [endedTask, earlier] = [
    { id: "old", endTime: "2025-01-01" },
    { index: 0, assignment: "bob" },
  ];
  const ended = variable("_tmp_task_ended_variable_vote", "boolean", true);
  const calls = fakeService((call) => {
    if (call.line.startsWith("POST /workflow/v1/tasks")) return tasks.shift() ? 204 : 404;
    if (call.line.includes("/historic-task-instances?"))
      return { _embedded: { "historic-task-instances": Array(3 - tasks.length).fill(endedTask) } };
    if (call.line.includes("/tasks?")) return { _embedded: { tasks } };
    return { ...answerModel(call), variables: tasks.length === 0 ? [ended] : [] };
  });
  const [onEnd, onOverride] = [vi.fn(), vi.fn()];
  render(
    <TaskExecutionDialog
      executionOpen
      curActivity={{ resourceId: "vote", taskOverride: [earlier] }}
      curInstanceId="i"
      onExecuteSuccess={onEnd}
      setTaskOverride={onOverride}
    />,
  );
  // The service doesn't have the tasks' form, so their variables take its place.
  const fallback = page.getByRole("button", { name: "Add variable" });
  await expect.element(fallback).toBeVisible();
  await page.getByRole("button", { name: "Approve" }).click();
  await expect.element(page.getByText("2 open tasks")).not.toBeInTheDocument();
  await expect.element(fallback).toBeVisible();
  await page.getByRole("button", { name: "Reject" }).click();
  await expect.poll(() => onEnd.mock.calls).toEqual([[true, [ended]]]);
  expect(onOverride).toHaveBeenLastCalledWith([earlier, { index: 2, assignment: "ann" }]);
  expect(calls.filter(({ body }) => body).map(({ body }) => body)).toMatchObject([
    [{ name: "ballot" }],
    { outcome: "Approve" },
    [{ name: "ballot" }],
    { assignments: [{ user: "me" }] },
    { outcome: "Reject" },
  ]);
});

test("the tasks of an instance are done when none is open, whichever activity they belong to", async () => {
  fakeService(({ line }) => (line.includes("/tasks?") ? { _embedded: { tasks: [] } } : { variables: [] }));
  const onClose = vi.fn();
  render(<DebuggerTaskFormDialog taskFormOpen curInstanceId="i" onTaskFormClose={onClose} />);
  await expect.poll(() => onClose.mock.calls.length).toBe(1);
});
