import { createElement } from "react";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { CommentList, TerminateDialog } from "#perspectives/process/instances";
import { caseFamily, processFamily, readTask, type Task } from "#perspectives/process/services";
import { fakeService, pageOf } from "#perspectives/process/services/testing";
import { defaultConfig } from "#shell/config";
import { updateAppContext, useNotification } from "#shell/context";
import { useNavigation } from "#shell/perspective";
import { createList, OpenDialog, openDialog } from "#shell/widgets";
import { render } from "#shell/widgets/testing";
import { taskActions } from "./task-actions.tsx";
import { loadTaskInstances, useTaskInstances } from "./task-instances.ts";
import { leaveLinkedTask, taskListOptions } from "./task-list-query.ts";

const tasks = Array.from({ length: 55 }, (_, number) => ({ id: `t${number}` }));

test.each([
  ["t34", ["0", "10", "20", "30"], 1],
  ["unknown", ["0", "10", "20", "30", "40", "50"], 0],
])("a link to the task %s turns the pages, and is followed once", async (id, offsets, opened) => {
  const calls = fakeService((call) => pageOf("tasks", tasks, call));
  useNavigation.setState({ deepLink: { action: "viewTask", id, searchId: "" }, urlLoaded: false });
  const open = vi.fn();
  const list = createList(taskListOptions(processFamily, open));
  await list.reload();
  expect(calls.map(({ url }) => url.searchParams.get("offset"))).toEqual(offsets);
  expect(list.state().page).toBe(offsets.length - 1);
  await list.reload();
  expect(calls).toHaveLength(offsets.length + 1);
  expect(open).toHaveBeenCalledTimes(opened);
});

test("the query has the service's order and its family's names, and a priority's bound is left out", async () => {
  const calls = fakeService(() => ({}));
  await createList({
    ...taskListOptions(caseFamily, () => {}),
    scope: { definitionKey: "a&b", unassignedOnly: true, instanceId: "i", currentOnly: true },
    filters: [{ column: "priority", operator: "gt", filter: "50" }],
  }).reload();
  expect(calls[0]?.line).toBe(
    "GET /workflow/v1/case/tasks?caseDefinitionKey=a%26b&unassigned=true&offset=0&count=10&sort=createTime&order=desc" +
      "&includeTaskLocalVariables=true&caseInstanceId=i&minimumPriority=51&filterByCurrentSubscription=true",
  );
});

test("the list comes back with the query that it had, also from a link, which finds its task among all", async () => {
  fakeService((call) => pageOf("tasks", tasks, call));
  const filters = [{ column: "assignee", operator: "eq", filter: "f.nilsen" }];
  const open = () => createList(taskListOptions(processFamily, () => {}));
  await createList({ ...taskListOptions(processFamily, () => {}), rowsPerPage: 50, filters }).reload();
  expect(open().state()).toMatchObject({ rowsPerPage: 50, filters });
  useNavigation.setState({ deepLink: { action: "viewTask", id: "t3", searchId: "" }, urlLoaded: false });
  const list = open();
  await list.reload();
  expect(list.state()).toMatchObject({ rowsPerPage: 10, filters: [] });
  leaveLinkedTask(processFamily, list);
  expect(list.state()).toMatchObject({ rowsPerPage: 50, filters });
});

test("a task's instance is found among thousands, and looked for only once", async () => {
  const instances = Array.from({ length: 2500 }, (_, number) => ({
    id: `i${number}`,
    name: `No. ${number}`,
  }));
  const calls = fakeService((call) => pageOf("process-instances", instances, call));
  const shown = ["i3", "i1400", "ended"].map((instanceId) => ({ instanceId }) as Task);
  await loadTaskInstances(processFamily, shown.slice(0, 2));
  expect(calls).toHaveLength(2);
  await loadTaskInstances(processFamily, shown);
  await loadTaskInstances(processFamily, shown);
  expect(calls).toHaveLength(5);
  expect(useTaskInstances.getState()).toMatchObject({ i1400: { name: "No. 1400" }, ended: null });
});

test("a rejection has an outcome, also when none is configured, and asks first if the task knows none", async () => {
  render(createElement(OpenDialog));
  const record = { id: "t1", name: "Order", processInstanceId: "i1", assignee: "me" };
  const calls = fakeService((call) => (call.body ? 204 : pageOf("tasks", [record], call)));
  const process = { ...defaultConfig.process, approve_action: "Pay", reject_action: "" };
  updateAppContext({ config: { ...defaultConfig, process } });
  const actions = taskActions(processFamily, { onOpen() {}, onComments() {}, onChanged() {} });
  updateAppContext({ config: defaultConfig });
  const task = readTask(processFamily, record) as Task;
  const run = (name: string) => actions.find(({ label }) => label === name)?.run(task);
  await run("Pay");
  for (const answer of ["Cancel", "Reject"]) {
    const rejection = run("Reject");
    await page.getByRole("dialog", { name: "Reject Order" }).getByRole("button", { name: answer }).click();
    await rejection;
  }
  expect(calls.flatMap(({ body }) => body ?? [])).toEqual([
    { action: "complete", outcome: "Pay" },
    { action: "complete", outcome: "Reject" },
  ]);
});

test("an outcome that the task doesn't have is sent only after a question, and a step that fails then is reported", async () => {
  render(createElement(OpenDialog));
  const record = {
    id: "t1",
    name: "Bill",
    processInstanceId: "i1",
    taskDefinitionKey: "check",
    assignee: "me",
  };
  const properties = { possibleoutcomes: "Approve:Pay,Send_back" };
  const job = { id: "j", elementName: "Transfer", exceptionMessage: "No account" };
  const calls = fakeService((call) => {
    if (call.body) return 204;
    if (call.line.includes("failedasync-jobs")) return { _embedded: { "failedasync-jobs": [job] } };
    if (call.line.includes("/models/m"))
      return { modelContent: { childShapes: [{ resourceId: "check", properties }] } };
    if (call.line.includes("/models?")) return { _embedded: { models: [{ id: "m", key: "k", version: 1 }] } };
    if (call.line.includes("/tasks?")) return pageOf("tasks", [record], call);
    return { id: "i1", processDefinitionId: "k:1:7" };
  });
  const actions = taskActions(processFamily, { onOpen() {}, onComments() {}, onChanged() {} });
  const run = (name: string) =>
    actions.find(({ label }) => label === name)?.run(readTask(processFamily, record) as Task);
  const rejection = run("Reject");
  const question = page.getByRole("dialog", { name: "Reject Bill" });
  await expect.element(question.getByText("This task ends with Pay or Send_back")).toBeVisible();
  await question.getByRole("button", { name: "Cancel" }).click();
  await rejection;
  await run("Approve");
  expect(calls.flatMap(({ body }) => body ?? [])).toEqual([{ action: "complete", outcome: "Approve" }]);
  await expect
    .poll(() => useNotification.getState().current?.text)
    .toBe("The task is completed, but its instance has failed at Transfer: No account");
});

test("a comment that is still being typed goes along with a delegated task, and stays with a terminated instance", async () => {
  const record = { id: "t1", name: "Order", processInstanceId: "i1", assignee: "me" };
  const calls = fakeService((call) => (call.body ? 204 : pageOf("tasks", [record], call)));
  render(createElement(OpenDialog));
  render(createElement(CommentList, { family: processFamily, instanceId: "i1" }));
  const comment = page.getByRole("textbox", { name: "New comment" });
  await comment.fill("Call her by Friday");
  const actions = taskActions(processFamily, { onOpen() {}, onComments() {}, onChanged() {} });
  actions.find(({ label }) => label === "Delegate")?.run(readTask(processFamily, record) as Task);
  await page.getByRole("combobox", { name: "User" }).fill("f.nilsen");
  await userEvent.keyboard("{Enter}");
  await expect
    .poll(() => calls.flatMap(({ body }) => body ?? []))
    .toMatchObject([{ message: "Call her by Friday" }, { action: "delegate", assignee: "f.nilsen" }]);
  await comment.fill("Withdrawn");
  const onTerminate = vi.fn(async () => true);
  const instance = { id: "i1", name: "Order 7" };
  openDialog((onClose) =>
    createElement(TerminateDialog, { instance, family: processFamily, onTerminate, onClose }),
  );
  await page.getByRole("button", { name: "Terminate" }).click();
  await expect.poll(() => onTerminate.mock.calls.length).toBe(1);
  expect(calls.at(-1)?.body).toMatchObject({ message: "Withdrawn" });
});
