/*
 * Checks how a pool and its lanes share room when they are resized, moved, added, nested or
 * deleted, and what that does to the tasks and flows in them. `open` builds a new diagram around
 * one pool and stores it in the shared `diagram`, so it has to run before the helpers that look up
 * shapes. Changes go through `apply`, which also undoes and redoes them; the expectations then
 * mostly compare canvas positions read back with `place`, `heights` and `bends`.
 */
import { beforeEach, describe, expect, test } from "vitest";
import { Bounds } from "#diagram/core";
import { type Diagram, Edge, type Edit, Node, type ShapeJson } from "#diagram/shapes";
import { diagramOf, flow, model, node, task } from "#diagram/testing";
import { moveShapes } from "../shapes/move-shapes.ts";
import { dragCorner, resizeNode } from "../shapes/resize-node.ts";
import { arrangePool } from "./arrange-pool.ts";
import { mergeDeletedLanes } from "./delete-lanes.ts";
import { moveBorder } from "./drag-borders.ts";

/**
 * Positions are relative to the parent, whose caption band takes the first 30 units. A lane in the
 * 600 wide pool is therefore 570 wide, and a lane within that lane must be given 540.
 */
const lane = (id: string, top: number, height: number, childShapes: ShapeJson[] = [], width = 570) =>
  node("Lane", id, [30, top, width, height], { childShapes, properties: { name: id } });

let diagram: Diagram;

/** A pool at 100, 100. */
function open(height: number, lanes: ShapeJson[], ...flows: ReturnType<typeof flow>[]) {
  diagram = diagramOf(model(node("Pool", "pool", [100, 100, 600, height], { childShapes: lanes }), ...flows));
  // The rule that arranges lanes is registered by hand, since no editor with plugins is started
  // here.
  diagram.layoutRules.set("layout.bpmn2_0.pool", (edit, pool) => arrangePool(edit, pool as Node));
}

const find = (id: string): Node => {
  const shape = diagram.shapes.find(id);
  if (!(shape instanceof Node)) throw new Error(`No ${id}`);
  return shape;
};
/** Left, top, width and height on the canvas. */
const place = (id: string) => {
  const { left, top, width, height } = find(id).absoluteBounds;
  return [left, top, width, height];
};
/**
 * Pairs of canvas top and height for each id, so that gaps or overlaps between lanes show up as
 * well.
 */
const heights = (...ids: string[]) => ids.map((id) => [place(id)[1], place(id)[3]]);
/**
 * Leaves out the first and last point, which are the ends of the edge, and gives an empty list for
 * anything that isn't an edge.
 */
const bends = (id: string) => {
  const edge = diagram.shapes.find(id);
  return edge instanceof Edge ? edge.points.slice(1, -1).map(({ x, y }) => [x, y]) : [];
};

/** Edits, and sees to it that undo and redo are exact. */
function apply(change: (edit: Edit) => void) {
  // The diagram is left in the state after the redo, so the expectations that follow test the
  // redone change, not just the first run.
  const before = diagram.toJson();
  diagram.apply("Change", change);
  const after = diagram.toJson();
  diagram.undo();
  expect(diagram.toJson()).toEqual(before);
  diagram.redo();
  expect(diagram.toJson()).toEqual(after);
}
/**
 * Takes the right and bottom border on the canvas, whereas `place` returns width and height.
 */
const resize = (id: string, [left, top, right, bottom]: [number, number, number, number]) =>
  apply((edit) => resizeNode(edit, find(id), new Bounds(left, top, right, bottom)));
const remove = (id: string) =>
  apply((edit) => {
    // Has to come before the removal, while the lane still holds the content that another lane is
    // to take over.
    mergeDeletedLanes(edit, [find(id)]);
    edit.remove(find(id));
  });

describe("a pool of two lanes", () => {
  beforeEach(() =>
    open(
      250,
      [lane("a", 0, 100, [task("t", 50, 10)]), lane("b", 100, 150, [task("u", 250, 20)])],
      flow("t", "u", { bends: [{ x: 430, y: 150 }] }),
    ),
  );

  test("shares a new height among them, with what stands in them and the flows over them", () => {
    resize("pool", [100, 100, 700, 600]);
    expect(heights("a", "b")).toEqual([
      [100, 200],
      [300, 300],
    ]);
    // The middle of the task was 50 below the top of its lane. Twice the height puts it at 100, so
    // the task moves down by 50, from 110 to 160, and keeps its size.
    expect(place("t")).toEqual([180, 160, 100, 80]);
    expect(bends("t-u")).toEqual([[430, 200]]);
  });

  test("grows with a lane, which stays where it was pulled to", () => {
    resize("a", [130, 100, 700, 260]);
    expect(heights("pool", "a", "b")).toEqual([
      [100, 310],
      [100, 160],
      [260, 150],
    ]);
    expect(place("u")).toEqual([380, 280, 100, 80]);
    // Pulls the left and upper border out by 20 each. The lane above keeps its height of 160 and
    // moves up to 80, and the pool widens to the left, while the tasks keep their horizontal
    // position.
    resize("b", [110, 240, 700, 410]);
    expect(heights("pool", "a", "b")).toEqual([
      [80, 330],
      [80, 160],
      [240, 170],
    ]);
    expect([place("pool")[0], place("pool")[2], place("a")[0]]).toEqual([80, 620, 110]);
    expect([place("t")[0], place("u")[0]]).toEqual([180, 380]);
  });

  test("leaves no bend of a flow in what moves up when a lane gets lower", () => {
    open(
      350,
      [lane("a", 0, 200, [task("t", 50, 10)]), lane("b", 200, 150, [task("u", 80, 20)])],
      flow("t", "u", {
        bends: [
          { x: 230, y: 255 },
          { x: 260, y: 255 },
        ],
      }),
    );
    resize("a", [130, 100, 700, 200]);
    // The task moves up by 100 with its lane and now spans 220 to 300. The bends at 255 would lie
    // inside it if they stayed where they were.
    expect(place("u")).toEqual([210, 220, 100, 80]);
    expect(bends("t-u").filter(([, y = 0]) => y > 220)).toEqual([]);
  });

  test("can't get smaller than what stands in it", () => {
    resize("pool", [100, 100, 700, 600]);
    // Far beyond the opposite corner, so the result is the smallest size allowed. The right side
    // of `u` is 380 from the pool's left, which leaves 10 beside it.
    const pulled = dragCorner(find("pool"), "southeast", { x: -500, y: -500 }, false);
    expect([pulled.width, pulled.height]).toEqual([390, 250]);
  });

  test("gives lanes new places, and flows between them new ways", () => {
    apply((edit) => moveShapes(edit, [find("a")], { x: 10, y: 110 }));
    expect(heights("pool", "b", "a")).toEqual([
      [100, 250],
      [100, 150],
      [250, 100],
    ]);
    expect([place("t"), place("u")]).toEqual([
      [180, 260, 100, 80],
      [380, 120, 100, 80],
    ]);
    const { points } = diagram.shapes.find("t-u") as Edge;
    // Each segment must be horizontal or vertical, give or take less than one unit. The last point
    // has no successor and passes.
    expect(
      points.every(({ x, y }, index) => {
        const next = points[index + 1];
        return !next || Math.abs(next.x - x) < 1 || Math.abs(next.y - y) < 1;
      }),
    ).toBe(true);
  });

  test("lets a border move as far as there is room, and then pushes on", () => {
    const move = (by: number) =>
      apply((edit) => moveBorder(edit, { above: find("a"), below: find("b") }, by));
    move(5);
    expect(heights("pool", "a", "b")).toEqual([
      [100, 250],
      [100, 105],
      [205, 145],
    ]);
    // The border moved from 200 to 205, but the task keeps its canvas position, so its distance to
    // the top of the lane drops from 20 to 15.
    expect(place("u")[1]).toBe(220);
    // The lower lane can give up only 5 more, from 145 to 140. The other 40 make the pool higher,
    // from 250 to 290.
    move(45);
    expect(heights("pool", "a", "b")).toEqual([
      [100, 290],
      [100, 150],
      [250, 140],
    ]);
  });
});

test("a new lane pushes on what the pool would cover", () => {
  open(100, [lane("a", 0, 100)]);
  const { stencil } = find("a");
  apply((edit) => {
    edit.add(new Node("other", find("pool").stencil, new Bounds(100, 220, 700, 320)), edit.canvas);
    edit.add(new Node("beside", stencil, new Bounds(800, 150, 900, 300)), edit.canvas);
  });
  // The pool grows by 150 and would reach 350. The other pool moves from 220 to 370, which keeps
  // the gap of 20, while the lane at the right isn't under the pool and stays.
  apply((edit) => edit.add(new Node("b", stencil, new Bounds(0, 100, 500, 250)), find("pool")));
  expect(heights("pool", "other", "beside")).toEqual([
    [100, 250],
    [370, 100],
    [150, 150],
  ]);
});

describe("a deleted lane", () => {
  const three = [
    lane("a", 0, 100, [task("t", 50, 10)]),
    lane("b", 100, 100, [task("u", 250, 10)]),
    lane("c", 200, 100, [task("v", 400, 10)]),
  ];
  const everywhere = () => ["t", "u", "v"].map(place);

  test.each([
    [
      "b",
      "c",
      [
        [100, 100],
        [200, 200],
      ],
      ["a", "c"],
    ],
    [
      "c",
      "b",
      [
        [100, 100],
        [200, 200],
      ],
      ["a", "b"],
    ],
  ] as const)(
    "%s leaves its room and content to %s, and nothing moves",
    (deleted, successor, rooms, left) => {
      open(300, three, flow("t", "u"), flow("u", "v"));
      // Read before the removal, because `find` throws for a lane that is gone.
      const [before, content] = [everywhere(), find(deleted).children];
      remove(deleted);
      expect(heights(...left)).toEqual(rooms);
      expect(content.map(({ parent }) => parent)).toEqual([find(successor)]);
      expect([place("pool")[3], everywhere()]).toEqual([300, before]);
      expect((diagram.shapes.find("t-u") as Edge).getTarget()).toBe(find("u"));
    },
  );

  test("goes with everything if it has lanes of its own, and the pool shrinks", () => {
    // Lanes of its own make the difference: instead of a neighbour taking over the room, the pool
    // loses the 100 and the lane below moves up by as much.
    const inner = [lane("x", 0, 60, [], 540), lane("y", 60, 40, [], 540)];
    open(300, [lane("a", 0, 100), lane("b", 100, 100, inner), lane("c", 200, 100, [task("v", 400, 10)])]);
    remove("b");
    expect(heights("pool", "a", "c")).toEqual([
      [100, 200],
      [100, 100],
      [200, 100],
    ]);
    expect(place("v")).toEqual([530, 210, 100, 80]);
  });
});

describe("lanes in a lane", () => {
  test("share its height, each level 30 further right, and push on what is below", () => {
    const inner = [lane("x", 0, 60, [], 540), lane("y", 60, 40, [task("t", 20, 0)], 540)];
    open(250, [lane("a", 0, 100, inner), lane("b", 100, 150)]);
    resize("a", [130, 100, 700, 300]);
    expect(["x", "y", "b"].map(place)).toEqual([
      [160, 100, 540, 120],
      [160, 220, 540, 80],
      [130, 300, 570, 150],
    ]);
    // Pulls the innermost lane 20 to the right and 10 down. The width passes to the pool and to
    // the sibling `x`, the height to the lane around it and the pool, and `b` moves down by 10.
    resize("y", [160, 220, 720, 310]);
    expect(heights("pool", "a", "b")).toEqual([
      [100, 360],
      [100, 210],
      [310, 150],
    ]);
    expect([place("pool")[2], place("x")[2]]).toEqual([620, 560]);
  });

  test("take over what stood in it, and give it back when the last of them is deleted", () => {
    open(250, [lane("a", 0, 100, [task("t", 50, 10)]), lane("b", 100, 150, [task("u", 250, 20)])]);
    const before = [place("t"), place("u")];
    // The lane `b` no longer stands below `a` but fills it, so the pool shrinks to the 150 of `b`.
    apply((edit) => edit.moveInto(find("b"), find("a")));
    expect([place("pool")[3], place("a"), place("b")]).toEqual([
      150,
      [130, 100, 570, 150],
      [160, 100, 540, 150],
    ]);
    expect(find("t").parent).toBe(find("b"));
    // Only the left of `u` is compared, since its lane has moved up from 200 to 100.
    expect([place("t"), place("u")[0]]).toEqual([before[0], before[1]?.[0]]);
    remove("b");
    expect([place("a")[3], find("u").parent]).toEqual([150, find("a")]);
  });
});
