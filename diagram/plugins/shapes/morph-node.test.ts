/*
 * Builds small diagrams, morphs one node and checks what its replacement takes over. The first
 * test follows properties, flows, undo and redo through a single morph. The second morphs the same
 * event twice, so its second step starts from the result of the first.
 */
import { expect, test } from "vitest";
import type { NodeStencil } from "#diagram/core";
import type { Edge, Node } from "#diagram/shapes";
import { diagramOf, flow, model, node, task } from "#diagram/testing";
import { morphNode } from "./morph-node.ts";

test("a shape of another kind keeps its name, its values and the flows that still fit", () => {
  const diagram = diagramOf(
    model(
      node("ExclusiveGateway", "split", [100, 100, 42, 42], { properties: { name: "Which?", unknown: 1 } }),
      task("a", 300, 0),
      node("ReceiveTask", "b", [300, 200, 100, 80]),
      flow("a", "split"),
      flow("split", "a", { id: "to task" }),
      flow("split", "b"),
    ),
  );
  const before = diagram.toJson();
  const stencil = diagram.stencilSet.stencil("EventBasedGateway") as NodeStencil;
  diagram.apply("Morph", (edit) => morphNode(edit, diagram.shapes.find("split") as Node, stencil));
  const morphed = diagram.shapes.find("split");
  expect(morphed?.stencil).toBe(stencil);
  expect(morphed?.property("diagram-name")).toBe("Which?");
  // Hidden properties are copied without asking the new stencil, so a value that it doesn't
  // declare isn't lost.
  expect(morphed?.property("diagram-unknown")).toBe(1);
  expect((diagram.shapes.find("split-b") as Edge).getSource()).toBe(morphed);
  expect((diagram.shapes.find("a-split") as Edge).getTarget()).toBe(morphed);
  // An event-based gateway may not lead to a plain task, so reconnect removes this flow but docks
  // the one to the receive task anew.
  expect(diagram.shapes.find("to task")).toBeUndefined();
  diagram.undo();
  expect(diagram.toJson()).toEqual(before);
  diagram.redo();
  expect(diagram.shapes.find("split")).toBe(morphed);
});

test("an event that always interrupts doesn't take over that it doesn't", () => {
  const properties = { cancelactivity: "false", name: "late" };
  const diagram = diagramOf(model(node("BoundaryTimerEvent", "event", [100, 100, 30, 30], { properties })));
  const morph = (kind: string) =>
    diagram.apply("Morph", (edit) =>
      morphNode(edit, diagram.shapes.find("event") as Node, diagram.stencilSet.stencil(kind) as NodeStencil),
    );
  const canceled = () => `${diagram.shapes.find("event")?.property("diagram-cancelactivity")}`;
  morph("BoundarySignalEvent");
  expect(canceled()).toBe("false");
  // The value is still "false" here, but this stencil hides the property, so morphNode skips it
  // and the default shows.
  morph("BoundaryErrorEvent");
  expect(canceled()).toBe("true");
});
