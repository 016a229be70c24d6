/*
 * Checks the diagram model as plain data, without rendering a canvas: edits, section resizing,
 * edge ends, export and import. Most cases start from `diagram`, which puts the given decisions
 * after the three default sections, so index 3 is the first decision. The expected numbers rest on
 * that default layout, two sections of 480 by 150 with one above the other, and on decisions of 60
 * by 45.
 */
import { expect, test } from "vitest";
import { DefaultDrdModel } from "../default-drd-model.ts";
import { decision, diagram } from "../testing/diagram.ts";
import {
  boxOf,
  constructedModel,
  type DrdNode,
  drdModelJson,
  getNodeById,
  isDrdJson,
  sections,
} from "./drd-json.ts";
import { getEdgeParams } from "./edge-geometry.ts";
import * as edits from "./edits.ts";
import { exportPayload } from "./export-payload.ts";
import { type Corner, resizeSections } from "./resize.ts";

const box = (x: number, y: number, width: number, height: number) => ({ x, y, width, height });

test("a dropped decision is stored with exactly these members, and is the only selected node", () => {
  const { drd } = diagram([decision("a", 10, 10, { selected: true })]);
  const { nodes } = edits.addDecision(drd, { x: 5, y: 150 }, sections.encapsulated.id);
  // The decision that was selected before loses the member altogether; it isn't set to false.
  expect(nodes[3]).not.toHaveProperty("selected");
  // Comparing text instead of objects also pins the order of the members. The id is generated, so
  // it is replaced first; one that doesn't fit the pattern, 0 or digits ending in 00, stays and
  // fails the comparison.
  expect(JSON.stringify(nodes[4]).replace(/drdnode_(0|\d+00)"/, 'ID"')).toBe(
    '{"id":"ID","type":"custom","data":{"label":"","id":"Decision","selected":false,"width":60,"height":45},' +
      '"position":{"x":5,"y":150},"className":"decisionElement","parent":"EncapsulatedDecisionsSection",' +
      '"stencil":{"id":"Decision"},"sourcePosition":"top","targetPosition":"","selected":true,"width":60,"height":45,' +
      '"displayName":"","isNewNode":true,"positionAbsolute":{"x":5,"y":150},"originalPosition":{"x":5,"y":150}}',
  );
});

test("a diagram whose positions aren't numbers is refused", () => {
  // Only the first of the four positions has two numbers. The others are numeric strings, a
  // missing `y` and `null`, which has to give false and not throw.
  const at = (position: unknown) => ({ drd: { nodes: [{ id: "a", position }], edges: [] } });
  expect([{ x: 0, y: 1.5 }, { x: "0", y: "1" }, { x: 0 }, null].map(at).map(isDrdJson)).toEqual([
    true,
    false,
    false,
    false,
  ]);
});

test.each([
  ["an encapsulated decision to an output decision", "low2>top", true],
  ["two output decisions", "top>top2", true],
  ["an output decision to an encapsulated one", "top>low2", false],
  ["a decision to itself", "low>low", false],
  ["a pair twice", "low>low2", false],
  ["a pair in reverse", "low2>low", false],
  ["a decision to a section", `low>${sections.output.id}`, false],
])("connecting %s", (_, requirement, isAllowed) => {
  const nodes = [
    decision("top", 0, 0),
    decision("top2", 99, 0),
    decision("low", 0, 200),
    decision("low2", 99, 200),
  ];
  // `low>low2` is connected first in each case, so the pair twice and the pair in reverse meet an
  // edge that exists. The message names the requirement, which tells a refusal of the second from
  // one of the first where the two differ.
  const build = expect(() => diagram(nodes, ["low>low2", requirement]));
  if (isAllowed) build.not.toThrow();
  else build.toThrow(`${requirement} is refused`);
});

test("deleting decisions takes their edges and `outgoing` entries, and never a section", () => {
  // Only `c` and `e` are selected. Four of the five edges touch one of them, which leaves `b>d`.
  const nodes = ["a", "b", "c", "d", "e"].map((id) => decision(id, 0, 0, { selected: "ce".includes(id) }));
  const { drd } = diagram(nodes, ["a>c", "b>c", "c>d", "b>d", "e>a"]);
  // The sections are selected as well, to show that deleting passes them over. If one went,
  // `slice(3)` below would no longer start at the first decision.
  const selectedSections = drd.nodes.map((node) =>
    node.type === "parent" ? { ...node, selected: true } : node,
  );
  const left = edits.deleteSelectedDecisions({ ...drd, nodes: selectedSections });
  expect(left.edges.map(({ id }) => id)).toEqual(["drdflow__edge-b-d"]);
  // The strict comparison also tells a missing member from an undefined one: `a` loses its last
  // edge and must end up with no `outgoing` at all.
  expect(left.nodes.slice(3)).toStrictEqual([
    nodes[0],
    { ...nodes[1], outgoing: [{ id: "drdflow__edge-b-d" }] },
    nodes[3],
  ]);
});

test.each([
  ["flush with the corner", 420, 105, true],
  ["half out", 450, 10, false],
  ["into the other section", 10, 200, false],
])("moving a decision %s", (_, x, y, isAccepted) => {
  const node = decision("a", 10, 10);
  // The move only proposes a place; settling accepts or reverts it. At 420, 105 the decision ends
  // at 480, 150, just on the section's corner, while at 450 it would end at 510 and goes back to
  // 10, 10.
  const settled = edits.settleDecision(edits.moveDecision(node, { x, y }), diagram([node]).drd.nodes);
  const position = isAccepted ? { x, y } : node.position;
  expect(settled).toMatchObject({ position, originalPosition: position, parent: sections.output.id });
});

// The first numbers are the proposed box of the corner's own section. The second are the `x`, `y`
// and width of the whole block, then the heights of the upper and the lower section. Each axis is
// judged by itself: in "past a left edge", 101 cuts into decision `a` at 100, so `x` and width
// return to 0 and 480, while 49 is still above its top at 50 and is taken.
test.each<[string, Corner, number[], number[]]>([
  ["up and left", "top-left", [-50, -50, 530, 200], [-50, -50, 530, 200, 150]],
  ["onto the left and top edges of a decision", "top-left", [100, 50, 380, 100], [100, 0, 380, 150, 150]],
  ["past a left edge", "top-left", [101, 49, 379, 101], [0, 49, 480, 101, 150]],
  ["onto the right and bottom edges", "bottom-right", [0, 150, 360, 95], [0, 0, 360, 150, 95]],
  ["past the right and bottom edges", "bottom-right", [0, 150, 359, 94], [0, 0, 480, 150, 150]],
])(
  "resizing %s",
  (_, corner, [px = 0, py = 0, pw = 0, ph = 0], [x = 0, y = 0, width = 0, upper = 0, lower = 0]) => {
    // `b` ends at 360 across and 245 down. A lower section of 360 by 95 that starts at 150
    // therefore just holds it, and one of 359 by 94 fails on both axes.
    const decisions = [decision("a", 100, 50), decision("b", 300, 200)];
    const start = box(0, corner.startsWith("top") ? 0 : 150, 480, 150);
    const nodes = resizeSections(diagram(decisions).drd.nodes, corner, start, box(px, py, pw, ph));
    expect(nodes?.map(boxOf)).toEqual([
      box(x, y, width, upper + lower),
      box(x, y, width, upper),
      box(x, y + upper, width, lower),
      ...decisions.map(boxOf),
    ]);
    expect(nodes?.[1]).toMatchObject({
      style: { width, height: upper },
      transform: `translate(${x}px,${y}px)`,
    });
  },
);

// Ends lie where the line between the centers crosses the borders. For 20, 90 the centers are 20
// apart across and 90 down; the lower border is a quarter of the way, so the line leaves at 30 + 5
// = 35 and arrives at 50 - 5 = 45. Boxes that coincide give no direction, and both ends fall on
// the center.
test.each([
  [100, 0, { sx: 60, sy: 22.5, tx: 100, ty: 22.5, sourcePos: "right", targetPos: "left" }],
  [20, 90, { sx: 35, sy: 45, tx: 45, ty: 90, sourcePos: "bottom", targetPos: "top" }],
  [0, 0, { sx: 30, sy: 22.5, tx: 30, ty: 22.5 }],
])("an edge to a decision at %d, %d runs between the borders", (x, y, ends) => {
  expect(getEdgeParams(box(0, 0, 60, 45), box(x, y, 60, 45))).toMatchObject(ends);
});

test("the export adds stencils and dockers, and leaves out stray nodes and loose edges", () => {
  const model = diagram([
    decision("a", 0, 0),
    decision("b", 0, 200, { width: 80 }),
    decision("c", 0, 0, { parent: "" }),
  ]);
  const edges = [
    { id: "1", source: "b", target: "a", dockers: [] },
    { id: "2", source: "gone", target: "a" },
  ];
  // The whole model is passed as the properties, so the list of keys also shows that its other
  // members stay out.
  const payload = exportPayload(model, { ...model.drd, edges }, { width: 800, height: 600 });
  expect(Object.keys(payload)).toEqual(["width", "height", "name", "namespace", "key", "position", "drd"]);
  expect(payload.drd.nodes.slice(3).map(({ stencil }) => stencil?.id)).toEqual(["Decision", "Decision"]);
  // Dockers are relative to their own node: `b` is 80 wide and lies at `y` 200, yet its point is
  // 40, 22.5.
  expect(JSON.stringify(payload.drd.edges)).toBe(
    '[{"stencil":{"id":"InformationRequirement"},"id":"1","source":"b","target":"a","dockers":[{"x":40,"y":22.5},{"x":30,"y":22.5}]}]',
  );
});

test("imported nodes are rebuilt for the canvas, and canvas flags can be stripped", () => {
  // The label starts as "a", and the name in `properties` has to replace it.
  const nodes = constructedModel(diagram([decision("a", 0, 0, { type: "", properties: { name: "Risk" } })]));
  expect(getNodeById("a", nodes)).toMatchObject({
    type: "custom",
    data: { label: "Risk" },
    style: { width: 60 },
  });
  expect(nodes[0]).toMatchObject({ className: "parent expandedDecisionsSection nodrag" });
  // `nodrag` belongs to the rebuilt nodes, so a default model fetched afterwards must not have it.
  expect(DefaultDrdModel.getdefaultModel().drd.nodes[0]?.className).toBe("parent expandedDecisionsSection");
  expect(drdModelJson<Partial<DrdNode>>([{ selected: false, draggable: true }])).toEqual([
    { selected: false },
  ]);
});
