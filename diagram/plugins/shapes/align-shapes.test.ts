/*
 * Checks alignNodes directly, without the plugin or a selection, on three nodes of different sizes
 * whose common box spans 0 to 530 across and 0 to 180 down.
 */
import { expect, test } from "vitest";
import { CONFIG } from "#diagram/core";
import type { Node } from "#diagram/shapes";
import { diagramOf, model, node, start } from "#diagram/testing";
import { alignNodes } from "./align-shapes.ts";

const open = () => {
  const diagram = diagramOf(
    model(
      node("UserTask", "a", [0, 0, 100, 60]),
      node("UserTask", "b", [200, 100, 160, 80]),
      start("c", 500, 10),
    ),
  );
  const nodes = ["a", "b", "c"].map((id) => diagram.shapes.find(id) as Node);
  return { diagram, nodes };
};

// Each row holds the expected left and top of a, b and c. For MIDDLE the common line is y = 90, so
// the 60 high node starts at 60, the 80 high one at 50 and the 30 high one at 75.
test.each([
  ["TOP", [0, 0], [200, 0], [500, 0]],
  ["MIDDLE", [0, 60], [200, 50], [500, 75]],
  ["BOTTOM", [0, 120], [200, 100], [500, 150]],
  ["LEFT", [0, 0], [0, 100], [0, 10]],
  ["CENTER", [215, 0], [185, 100], [250, 10]],
  ["RIGHT", [430, 0], [370, 100], [500, 10]],
] as const)("shapes come in line at the %s of all", (alignment, ...places) => {
  const { diagram, nodes } = open();
  diagram.apply("Align", (edit) => alignNodes(edit, nodes, CONFIG[`EDITOR_ALIGN_${alignment}`]));
  expect(nodes.map(({ bounds }) => [bounds.left, bounds.top])).toEqual(places);
});

// Around its middle (50, 30), a would start at (-30, -10), so it is shifted to (0, 0).
test("shapes that can take it get the greatest size, around their middle and on the canvas", () => {
  const { diagram, nodes } = open();
  diagram.apply("Size", (edit) => alignNodes(edit, nodes, CONFIG.EDITOR_ALIGN_SIZE));
  expect(nodes.map(({ bounds: { left, top, width, height } }) => [left, top, width, height])).toEqual([
    [0, 0, 160, 80],
    [200, 100, 160, 80],
    [500, 10, 30, 30],
  ]);
});
