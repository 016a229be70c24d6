/*
 * Plays cases through the HTTP routes of the workflow service and checks the outcome in its
 * runtime lists and in the history service. Decision and insurer services run alongside, because
 * the sample cases call out to others. One sandbox with sample data serves the whole file, so the
 * tests narrow their queries to their own case or to an element they drew themselves. Models come
 * either from the samples or from the sketch helpers.
 */
import { afterAll, expect, test } from "vitest";
import { drawCase, drawModel, flow, planItem, step } from "#sandbox/models/sketch";
import { withSamples } from "#sandbox/samples";
import { decision } from "#sandbox/services/decision";
import { history } from "#sandbox/services/history";
import { insurer } from "#sandbox/services/insurer";
import { openSandbox } from "#sandbox/testing";
import { workflow } from "./index.ts";

const sandbox = await openSandbox([workflow, history, decision, insurer].map(withSamples));
afterAll(() => sandbox.close());

const CASE = "/workflow/v1/case";
const HISTORY = "/workflow-history/v1/case";

type Row = { id: string } & Record<string, unknown>;

const post = (path: string, body: object) => sandbox.call<Row>("POST", path, body);

/**
 * The rows usually lie under the last segment of the path:
 * "/workflow/v1/case/case-instances?state=suspended" gives "case-instances". Where the key
 * differs, it is passed in. A missing key counts as an empty list.
 */
async function list(path: string, key = path.replace(/.*\/|\?.*/g, "")): Promise<Row[]> {
  const { body } = await sandbox.call<{ _embedded: Record<string, Row[]> }>("GET", path);
  return body._embedded[key] ?? [];
}

test("the sample cases are valid, and stay out of the lists of processes", async () => {
  const models = await list(`${CASE}/runtime/models`, "caseModels");
  expect(models).toHaveLength(2);
  for (const { id } of models) {
    const { modelContent } = (await sandbox.call<Row>("GET", `${CASE}/runtime/models/${id}`)).body;
    // The answer lists what is wrong with the model, so an empty list means that it is valid.
    expect((await post(`${CASE}/models/validate`, { modelType: "json", modelContent })).body).toEqual([]);
    // Cases and processes share one engine and its records, so the process routes must treat a
    // case's model as unknown.
    expect((await sandbox.call("GET", `/workflow/v1/runtime/models/${id}`)).status).toBe(404);
  }
  // Asks the process routes for the tasks of a case by its own id. They must find none, neither
  // running nor in the history.
  const [suspended] = await list(`${CASE}/case-instances?state=suspended`);
  expect(await list(`/workflow/v1/tasks?processInstanceId=${suspended?.id}`)).toEqual([]);
  expect(
    await list(`/workflow-history/v1/historic-task-instances?processInstanceId=${suspended?.id}`),
  ).toEqual([]);
  // The key begins with "case-" although the path doesn't, so it can't be derived from the path.
  expect(
    await list(`${CASE}/case-instances/administration/failedasync-jobs`, "case-failedasync-jobs"),
  ).toMatchObject([{ elementId: "lookUpPolicy", caseInstanceId: expect.any(String) }]);
});

test("a case calls a service, a decision and a process, and waits for people in between", async () => {
  const variables = [{ name: "netAmount", value: 20_000 }];
  const { body } = await post(`${CASE}/case-instances`, { caseDefinitionKey: "nw-water-damage", variables });
  const own = `caseInstanceId=${body.id}`;
  // An enabled item waits to be started by hand, which the trigger below does.
  const [drying] = await list(`${CASE}/plan-item-instances?${own}&state=enabled`);
  await post(`${CASE}/plan-item-instances/${drying?.id}`, { action: "trigger" });
  for (const name of [
    "Inspect the site",
    "Order drying",
    "Get an expert opinion",
    "Agree on the settlement",
  ]) {
    // Looked up anew in each round, because a task may open only when the one before it is
    // completed.
    const [task] = await list(`${CASE}/tasks?${own}&name=${name}`, "case-tasks");
    expect((await post(`${CASE}/tasks/${task?.id}`, { action: "complete" })).status).toBe(204);
  }
  // No call completes the case itself. It has to reach this state through the work done above.
  expect(await list(`${HISTORY}/historic-case-instances?${own}&includeCaseVariables=true`)).toMatchObject([
    {
      state: "completed",
      caseDefinitionName: "Water damage",
      variables: expect.arrayContaining([expect.objectContaining({ name: "policyStatusCode", value: 200 })]),
    },
  ]);
  const items = await list(`${HISTORY}/historic-plan-item-instances?${own}`);
  const timesOf = (id: string) => items.find(({ elementId }) => elementId === id);
  // Equal times are allowed, since both steps can fall into the same millisecond.
  expect(Date.parse(`${timesOf("settle")?.startTime}`)).toBeGreaterThanOrEqual(
    Date.parse(`${timesOf("inspect")?.endTime}`),
  );
  // Sorted before comparing, so the order of the rows doesn't matter, while an additional
  // terminated item would fail the test.
  const ended = await list(`${HISTORY}/historic-plan-item-instances?${own}&state=terminated`);
  expect(ended.map(({ elementId }) => elementId).toSorted()).toEqual(["orderDrying", "withdrawn"]);
});

test("a case with only optional items left is completed by hand, but not while it is suspended", async () => {
  // The listener is the only item and nobody triggers it, so it doesn't keep the case from being
  // completed by hand.
  const items = [planItem("UserEventListener", "optional")];
  await post(`${CASE}/runtime/models`, { modelContent: drawCase({ key: "open", name: "Open", items }) });
  const { id } = (await post(`${CASE}/case-instances`, { caseDefinitionKey: "open" })).body;
  // Relies on the plan model being the first row, as the item that contains the others. Triggering
  // it completes the case.
  const [planModel] = await list(`${CASE}/plan-item-instances?caseInstanceId=${id}`);
  const complete = () => post(`${CASE}/plan-item-instances/${planModel?.id}`, { action: "trigger" });
  await post(`${CASE}/case-instances/${id}`, { action: "suspend" });
  // The refused attempt must leave the case open, since the same call has to succeed once the case
  // is active again.
  expect((await complete()).status).toBe(409);
  await post(`${CASE}/case-instances/${id}`, { action: "activate" });
  await complete();
  expect(await list(`${HISTORY}/historic-case-instances?caseInstanceId=${id}`)).toMatchObject([
    { state: "completed" },
  ]);
});

test("a process starts a case, and goes on with its variables when an exit criterion ends it", async () => {
  const items = [planItem("UserEventListener", "close")];
  // Triggering the listener "close" meets the exit criterion, which ends the case without
  // completing it by hand.
  const modelContent = drawCase({ key: "twin", name: "Twin", items, exit: [{ on: ["close"] }] });
  const deployed = await post(`${CASE}/runtime/models`, { modelContent });
  // The task names the case model by its id, and hands the case's variable "verdict" to the
  // process as "result".
  const caseTask = step("CaseTask", "case", "", {
    casereference: { id: deployed.body.id },
    outparameters: { outParameters: [{ source: "verdict", target: "result" }] },
  });
  const steps = [step("StartNoneEvent", "start"), caseTask, step("EndNoneEvent", "end")];
  const flows = [flow("start", "case"), flow("case", "end")];
  const process = await post("/workflow/v1/runtime/models", {
    modelContent: drawModel({ key: "twin", name: "Twin", steps, flows }),
  });
  // The case above was deployed with the same key, "twin". Version 1 shows that each family counts
  // its versions separately.
  expect(process.body.version).toBe(1);

  const { id } = (await post("/workflow/v1/process-instances", { processDefinitionKey: "twin" })).body;
  // The test has only the id of the process, not that of the case it started, so it finds the
  // listener by its element.
  const [listener] = await list(`${CASE}/plan-item-instances?elementId=close`);
  const variables = [{ name: "verdict", value: "paid" }];
  // The variable arrives with the very trigger that ends the case, and must still reach the
  // process.
  await post(`${CASE}/plan-item-instances/${listener?.id}`, { action: "trigger", variables });
  const path = `/workflow-history/v1/historic-process-instances/${id}?includeProcessVariables=true`;
  // Reaching "end" shows that the process went on after the case task.
  expect((await sandbox.call("GET", path)).body).toMatchObject({
    endActivityId: "end",
    variables: [{ name: "result", value: "paid" }],
  });
});
