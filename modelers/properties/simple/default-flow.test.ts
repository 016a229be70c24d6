/*
 * Checks that choosing a default flow clears the earlier one, on a gateway with flows to three
 * tasks, and that undo brings the earlier one back.
 */
import { expect, test } from "vitest";
import { diagramOf, flow, model, node, task } from "#diagram/testing";
import { clearOtherDefaults } from "./default-flow.ts";

test("of the flows that leave a gateway, only the last one chosen is the default", () => {
  const ids = ["a", "b", "c"];
  const diagram = diagramOf(
    model(
      node("ExclusiveGateway", "choice", [0, 0, 40, 40]),
      ...ids.map((id, index) => task(id, 200, index * 100)),
      ...ids.map((id) => flow("choice", id, { id: `to ${id}` })),
    ),
  );
  const defaults = () =>
    ids.filter((id) => diagram.shapes.find(`to ${id}`)?.properties.get("diagram-defaultflow") === true);
  // Setting the flag and clearing the others share one `apply`, so a single undo reverts both:
  // after "a" and then "b", it leaves "a" as the default.
  const choose = (id: string) =>
    diagram.apply("Choose", (edit) => {
      const chosen = diagram.shapes.find(`to ${id}`);
      if (!chosen) return;
      edit.setProperty(chosen, "diagram-defaultflow", true);
      clearOtherDefaults(edit, chosen);
    });
  choose("a");
  choose("b");
  expect(defaults()).toEqual(["b"]);
  diagram.undo();
  expect(defaults()).toEqual(["a"]);
});
