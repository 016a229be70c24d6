import { expect, test } from "vitest";
import { diagramOf, flow, model, node, task } from "#diagram/testing";

const generated = "sid-0A1B2C3D-0A1B-4C3D-8A1B-0A1B2C3D4E5F";

const fragment = () =>
  model(
    task("approve", 0, 0, { properties: { name: "approve", overrideid: "approveClaim" } }),
    task("UserTask", 200, 0, {
      properties: { documentation: '["approve"]', link: { id: generated }, starttrigger: { id: "split" } },
    }),
    node("ThrowCompensationEvent", generated, [400, 0, 30, 30], {
      properties: { activityref: "approveClaim" },
    }),
    node("ExclusiveGateway", "split", [0, 200, 40, 40], {
      properties: { sequencefloworder: '{"sequenceFlowOrder":["yes","elsewhere"]}' },
    }),
    flow("split", "approve", { id: "yes" }),
  );

test("a copy gets new ids in its references, and keeps texts that only equal an id", () => {
  const diagram = diagramOf(model());
  expect(diagram.insert("Paste", fragment()).ok).toBe(true);
  const [approve, other, event, split, yes] = diagram.selection;
  expect(approve?.resourceId).toMatch(/^sid-/);
  expect(approve?.property("diagram-name")).toBe("approve");
  expect(other?.stencil.idWithoutNs).toBe("UserTask");
  expect(other?.property("diagram-documentation")).toBe('["approve"]');
  expect(other?.property("diagram-link")).toEqual({ id: event?.resourceId });
  expect(other?.property("diagram-starttrigger")).toEqual({ id: split?.resourceId });
  expect(split?.property("diagram-sequencefloworder")).toBe(
    `{"sequenceFlowOrder":["${yes?.resourceId}","elsewhere"]}`,
  );
});

test("a typed id stays while it is free, and is cleared in a second copy, whose references follow", () => {
  const diagram = diagramOf(model());
  const paste = () => {
    diagram.insert("Paste", fragment());
    const [approve, , event] = diagram.selection;
    return [approve?.property("diagram-overrideid"), event?.property("diagram-activityref")];
  };
  expect(paste()).toEqual(["approveClaim", "approveClaim"]);
  expect(paste()).toEqual(["", diagram.selection[0]?.resourceId]);
});
