import { expect, test } from "vitest";
import type { ShapeJson } from "#diagram/shapes";
import {
  dialog,
  field,
  fill,
  modeler,
  mountModelerForEachTest,
  ofShape,
  open,
  openPopup,
  press,
  select,
  selectById,
  selectRow,
  shape,
  undo,
} from "../testing/modeler-page.ts";

mountModelerForEachTest();

const edge = (target: string, stencil = "SequenceFlow", properties = {}): ShapeJson => ({
  resourceId: `to-${target}`,
  stencil: { id: stencil },
  properties,
  outgoing: [{ resourceId: target }],
  dockers: [
    { x: 20, y: 20 },
    { x: 50, y: 40 },
  ],
});

function openGateway(properties: object, edges: readonly ShapeJson[]): Promise<void> {
  const outgoing = edges.map(({ resourceId = "" }) => ({ resourceId }));
  const tasks = ["pay", "refuse", "ask"].map((name, index) =>
    shape(name, "UserTask", 300 + index * 150, { name }),
  );
  const gateway = { ...shape("choice", "ExclusiveGateway", 100, properties), outgoing };
  return open({ childShapes: [gateway, ...tasks, shape("note", "TextAnnotation", 750), ...edges] });
}

test("the flow order drops deleted flows, lists new ones last, and is saved as arranged", async () => {
  const stored = { sequenceFlowOrder: ["to-ask", "deleted", "to-refuse"] };
  await openGateway({ sequencefloworder: stored }, [
    edge("pay"),
    edge("note", "Association"),
    edge("refuse"),
    edge("ask"),
  ]);
  await select("choice");
  await openPopup("sequencefloworder");
  const cells = dialog
    .getByRole("gridcell")
    .elements()
    .filter((cell) => cell.matches("td"))
    .map((cell) => cell.textContent);
  expect(cells).toEqual(["ask", "User task", "refuse", "User task", "pay", "User task"]);
  await selectRow("pay");
  await press("Move up");
  await press("Save");
  expect(ofShape("choice").sequencefloworder).toEqual({
    sequenceFlowOrder: ["to-ask", "to-pay", "to-refuse"],
  });
  undo();
  expect(ofShape("choice").sequencefloworder).toEqual(stored);
});

test.for([
  ["", "Add", {}],
  [{ expression: null }, "Add", {}],
  ["amount is above the limit", "amount is above the ", {}],
  [{ expression: { type: "variables", left: "amount" } }, "Configured", { left: "amount" }],
] as const)("the condition %j changes only with an edit", async ([conditionexpression, summary, kept]) => {
  await openGateway({}, [edge("pay", "SequenceFlow", { conditionexpression })]);
  const before = JSON.stringify(modeler.processModelJSON);
  selectById("to-pay");
  await openPopup("conditionexpression");
  expect(field("conditionexpression", "button").textContent).toBe(summary);
  await press("Save");
  expect(JSON.stringify(modeler.processModelJSON)).toBe(before);
  await openPopup("conditionexpression");
  await fill("The flow is taken when this is true", "approved");
  await press("Save");
  expect(ofShape("to-pay")).toMatchObject({
    conditionexpression: { expression: { ...kept, type: "static", staticValue: "approved" } },
    conditiontype: "Expression",
  });
  undo();
  expect(JSON.stringify(modeler.processModelJSON)).toBe(before);
});
