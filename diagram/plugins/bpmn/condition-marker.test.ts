/*
 * Checks the diamond on one flow as its condition is set, its source moves to a gateway and that
 * move is undone.
 */
import { expect, test } from "vitest";
import { Edge } from "#diagram/shapes";
import { diagramOf, flow, model, node, task } from "#diagram/testing";
import { updateConditionMarker } from "./condition-marker.ts";

test("a flow with a condition begins with a diamond, but not at a gateway", () => {
  const diagram = diagramOf(
    model(
      task("a", 0, 0),
      task("b", 300, 0),
      node("ExclusiveGateway", "g", [0, 200, 42, 42]),
      flow("a", "b"),
    ),
  );
  diagram.layoutRules.set("layout.bpmn2_0.sequenceflow", updateConditionMarker);
  const edge = diagram.shapes.find("a-b");
  if (!(edge instanceof Edge)) throw new Error("No flow");
  const shows = () => edge.property("diagram-showdiamondmarker");
  // The rule skips flows without a parent before the edit, so the condition is set on one already
  // loaded.
  diagram.apply("Set condition", (edit) => edit.setProperty(edge, "diagram-conditiontype", "Expression"));
  expect(shows()).toBe(true);
  // The condition stays "Expression"; only the new source turns the marker off.
  diagram.apply("Dock", (edit) => edit.dock(edge, "source", diagram.shapes.find("g")));
  expect(shows()).toBe(false);
  diagram.undo();
  expect(shows()).toBe(true);
});
