/*
 * Pins down, with small inputs worked out by hand, how points, lines and boxes are measured, how
 * path data and text are taken apart, and how views and stencil sets are read. The groups about
 * figures and stencil sets share helpers: `view` wraps a drawing in markup, `box` and `line` are
 * finished views or parts of them, and `setOf` sends partial stencils through `readStencilSet`.
 * What the tests share are functions and strings, so each one builds the objects that it examines.
 */
import { describe, expect, test } from "vitest";
import "#diagram/testing";
import {
  Bounds,
  getAngle,
  isPointInLine,
  isPointInPolygone,
  lineOffset,
  Outline,
  readStencilSet,
  SpatialIndex,
  textLines,
} from "#diagram/core";
import type { StencilJson, StencilSetJson } from "#diagram/stencilsets";
import { diagramNamespace } from "#diagram/stencilsets";
import { resizePart } from "./figure-part.ts";
import { parsePath, pathPoints, stretchPath } from "./path-data.ts";
import { parseView } from "./view-markup.ts";

const point = (x: number, y: number) => ({ x, y });

// The y axis points down, so the point at 0, -10 lies above the start and gives 90, while 10, 10
// lies below on the right and gives 315 rather than 45.
test("angles run against the clock from the right", () => {
  const degrees = [point(10, 0), point(0, -10), point(-10, 0), point(0, 10), point(10, 10)].map((to) =>
    getAngle(point(0, 0), to),
  );
  expect(degrees).toEqual([0, 90, 180, 270, 315]);
});

test.each([
  ["beyond the end of a level line", [11, 0], [0, 0], [10, 0], 1, true],
  ["beyond the end of a sloped line", [10.5, 10.5], [0, 0], [10, 10], 1, false],
  ["5 above a level line", [50, 5], [0, 0], [100, 0], 5, true],
  ["5 above a sloped line", [50, 45], [0, 0], [100, 100], 5, false],
  ["4 above a sloped line", [50, 46], [0, 0], [100, 100], 5, true],
] as const)("a point %s", (_, at, from, to, tolerance, hit) => {
  const [place, start, end] = [at, from, to].map(([x, y]) => point(x, y));
  // The first three operands only narrow the types. Were one missing, the result would be
  // undefined, which fails against false as well as against true.
  expect(place && start && end && isPointInLine(place, start, end, tolerance)).toBe(hit);
});

// The triangle covers what lies on or below the diagonal from 0, 0 to 10, 10. So 5, 0 on an edge
// and 10, 10 on a corner count, 7, 3 is inside, and 2, 5 is outside because its y exceeds its x.
test("corners and edges belong to a polygon", () => {
  const triangle = [point(0, 0), point(10, 0), point(10, 10)];
  const inside = [point(5, 0), point(10, 10), point(7, 3), point(2, 5)].map((at) =>
    isPointInPolygone(at, triangle),
  );
  expect(inside).toEqual([true, true, true, false]);
});

test("no rectangle has a corner that isn't a number", () => {
  expect(() => new Bounds(0, 0, Number.NaN, 1)).toThrow(RangeError);
});

// At 1e300 adding one leaves a number unchanged, so an index that walked from cell to cell by
// counting up would not come to an end here. The far box also has no width and must be found all
// the same.
test("a shape is found wherever it is", () => {
  const index = new SpatialIndex<string>();
  const far = new Bounds(1e300, 0, 1e300, 60);
  index.set("far", far);
  index.set("near", new Bounds(0, 0, 100, 60));
  expect([...index.search(far)]).toEqual(["far"]);
});

// Further pairs after a move are lines, and small letters count from the current point. A curve
// adds only its end, not its control points. The flags of an arc may be written without gaps: in
// "0 0110 10" the rotation 0 is followed by the flags 0 and 1 and the step 10 10, which leads from
// 0, 10 to 10, 20.
describe("path data", () => {
  test.each([
    [
      "M0 0 10 10 20 0",
      [
        [0, 0],
        [10, 10],
        [20, 0],
      ],
    ],
    [
      "m10 10h5v-5",
      [
        [10, 10],
        [15, 10],
        [15, 5],
      ],
    ],
    [
      "M0 0C0-10 10-10 10 0",
      [
        [0, 0],
        [10, 0],
      ],
    ],
    [
      "M0 10a10 10 0 0110 10",
      [
        [0, 10],
        [10, 20],
      ],
    ],
    [
      "M0 0L10 0L10 10zl5 5",
      [
        [0, 0],
        [10, 0],
        [10, 10],
        [15, 15],
      ],
    ],
  ])("%s", (data, points) => {
    expect(pathPoints(parsePath(data))).toEqual(points.map(([x = 0, y = 0]) => point(x, y)));
  });

  test("stretches into another rectangle", () => {
    // Widths double from 10 to 20 and heights stay at 10. Absolute points are scaled and shifted,
    // so 10 0 becomes 25 5. The relative step 0 10 must not be shifted and stays as it is, and the
    // radii 5 5 become 10 5.
    const data = parsePath("M0 0L10 0l0 10A5 5 0 0 1 0 10Z");
    expect(stretchPath(data, new Bounds(0, 0, 10, 10), new Bounds(5, 5, 25, 15))).toBe(
      "M5 5L25 5l0 10A10 5 0 0 1 5 15Z",
    );
  });

  // In turn: a line without a move before it, half a pair, an unknown letter, a number after the
  // closing command, and no data at all.
  test.each(["L0 0", "M0", "M0 0X", "M0 0Z5", ""])("%j is refused", (data) => {
    expect(() => parsePath(data)).toThrow(SyntaxError);
  });
});

describe("text", () => {
  // Each UTF-16 unit is 10 wide, so a limit of 62 holds six of them and an emoji, which takes two
  // units, is 20 wide.
  const measure = (text: string) => text.length * 10;
  // "the payout" is exactly 100 wide and still fits. Three emojis at a limit of 32 must not be cut
  // after the third unit, as that would split a pair. At a limit of 5 not even one fits, but each
  // line takes one so that the wrapping gets on. Runs of spaces shrink to one, and empty lines
  // stay except at the end.
  test("breaks behind the last separator that fits, or within a long word", () => {
    expect(textLines("Approve the payout", 100, measure)).toEqual(["Approve", "the payout"]);
    expect(textLines("pay-out now", 62, measure)).toEqual(["pay-", "out", "now"]);
    expect(textLines("Donaudampfschiff", 62, measure)).toEqual(["Donaud", "ampfsc", "hiff"]);
    expect(textLines("😀😀😀", 32, measure)).toEqual(["😀", "😀", "😀"]);
    expect(textLines("😀😀", 5, measure)).toEqual(["😀", "😀"]);
    expect(textLines("a\vb", undefined, measure)).toEqual(["a b"]);
    expect(textLines("a  b\n\nc\n\n", undefined, measure)).toEqual(["a b", "", "c"]);
  });

  // Bounds the work instead of the seconds. A line holds 20 units, so 20,000 letters make 1,000
  // lines. Measuring the whole rest for each line would add up to about 10 million units, against
  // the 2 million allowed for "x".
  test.each(["word ", "x"])("a long text of %j is wrapped in time by its length", (part) => {
    let measured = 0;
    const lines = textLines(part.repeat(20_000), 200, (text) => {
      measured += text.length;
      return measure(text);
    });
    // Spaces at the breaks may vanish, so this checks only a lower limit on what remains.
    expect(lines.join("").length).toBeGreaterThanOrEqual(20_000);
    expect(measured).toBeLessThan(100 * 20_000 * part.length);
  });

  // Three lines of 12 make a block of 36. Centered on the place, their baselines would be at -6, 6
  // and 18, and half of `LABEL_LINE_DISTANCE` lifts them by one more.
  test("hangs from, stands on, or surrounds its place", () => {
    const offsets = (align: "top" | "middle" | "bottom") =>
      [0, 1, 2].map((index) => lineOffset(index, 3, align, 12));
    expect([offsets("bottom"), offsets("top"), offsets("middle")]).toEqual([
      [-24, -12, 0],
      [12, 24, 36],
      [-7, 5, 17],
    ]);
  });
});

/**
 * Declares the prefix `dg`, without which the attributes for resizing and anchors couldn't be
 * parsed. The one group is what the readers of figures look for.
 */
const view = (drawing: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" xmlns:dg="${diagramNamespace}"><g>${drawing}</g></svg>`;
const box =
  '<rect id="bg_frame" x="0" y="0" width="100" height="60" fill="#fff" dg:resize="horizontal vertical"/>';
const line = view('<path d="M0 0L100 0" stroke="#000"/>');

/**
 * Spreading comes last on both levels, so a test can override any default. Even `stencils` itself
 * can be replaced through `more`, which the tests of faulty sets rely on.
 */
const setOf = (stencils: Partial<StencilJson>[], more: Partial<StencilSetJson> = {}) =>
  readStencilSet({
    namespace: "http://test/set#",
    stencils: stencils.map((stencil) => ({
      type: "node",
      id: "Task",
      title: "Task",
      view: view(box),
      ...stencil,
    })),
    ...more,
  });

describe("a figure", () => {
  const stencilOf = (drawing: string) => {
    const { root } = setOf([{ view: view(drawing) }]);
    if (root?.type !== "node") throw new Error("No node");
    return root;
  };

  // The node doubles from 100 by 60 to 200 by 120. The mark without anchors moves its middle from
  // 50 to 100 and keeps its width, hence 90 to 110. With "right bottom" it stays 40 away from the
  // right side, hence 140 to 160. With "left right" it stretches from 40 to 160, though it has no
  // `resize`.
  test("keeps what is anchored at its sides when it grows", () => {
    const mark = (anchors: string) =>
      `<rect x="40" y="50" width="20" height="10" fill="#000" dg:anchors="${anchors}"/>`;
    const { figure } = stencilOf(box + ["", "left top", "right bottom", "left right"].map(mark).join(""));
    const boxes = figure.parts.map((part) => resizePart(part, figure.size, { width: 200, height: 120 }));
    expect(boxes.map(({ left, top, right }) => [left, top, right])).toEqual([
      [0, 0, 200],
      [90, 105, 110],
      [40, 50, 60],
      [140, 110, 160],
      [40, 105, 160],
    ]);
  });

  // The point 2, 2 is about 18 from the center, beyond the radius of 15, while 15, 2 is 13 away.
  // The rectangle would cover both, but inherits from its group that it has neither fill nor
  // stroke, so it must not count.
  test("is hit where it is painted", () => {
    const round = stencilOf(
      '<circle cx="15" cy="15" r="15" fill="#fff"/><g fill="none" stroke="none"><rect x="0" y="0" width="30" height="30"/></g>',
    );
    expect(
      [point(2, 2), point(15, 2)].map((at) =>
        Outline.of(round, round.defaults).covers(at, round.figure.size),
      ),
    ).toEqual([false, true]);
  });

  test("never brings code into the page", () => {
    const cleaned = parseView(
      view(
        `<script>x</script><a href="javascript:x"><rect onload="x" onclick="x"/></a><foreignObject/><animate/>`,
      ),
    );
    // Lists each element followed by the names of its attributes. So `data-link` belongs to the
    // rectangle, and the link has kept no attribute.
    const text = Array.from(cleaned.getElementsByTagName("*"), ({ nodeName, attributes }) => [
      nodeName,
      ...Array.from(attributes, ({ name }) => name),
    ]).flat();
    expect(text).toEqual(["g", "a", "rect", "data-link"]);
  });
});

describe("a stencil set", () => {
  test.each([
    [{ namespace: "" }, "Namespace definition missing in stencilset."],
    [{ stencils: undefined }, "Stencilset corrupt."],
    [{ stencils: [{ type: "Node" }] }, "Type is not defined."],
    [{ stencils: [null] }, "Stencil 1 is not defined."],
    [
      { stencils: [{ type: "node", id: "A", title: "A", propertyPackages: "all", properties: [{ id: 5 }] }] },
      "The id 5 is not a text.",
    ],
  ])("says what is wrong with it: %j", (faults, problem) => {
    // The cast lets faulty sets past the type check. Stencils are counted from 1 in the messages,
    // and "Node" with a capital is not accepted as a type.
    expect(() => setOf([], faults as unknown as StencilSetJson)).toThrow(problem);
  });

  // Ids match regardless of case: the stencil's "Name" replaces the value of the package's "name",
  // but not its position. That is why "note" from the package still comes before "level".
  test("lists choices by number first, and prefers a stencil's own properties", () => {
    const set = setOf(
      [
        {
          propertyPackages: ["basics"],
          properties: [
            { id: "Name", value: "own" },
            { id: "level", type: "Choice", items: ["10", "2", "b"].map((value) => ({ value })) },
          ],
        },
      ],
      { propertyPackages: [{ name: "basics", properties: [{ id: "name" }, { id: "note" }] }] },
    );
    const properties = [...(set.root?.properties.values() ?? [])];
    expect(properties.map(({ key, value }) => [key, value])).toEqual([
      ["diagram-name", "own"],
      ["diagram-note", ""],
      ["diagram-level", ""],
    ]);
    expect(properties[2]?.items.map(({ value }) => value)).toEqual(["2", "10", "b"]);
  });

  test("has rules for connecting, containing and replacing", () => {
    const { rules, stencil } = setOf(
      [
        { id: "Task", roles: ["Step"] },
        { id: "End", roles: ["Step"] },
        { id: "Box" },
        { id: "Flow", type: "edge", view: line },
      ],
      {
        rules: {
          connectionRules: [{ role: "Flow", connects: [{ from: "Task", to: "Step" }] }],
          cardinalityRules: [
            { role: "End", maximumOccurrence: 1, incomingEdges: [{ role: "Flow", maximum: 1 }] },
            { role: "Task", outgoingEdges: [{ role: "Flow", maximum: 1 }] },
            // As an extension lifts a limit.
            { role: "End" },
          ],
          containmentRules: [{ role: "Box", contains: ["Step"] }],
          morphingRules: [{ role: "Step", baseMorphs: ["End"] }],
          layoutRules: [
            { role: "Step", out: { t: 9 }, in: { t: 2 } },
            { role: "Step", out: { t: 0.5, r: 3, b: 0 } },
          ],
        },
      },
    );
    const [task, end, holder, flow] = ["Task", "End", "Box", "Flow"].map((id) => stencil(id));
    if (!task || !end || !holder || !flow) throw new Error("A stencil is missing");
    // A stencil with the neighbors that count against limits. The rules take either such a shape
    // or a bare stencil.
    const shape = (kind: typeof task, more = {}) => ({
      stencil: kind,
      children: [],
      incoming: [],
      outgoing: [],
      ...more,
    });
    // This edge already leaves `busy` and uses up the one that Task allows. A second one is
    // refused, but `present` itself may be connected again, as it doesn't count against itself.
    // End takes another incoming edge because the later rule for it names no limit.
    const present = shape(flow);
    const busy = shape(task, { outgoing: [present] });
    expect([
      rules.canConnect({ edge: flow, source: task, target: end }),
      rules.canConnect({ edge: flow, source: end, target: task }),
      rules.canConnect({ edge: flow, source: busy, target: end }),
      rules.canConnect({ edge: present, source: busy, target: end }),
      rules.canConnect({ edge: flow, source: task, target: shape(end, { incoming: [present] }) }),
    ]).toEqual([true, false, false, true, true]);
    // The last case fails because the box already holds an End: the later rule without limits
    // lifted the one for incoming edges, but `maximumOccurrence` still holds.
    expect([
      rules.canContain(holder, task),
      rules.canContain(task, end),
      rules.canContain(shape(holder, { children: [shape(end)] }), end),
    ]).toEqual([true, false, false]);
    // The base morph comes first, ahead of the stencil that was asked about.
    expect(rules.morphStencils(task)).toEqual([end, task]);
    expect(rules.connectMorph(task, end)).toBe(flow);
    expect([
      rules.incomingEdgeStencils({ target: end }),
      rules.outgoingEdgeStencils({ source: busy }),
      rules.sourceStencils({ edge: flow }),
      rules.targetStencils({ edge: flow, source: task }),
      rules._nodesWithRole("http://test/set#Step"),
    ]).toEqual([[flow], [], [task], [task, end], [task, end]]);
    // For the same role the later `out` replaces the earlier one, so t is 0.5 and not 9. A side
    // that is absent or 0 counts as 1. The later rule has no `in`, so the earlier one stays in
    // force for that direction.
    expect(rules.getLayoutingRules(task, flow, "out")).toEqual({ t: 0.5, r: 3, b: 1, l: 1 });
    expect(rules.getLayoutingRules(task, flow, "in")).toEqual({ t: 2, r: 1, b: 1, l: 1 });
  });
});
