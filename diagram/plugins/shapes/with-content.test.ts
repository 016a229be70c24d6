import { expect, test } from "vitest";
import { diagramOf, flow, model, node, task } from "#diagram/testing";
import { getAllShapesToConsider } from "./with-content.ts";

test("a node takes along what sits on its border, and a flow takes nothing", () => {
  const timer = { ...node("BoundaryTimerEvent", "timer", [0, 0, 30, 30]), dockers: [{ x: 50, y: 79 }] };
  const a = task("a", 0, 0, { outgoing: [{ resourceId: "timer" }] });
  const { canvas, shapes } = diagramOf(model(a, timer, task("b", 300, 0), flow("a", "b")));
  const taken = (id: string) =>
    getAllShapesToConsider(
      canvas,
      [shapes.find(id)].flatMap((shape) => shape ?? []),
    ).map(({ resourceId }) => resourceId);
  expect(taken("a")).toEqual(["a", "timer"]);
  expect(taken("a-b")).toEqual(["a-b"]);
});
