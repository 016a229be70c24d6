/*
 * Drives the real modeler element in a browser while answerCalls stands in for the services. The
 * tests share module state: updateAppContext chooses the tenant, openModel sets the model that is
 * open there, and placeModeler shows it in an element of the page. That state outlives a test, so
 * each one ends by leaving its models and removing its element.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { readRecord, readText } from "#base/json";
import { defineWorkflowModeler, type ModelRepository } from "#modelers/workflow";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { leaveModel, placeModeler, shownModeler } from "./modeler.ts";
import { nameOf, openedModel, openModel } from "./open-model.ts";
import { saveModel } from "./save-model.ts";

const origin = { id: "3", deploymentSpace: "TENANT", sourceType: null, version: 1 };
const model = (name: string) => ({
  resourceId: "canvas",
  properties: { process_id: name, name },
  stencil: { id: "BPMNDiagram" },
  childShapes: [],
  bounds: { lowerRight: { x: 900, y: 600 }, upperLeft: { x: 0, y: 0 } },
});

// Outside the tests, whose time limit a busy machine would spend on loading the modeler's modules.
await defineWorkflowModeler();

// Tenant a has Payout open and tenant b Intake. Going back to a without opening anything again has
// to bring Payout back.
test("after a change of the tenant the modeler shows the model that is open there", async () => {
  const screen = document.body.appendChild(document.createElement("div"));
  const places = ["a", "b"].map((tenantId) => ({ baseUrl: "https://one.example", tenantId, userId: "" }));
  const enter = (tenantId: string) => updateAppContext({ baseUrl: "https://one.example", tenantId });
  // Gives an empty text while no modeler is there, so polling can start before it has loaded.
  const shownName = () => readText(readRecord(readRecord(shownModeler()?.processModelJSON).properties).name);
  enter("a");
  openModel(model("Payout"), origin);
  let leave = placeModeler(screen);
  await expect.poll(shownName).toBe("Payout");
  leave?.();
  enter("b");
  openModel(model("Intake"), origin);
  leave = placeModeler(screen);
  await expect.poll(shownName).toBe("Intake");
  leave?.();
  enter("a");
  placeModeler(screen);
  await expect.poll(shownName).toBe("Payout");
  // Three placements must not leave more than one modeler in the document.
  expect(document.querySelectorAll("workflow-modeler")).toHaveLength(1);
  places.forEach(leaveModel);
  screen.remove();
});

test("a model that is opened while another one is deployed stays open", async () => {
  const place = { baseUrl: "https://one.example", tenantId: "a", userId: "" };
  const screen = document.body.appendChild(document.createElement("div"));
  // The switch happens inside the answer to the deployment: Payout is left and Intake opened
  // before saveModel hears that it succeeded. What it does after that must not touch Intake.
  answerCalls(({ line }) => {
    if (!line.startsWith("POST")) return { _embedded: { models: [] } };
    leaveModel(place);
    openModel(model("Intake"), origin);
    return Response.json({ id: "v1", key: "Payout", version: 1 }, { status: 201 });
  });
  updateAppContext(place);
  openModel(model("Payout"), { ...origin, id: null });
  placeModeler(screen);
  await saveModel();
  const opened = openedModel();
  expect(opened && nameOf(opened)).toBe("Intake");
  leaveModel(place);
  screen.remove();
});

// The same steps with two answers to the form's request: 200 must lead to one deployment, 500 to
// none.
test.each([
  ["is deployed with", 200],
  ["isn't deployed without", 500],
])("a model %s the form that was chosen for a task last", async (_, status) => {
  let answer = () => {};
  // The body stays open until answer() is called, so the test decides how long the form takes to
  // load.
  const content = new ReadableStream({
    start(stream) {
      answer = () => {
        stream.enqueue(new TextEncoder().encode("{}"));
        stream.close();
      };
    },
  });
  const sent = answerCalls(({ line, headers }) => {
    // The form's request is told by its proxy header, not by its line, and gets the body that is
    // held back.
    if (/definitions/.test(`${headers.qvProxyUrl}`)) return new Response(content, { status });
    const isSave = line.startsWith("POST");
    return isSave ? Response.json({ id: "v1" }, { status: 201 }) : { _embedded: { models: [] } };
  });
  const countSaves = () => sent.filter(({ line }) => line.startsWith("POST")).length;
  const modelerClass = customElements.get("workflow-modeler");
  // The spy still calls the real method. It is there to catch the function that the modeler is
  // given for reading forms, so that the test can call it as the modeler would.
  const register = vi.spyOn(modelerClass?.prototype, "registerFormContentProvider");
  onTestFinished(() => register.mockRestore());
  const place = { baseUrl: "https://one.example", tenantId: "a", userId: "" };
  const screen = document.body.appendChild(document.createElement("div"));
  updateAppContext(place);
  openModel(model("Payout"), { ...origin, id: null });
  placeModeler(screen);
  const [readForm] = register.mock.lastCall as [(id: string) => Promise<unknown>];
  // Not awaited, because it can't finish before answer(). The catch keeps a rejection in the 500
  // case from failing the run as unhandled.
  readForm("assessment|1").catch(() => {});
  const saved = saveModel();
  // A save that doesn't wait is through by then.
  await new Promise((resolve) => setTimeout(resolve, 100));
  // The form is still loading, so nothing may have been deployed yet.
  expect(countSaves()).toBe(0);
  answer();
  await saved;
  expect(countSaves()).toBe(status === 200 ? 1 : 0);
  leaveModel(place);
  screen.remove();
});

// Version 3 is the latest one stored. Only a model opened as "v3" may be saved on top of it;
// without an id, or with that of version 2, nothing is stored.
test.each([
  ["its id", "v3", 3, [4, 5]],
  ["no id, so that it may be another model", null, 3, []],
  ["an older version's id", "v2", 2, []],
])("leaving for a decision table stores a model that was opened with %s", async (_, id, version, stored) => {
  // Starts with version 3. The first save finds one entry and adds 1 + 3 = 4, the second finds two
  // and adds 5. Later answers name the newest as the latest.
  const versions = [3];
  answerCalls(({ line }) => {
    const isSave = line.startsWith("POST");
    if (isSave) versions.push(versions.length + 3);
    const latest = versions.at(-1);
    const model = { id: `v${latest}`, key: "Payout", version: latest };
    return isSave ? Response.json(model, { status: 201 }) : { _embedded: { models: [model] } };
  });
  const modelerClass = customElements.get("workflow-modeler");
  const register = vi.spyOn(modelerClass?.prototype, "registerModelRepository");
  onTestFinished(() => register.mockRestore());
  const place = { baseUrl: "https://one.example", tenantId: "a", userId: "" };
  const screen = document.body.appendChild(document.createElement("div"));
  updateAppContext(place);
  openModel(model("Payout"), { ...origin, id, version });
  placeModeler(screen);
  const [{ decisionTables }] = register.mock.lastCall as [ModelRepository];
  // The model stays open when it was edited while it was stored.
  const save = () => decisionTables?.saveModel(model("Payout"));
  // Saved twice, as the second time shows whether the open model took on the id of version 4.
  // Still at "v3" it would be outdated by then, like "v2" in the third case. Rejections are
  // swallowed because the stored versions decide.
  await Promise.resolve(save()).catch(() => {});
  await Promise.resolve(save()).catch(() => {});
  // Without the version 3 that was there from the start.
  expect(versions.slice(1)).toEqual(stored);
  leaveModel(place);
  screen.remove();
});
