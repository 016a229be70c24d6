import { expect, test } from "vitest";
import { readRecord, readText } from "#base/json";
import { defineWorkflowModeler } from "#modelers/workflow";
import { updateAppContext } from "#shell/context";
import { leaveModel, placeModeler, shownModeler } from "./modeler.ts";
import { openModel } from "./open-model.ts";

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

test("after a change of the tenant the modeler shows the model that is open there", async () => {
  const screen = document.body.appendChild(document.createElement("div"));
  const places = ["a", "b"].map((tenantId) => ({ baseUrl: "https://one.example", tenantId }));
  const enter = (tenantId: string) => updateAppContext({ baseUrl: "https://one.example", tenantId });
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
  expect(document.querySelectorAll("workflow-modeler")).toHaveLength(1);
  places.forEach(leaveModel);
  screen.remove();
});
