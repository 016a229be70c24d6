/*
 * Checks which target is found under a point and what dropping a node there does to the diagram.
 * The first tests only look up targets for a node that isn't part of the diagram yet. The later
 * ones apply the drop in an edit and then read parents, docks and the points of flows. Some of
 * them build the target by hand, so that they depend on dropNodes alone. Where a node already
 * belongs to the diagram, moveShapes runs before dropNodes, as in a real drag.
 */
import { describe, expect, test } from "vitest";
import { Bounds, type NodeStencil } from "#diagram/core";
import { type Edge, Node } from "#diagram/shapes";
import { diagramOf, end, flow, model, node, start, task } from "#diagram/testing";
import { dropNodes, findDropTarget } from "./drop-target.ts";
import { moveShapes } from "./move-shapes.ts";

function open() {
  // The lane's place is relative to its pool, so on the canvas it covers 530 to 1100 across and
  // 300 to 550 down.
  const lane = node("Lane", "lane", [30, 0, 570, 250]);
  const diagram = diagramOf(
    model(
      task("a", 100, 100),
      task("b", 260, 100),
      end("end", 400, 125),
      node("SubProcess", "sub", [100, 300, 300, 200]),
      node("Pool", "pool", [500, 300, 600, 250], { childShapes: [lane] }),
      flow("a", "b"),
      flow("b", "end"),
    ),
  );
  // Centers a new node on the point and looks up its target, but leaves the diagram as it is.
  const drop = (kind: string, x: number, y: number) => {
    const stencil = diagram.stencilSet.stencil(kind) as NodeStencil;
    const dropped = new Node("new", stencil, Bounds.centered({ x, y }, stencil.figure.size));
    return { dropped, target: findDropTarget(diagram, { x, y }, [dropped]) };
  };
  return { diagram, drop };
}

// The point (230, 140) lies on the flow between a and b. A task can stand there, but an end event
// can't have an outgoing flow, so it falls through to the canvas. The timer finds the border at y
// = 184, just below a's bottom at 180, but not in a's middle. A refused container is still
// reported as the target, whereas a point off the canvas gives none at all.
test.each([
  ["UserTask", 700, 100, "container canvas", true],
  ["UserTask", 250, 400, "container sub", true],
  ["UserTask", 150, 140, "container a", false],
  ["UserTask", 800, 400, "container lane", true],
  ["UserTask", 230, 140, "edge a-b", true],
  ["EndNoneEvent", 230, 140, "container canvas", true],
  ["Lane", 700, 100, "container canvas", false],
  ["BoundaryTimerEvent", 150, 184, "border a", true],
  ["BoundaryTimerEvent", 150, 140, "container a", false],
  ["UserTask", -5, 100, undefined, undefined],
])("%s at %i, %i: %s, %s", (kind, x, y, place, accepts) => {
  const { target } = open().drop(kind, x, y);
  expect(target && `${target.kind} ${target.shape.resourceId}`).toBe(place);
  expect(target?.accepts).toBe(accepts);
});

describe("a shape that is dropped", () => {
  test("on a flow comes between its ends, and what follows makes room", () => {
    const { diagram, drop } = open();
    // The node is dropped 4 below the flow at y = 140, and the flows are still expected to be
    // straight at 140, so the drop has to bring the node in line.
    const { dropped, target } = drop("UserTask", 230, 144);
    const before = diagram.toJson();
    diagram.apply("Drop", (edit) => target && dropNodes(edit, [dropped], target));
    const [first, last] = [dropped.incoming[0], dropped.outgoing[0]] as Edge[];
    expect([first?.getSource()?.resourceId, last?.getTarget()?.resourceId]).toEqual(["a", "b"]);
    expect([first, last].map((edge) => edge?.points.map(({ y }) => y))).toEqual([
      [140, 140],
      [140, 140],
    ]);
    // The new node must start beyond 230 and b more than 130 after it, so b has to move from 260
    // to beyond 360. The end event keeps its old distance from b, 400 - 260 = 140, which shows
    // that it moved along by the same amount.
    const lefts = ["new", "b", "end"].map((id) => diagram.shapes.find(id)?.bounds.left ?? 0);
    expect(lefts[0]).toBeGreaterThan(230);
    expect((lefts[1] ?? 0) - (lefts[0] ?? 0)).toBeGreaterThan(130);
    expect((lefts[2] ?? 0) - (lefts[1] ?? 0)).toBe(140);
    // A single undo must take back the node, its flows and the shifts together, since they were
    // made in one edit.
    diagram.undo();
    expect(diagram.toJson()).toEqual(before);
  });

  test("on a flow inside a sub-process leaves the sub-process's own flow straight", () => {
    // These places are relative to the sub-process at (100, 100). Its middle and that of its tasks
    // are both at y = 170 on the canvas, so the flows inside and outside start out straight at the
    // same height.
    const content = [task("a", 20, 30), task("b", 170, 30), end("end", 320, 55)];
    const diagram = diagramOf(
      model(
        node("SubProcess", "sub", [100, 100, 370, 140], { childShapes: content }),
        end("after", 520, 155),
        flow("a", "b"),
        flow("b", "end"),
        flow("sub", "after"),
      ),
    );
    const [flowInside, ownFlow] = ["a-b", "sub-after"].map((id) => diagram.shapes.find(id)) as Edge[];
    const [sub, a] = ["sub", "a"].map((id) => diagram.shapes.find(id) as Node);
    if (!flowInside || !sub || !a) throw new Error("Missing shapes");
    // Bounds takes left, top, right and bottom, unlike the lists given to node, which end in width
    // and height. This box is centered between the two tasks.
    const dropped = new Node("new", a.stencil, new Bounds(195, 130, 295, 210));
    const target = { kind: "edge", shape: flowInside, parent: sub, accepts: true } as const;
    diagram.apply("Drop", (edit) => dropNodes(edit, [dropped], target));
    expect(ownFlow?.points.map(({ y }) => y)).toEqual([170, 170]);
  });

  test("on a flow that meets a shape beside its middle leaves it straight", () => {
    const diagram = diagramOf(
      model(start("start", 100, 125), node("UserTask", "tall", [180, 100, 100, 90]), flow("start", "tall")),
    );
    const find = (id: string) => diagram.shapes.find(id) as Node;
    const dropped = new Node("new", find("tall").stencil, new Bounds(110, 100, 210, 180));
    const edge = find("start").outgoing[0] as Edge;
    // The flow docks at y = 100 + 40 = 140, level with the start event, while the middle of the 90
    // high task is at 145. Docking at the middle again would put a kink into the second flow.
    diagram.apply("Dock", (edit) => edit.dock(edge, "target", find("tall"), { x: 50, y: 40 }));
    const target = { kind: "edge", shape: edge, parent: diagram.canvas, accepts: true } as const;
    diagram.apply("Drop", (edit) => dropNodes(edit, [dropped], target));
    const flows = [dropped.incoming[0], dropped.outgoing[0]] as Edge[];
    expect(flows.flatMap(({ points }) => points.map(({ y }) => y))).toEqual([140, 140, 140, 140]);
  });

  test("on another side of its host has a flow that keeps out of the host", () => {
    // The timer sits at the middle of the task's bottom side, at (150, 180), and its flow first
    // runs down to y = 220.
    const timer = { ...node("BoundaryTimerEvent", "timer", [0, 0, 30, 30]), dockers: [{ x: 50, y: 80 }] };
    const diagram = diagramOf(
      model(
        task("a", 100, 100, { outgoing: [{ resourceId: "timer" }] }),
        timer,
        task("b", 500, 100),
        flow("timer", "b", {
          bends: [
            { x: 150, y: 220 },
            { x: 550, y: 220 },
          ],
        }),
      ),
    );
    const [moved, edge] = ["timer", "timer-b"].map((id) => diagram.shapes.find(id)) as [Node, Edge];
    // The point lies on the top side of the task. It is where the move by (-20, -80) takes the
    // timer's center from (150, 180).
    const target = findDropTarget(diagram, { x: 130, y: 100 }, [moved], [moved]);
    diagram.apply("Move", (edit) => {
      moveShapes(edit, [moved], { x: -20, y: -80 });
      if (target) dropNodes(edit, [moved], target);
    });
    expect(target?.kind).toBe("border");
    // The flow's second point must lie above the task's top at 100. If the old bend at 220 were
    // kept, the flow would run down through the host.
    expect(edge.points[1]?.y).toBeLessThan(100);
  });

  test("around others holds those that lie wholly within it, and that it may hold", () => {
    const timer = { ...node("BoundaryTimerEvent", "timer", [175, 205, 30, 30]), dockers: [{ x: 50, y: 80 }] };
    const diagram = diagramOf(
      model(
        task("inside", 140, 140, { outgoing: [{ resourceId: "timer" }] }),
        timer,
        task("across", 260, 140),
        node("StartMessageEvent", "message", [105, 140, 30, 30]),
        node("SubProcess", "sub", [600, 100, 200, 200]),
      ),
    );
    const sub = diagram.shapes.find("sub") as Node;
    diagram.apply("Move", (edit) => {
      // The move puts the sub-process at 100 to 300 in both directions. The task called across
      // reaches beyond 300 and stays out; the message event lies wholly inside but isn't taken
      // either.
      moveShapes(edit, [sub], { x: -500, y: 0 });
      dropNodes(edit, [sub], { kind: "container", shape: diagram.canvas, accepts: true });
    });
    expect(sub.children.map(({ resourceId }) => resourceId)).toEqual(["inside", "timer"]);
    // The task gets a new parent but must not move on the canvas.
    expect(diagram.shapes.find("inside")?.absoluteXY).toEqual({ x: 140, y: 140 });
  });

  test("on a border stays there, beside its host", () => {
    const { diagram, drop } = open();
    // The point is 8 above the sub-process's bottom side at 500, so the node's center has to be
    // pulled down onto the border.
    const { dropped, target } = drop("BoundaryTimerEvent", 380, 492);
    diagram.apply("Drop", (edit) => target && dropNodes(edit, [dropped], target));
    expect(dropped.dock?.shape.resourceId).toBe("sub");
    expect(dropped.parent).toBe(diagram.canvas);
    expect(dropped.bounds.center.y).toBeCloseTo(500, 0);
  });
});
