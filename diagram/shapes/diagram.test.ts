/*
 * Tests the diagram model through its public operations: loading and writing JSON, inserting
 * copies, editing with undo and redo, previews, docking and the placing of labels. Most tests
 * build a small model with the helpers, change it with `apply` and compare coordinates or the
 * whole written JSON. Comparing everything `toJson` writes shows that undo, refusal and failure
 * leave nothing behind in it. One test walks through random edits from a seed.
 */
import { describe, expect, test } from "vitest";
import { Bounds, type EdgePosition, type NodeStencil, readStencilSet } from "#diagram/core";
import {
  type Diagram,
  type DiagramJson,
  type Edge,
  type Edit,
  Node,
  placeBesideEdge,
  placeLevelOnEdge,
  type Shape,
  type ShapeJson,
} from "#diagram/shapes";
import {
  diagramOf,
  end,
  flow,
  hostStencilSet,
  model,
  node,
  randomNumbers,
  start,
  task,
} from "#diagram/testing";

/**
 * Throws for an unknown id, so a test stops there and not at a later property access. The kind is
 * a cast that the caller vouches for; nothing checks it.
 */
const find = <Kind extends Shape>(diagram: Diagram, id: string): Kind => {
  const shape = diagram.shapes.find(id);
  if (!shape) throw new Error(`No shape ${id}`);
  return shape as Kind;
};

/**
 * Builds new JSON on each call, so tests may alter it. The start event and the task both have
 * their middle at y 178, which makes their flow level. `inner` counts from `sub` and so lies at
 * 450, 160 on the canvas, with its middle at 500, 200.
 */
const small = () =>
  model(
    start("start", 100, 163),
    task("task", 200, 138),
    node("SubProcess", "sub", [400, 100, 300, 200], { childShapes: [task("inner", 50, 60)] }),
    flow("start", "task"),
    flow("task", "inner", { bends: [{ x: 350, y: 178 }] }),
  );

describe("a model", () => {
  test("comes back as it was: ids, bounds, dockers, connections and values that no stencil knows", () => {
    const json = small();
    const first = json.childShapes?.[1];
    // `lumpy` is a property that no stencil knows and must survive. `outgoing` among the
    // properties must not, as the real connections are kept beside them.
    if (typeof first === "object") first.properties = { name: "Ask", lumpy: { a: [1] }, outgoing: "dropped" };
    const diagram = diagramOf(json);
    const written = diagram.toJson();

    const [begin, asked, sub, toTask, toInner] = written.childShapes as DiagramJson["childShapes"] & object[];
    expect(begin).toMatchObject({
      resourceId: "start",
      outgoing: [{ resourceId: "start-task" }],
      bounds: { upperLeft: { x: 100, y: 163 }, lowerRight: { x: 130, y: 193 } },
    });
    expect(asked).toMatchObject({ properties: { name: "Ask", lumpy: { a: [1] } } });
    expect(asked).not.toHaveProperty("properties.outgoing");
    expect(sub).toMatchObject({ childShapes: [{ resourceId: "inner" }] });
    expect(toTask).toMatchObject({
      dockers: [
        { x: 15, y: 15 },
        { x: 50, y: 40 },
      ],
      target: { resourceId: "task" },
    });
    expect(toInner).toMatchObject({
      dockers: [
        { x: 50, y: 40 },
        { x: 350, y: 178 },
        { x: 50, y: 40 },
      ],
    });
    // Writing, reading and writing again has to give the same result, so nothing drifts when a
    // model is saved repeatedly.
    expect(diagramOf(JSON.parse(JSON.stringify(written))).toJson()).toEqual(written);
  });

  test("with shapes that the stencil set lacks is refused whole, and the open one stays", () => {
    const diagram = diagramOf(small());
    const before = diagram.toJson();
    const problem = diagram.load(
      model(task("a", 0, 0), node("Wormhole", "b", [0, 0, 10, 10]), node("Wormhole", "c", [0, 0, 10, 10])),
    );
    // `load` returns the problem as text and doesn't throw. It names a stencil once for each shape
    // that uses it, hence the repeated name.
    expect(problem).toBe(
      "The imported model contains unsupported constructs [Wormhole, Wormhole]. Please correct the model and retry.",
    );
    expect(diagram.toJson()).toEqual(before);
  });

  test("may hold its shapes as text, name parents apart, and hold flows anywhere", () => {
    // The task stands beside `sub` in the list and names it as its parent, where other models nest
    // it in `childShapes`.
    const inside = { ...task("inner", 50, 60), parent: { resourceId: "sub" } };
    const json = model(
      node("SubProcess", "sub", [400, 100, 300, 200]),
      start("s", 0, 0),
      inside,
      flow("s", "inner"),
    );
    const diagram = diagramOf({ childShapes: JSON.stringify(json.childShapes) });
    expect(find(diagram, "inner").parent).toBe(find(diagram, "sub"));
    expect(find<Edge>(diagram, "s-inner").getTarget()).toBe(find(diagram, "inner"));
  });
});

test("copies get new ids, also inside references, and nothing else changes", () => {
  // One id is the beginning of the other, so replacing plain text would turn `task10` into the new
  // id of `task1` followed by a 0.
  const diagram = diagramOf(model(task("task1", 0, 0), task("task10", 200, 0), flow("task1", "task10")));
  const copied = model(
    task("task1", 30, 30, {
      properties: {
        name: "about task1",
        activityref: ["task10"],
        sequencefloworder: '{"at": "task10", "b": 1}',
      },
    }),
    task("task10", 230, 30),
    flow("task1", "task10"),
  );
  expect(diagram.insert("Paste", copied).ok).toBe(true);
  const [first, second, joining] = diagram.selection;
  expect(first?.resourceId).toMatch(
    /^sid-[0-9A-F]{8}-[0-9A-F]{4}-4[0-9A-F]{3}-[89AB][0-9A-F]{3}-[0-9A-F]{12}$/,
  );
  expect((joining as Edge).getSource()).toBe(first);
  expect((joining as Edge).getTarget()).toBe(second);
  // The name mentions an old id but is no reference, so it stays as it is.
  expect(first?.property("diagram-name")).toBe("about task1");
  expect(first?.property("diagram-activityref")).toEqual([second?.resourceId]);
  // The reference sits in a property that holds JSON as text. The spaces are gone because the text
  // is parsed, changed and written anew.
  expect(first?.property("diagram-sequencefloworder")).toBe(`{"at":"${second?.resourceId}","b":1}`);
  diagram.undo();
  expect(diagram.shapes.size).toBe(3);
  diagram.redo();
  expect(diagram.selection).toEqual([first, second, joining]);
  // A model for another stencil set is refused with a reason in the result, not with an exception.
  expect(diagram.insert("Paste", { ...copied, stencilset: { namespace: "http://other#" } })).toMatchObject({
    reason: expect.stringContaining("http://other#"),
  });
});

describe("an edit", () => {
  test("lets docked flows follow, from outline to outline", () => {
    const diagram = diagramOf(small());
    diagram.apply("Move", (edit) => edit.moveBy(find(diagram, "task"), { x: 100, y: 0 }));
    // The start event ends at x 130 and the moved task begins at 300. The line runs between the
    // outlines, half a unit outside each, and not between the middles to which it is docked. A
    // precision of 0 allows a difference of less than 0.5.
    const [from, to] = find<Edge>(diagram, "start-task").points;
    expect(from?.y).toBe(178);
    expect(from?.x).toBeCloseTo(130.5, 0);
    expect(to?.x).toBeCloseTo(299.5, 0);

    // Only the container is moved, yet the flow to the task inside has to follow. The top of
    // `inner` goes from 160 to 210 on the canvas.
    diagram.apply("Move", (edit) => edit.moveBy(find(diagram, "sub"), { x: 0, y: 50 }));
    expect(find<Edge>(diagram, "task-inner").points.at(-1)?.y).toBeGreaterThan(210);
  });

  test("keeps nodes within the sizes of their stencil, and docks in proportion", () => {
    const diagram = diagramOf(small());
    const resize = (id: string, width: number, height: number) =>
      diagram.apply("Resize", (edit) =>
        edit.setBounds(find(diagram, id), find(diagram, id).bounds.resize({ width, height })),
      );
    // The stencils decide what becomes of these sizes: the task stops at its minimum of 80 by 60,
    // and the start event keeps its width of 30.
    resize("task", 10, 10);
    resize("start", 50, 50);
    expect(find(diagram, "task").bounds).toEqual(new Bounds(200, 138, 280, 198));
    expect(find(diagram, "start").bounds.width).toBe(30);
    // The dock was in the middle of a task of 100 by 80, at 50, 40, and stays in the middle of one
    // of 80 by 60.
    expect(find<Edge>(diagram, "start-task").dockers[1]?.dock?.referencePoint).toEqual({ x: 40, y: 30 });
  });

  test("that removes a container frees the flows that led into it", () => {
    const diagram = diagramOf(small());
    const before = diagram.toJson();
    diagram.apply("Delete", (edit) => edit.remove(find(diagram, "sub")));
    expect(diagram.shapes.find("inner")).toBeUndefined();
    expect(find<Edge>(diagram, "task-inner").getTarget()).toBeUndefined();
    // The quotes matter: they find leftover references to the removed task, but not the flow's own
    // id `task-inner`.
    expect(JSON.stringify(diagram.toJson())).not.toContain('"inner"');
    diagram.undo();
    expect(diagram.toJson()).toEqual(before);
  });

  test("that fails leaves everything as it was, and the next one works", () => {
    const diagram = diagramOf(small());
    const before = diagram.toJson();
    const fail = () =>
      diagram.apply("Fail", (edit) => {
        // Changes something before the error, so that there is something to take back.
        edit.remove(find(diagram, "task"));
        throw new Error("no");
      });
    expect(fail).toThrow("no");
    const done: string[] = [];
    const first = { execute: () => done.push("first"), rollback: () => done.push("first back") };
    const second = { execute: () => done.push("second"), rollback: () => done.push("second back") };
    // The third command fails by running a failing edit of its own, within the outer one. The two
    // commands before it have been carried out and are rolled back in reverse order, as the later
    // one may build on the earlier.
    expect(() => diagram.apply("Fail", (edit) => edit.execute([first, second, { execute: fail }]))).toThrow();
    expect(done).toEqual(["first", "second", "second back", "first back"]);
    expect(diagram.toJson()).toEqual(before);
    // Neither failed edit may leave a step to undo.
    expect(diagram.undoLabel).toBeUndefined();
    diagram.apply("Rename", (edit) => edit.setProperty(find(diagram, "task"), "diagram-name", "Other"));
    expect(diagram.undoLabel).toBe("Rename");
  });

  test("within an edit is part of it; a preview leaves no trace unless it is kept", () => {
    const diagram = diagramOf(small());
    const before = diagram.toJson();
    const moveBy = (x: number) => (edit: Edit) => edit.moveBy(find(diagram, "task"), { x, y: 0 });
    // The inner edits join the outer one, so a single undo takes back both moves.
    diagram.apply("Both", () => {
      diagram.apply("One", moveBy(5));
      diagram.apply("Two", moveBy(5));
    });
    diagram.undo();
    expect(diagram.toJson()).toEqual(before);

    for (const x of [10, 20, 30]) diagram.preview("Drag", moveBy(x));
    // Each preview replaces the one before: the task is at 200 + 30, not at 200 + 10 + 20 + 30.
    expect(find(diagram, "task").bounds.left).toBe(230);
    // While the preview is visible in the shapes, the written JSON still leaves it out, so saving
    // in the middle of a drag stores the old state.
    expect(diagram.toJson()).toEqual(before);
    diagram.cancelPreview();
    expect(diagram.toJson()).toEqual(before);
    diagram.preview("Drag", moveBy(40));
    diagram.commitPreview();
    // The kept preview counts from the original place, 200 + 40, and becomes one step that can be
    // undone.
    expect(find(diagram, "task").bounds.left).toBe(240);
    diagram.undo();
    expect(diagram.toJson()).toEqual(before);
  });
});

test("border nodes sit on their host and follow it", () => {
  // The docker, not the bounds, says where the timer sits: 50, 79 from the upper left of its host,
  // which is the middle of the lower edge.
  const timer = { ...node("BoundaryTimerEvent", "timer", [0, 0, 30, 30]), dockers: [{ x: 50, y: 79 }] };
  const diagram = diagramOf(model(task("task", 200, 100, { outgoing: [{ resourceId: "timer" }] }), timer));
  const timerAt = () => find<Node>(diagram, "timer").bounds.center;
  diagram.apply("Move", (edit) => edit.moveBy(find(diagram, "task"), { x: 10, y: 0 }));
  expect(timerAt().x).toBe(260);
  expect(timerAt().y).toBeCloseTo(180.5, 0);
  diagram.apply("Resize", (edit) => edit.setBounds(find(diagram, "task"), new Bounds(210, 100, 410, 200)));
  // The host is now twice as wide, from 210 to 410, and the timer keeps its proportion: halfway
  // along, at 310.
  expect(timerAt().x).toBeCloseTo(310, 0);
  expect(timerAt().y).toBeCloseTo(200.5, 0);

  // Dropped a little outside its host.
  diagram.apply("Move", (edit) => {
    const timer = find<Node>(diagram, "timer");
    edit.setBounds(timer, timer.bounds.centerMoveTo({ x: 422, y: 150 }));
    edit.attach(timer, find(diagram, "task"));
  });
  // The drop point was 12 to the right of the host's edge at 410. Attaching pulls the timer back
  // onto the outline, and it then follows that side when the host grows to 610.
  expect(timerAt().x).toBeCloseTo(410.5, 0);
  diagram.apply("Resize", (edit) => edit.setBounds(find(diagram, "task"), new Bounds(210, 100, 610, 200)));
  expect(timerAt().x).toBeCloseTo(610.5, 0);
});

test("stored labels and nodes on an edge follow its line", () => {
  const json = model(
    task("a", 0, 0),
    task("b", 300, 0),
    flow("a", "b", {
      bends: [
        { x: 50, y: 200 },
        { x: 350, y: 200 },
      ],
    }),
  );
  const label = { ref: "text_name", orientation: "lr", valign: "bottom", align: "right" };
  // The label belongs to the line between points 1 and 2, from x 50 to 350. Its x of 125 is a
  // quarter of the way along, and that share is what must survive a bend.
  const stored = { ...label, distance: 10, x: 125, y: 200, from: 1, to: 2 };
  // The two tasks come first in the list, so the flow is at index 2.
  const edgeJson = (json.childShapes as ShapeJson[])[2];
  Object.assign(edgeJson ?? {}, {
    labels: [stored],
    childShapes: [node("EndNoneEvent", "on", [60, 104, 30, 30])],
  });
  const diagram = diagramOf(json);
  expect(diagram.toJson().childShapes?.[2]).toMatchObject({ labels: [stored] });
  const edge = find<Edge>(diagram, "a-b");
  // The node is a child of the edge and its own bounds count from there, so its place on the
  // canvas needs the absolute bounds.
  const onLine = () => find<Node>(diagram, "on").absoluteBounds.center;
  expect(onLine().y).toBeCloseTo(200);

  diagram.apply("Bend", (edit) =>
    edit.bend(edge, [
      { x: 50, y: 300 },
      { x: 450, y: 300 },
    ]),
  );
  // The bent line runs from 50 to 450, and a quarter of the way along is 50 + 100 = 150. The node
  // on the edge moves to the same spot.
  expect(edge.labels).toEqual([{ ...stored, x: 150, y: 300 }]);
  expect(onLine()).toEqual({ x: expect.closeTo(150), y: expect.closeTo(300) });
  // This works from the label's stored point at y 200, although the line now lies at 300. With the
  // alignment `bottom` the text ends 10 above that point, at 190.
  expect(placeBesideEdge(stored, edge.points)).toEqual({
    at: { x: 125, y: 190 },
    horizontalAlign: "right",
    verticalAlign: "bottom",
  });
});

test("any walk of edits can be undone and done again exactly", () => {
  // The seed determines the whole walk. It is part of the failure messages, so a failing run can
  // be repeated with the same `SEED`.
  const seed = Number(import.meta.env.SEED);
  const random = randomNumbers(seed);
  const diagram = diagramOf(small());
  const first = diagram.toJson();
  // Gives undefined for an empty list, which can happen once the walk has removed everything; the
  // steps check for it and then do nothing.
  const pick = <Item>(items: readonly Item[]): Item | undefined => items[Math.floor(random() * items.length)];
  const place = () => ({ x: Math.round(random() * 900), y: Math.round(random() * 600) });
  const all = () => diagram.canvas.getChildShapes(true);
  const nodes = () => all().filter((shape) => shape instanceof Node);
  const edges = () => all().filter((shape): shape is Edge => !(shape instanceof Node));
  let made = 0;
  // About one in five new nodes is a border event. Half of the nodes go into a random subprocess
  // if there is one, the rest onto the canvas.
  const add = (edit: Edit) => {
    const json =
      random() < 0.2
        ? node("BoundaryTimerEvent", "", [0, 0, 30, 30])
        : pick([task("", 0, 0), end("", 0, 0), node("SubProcess", "", [0, 0, 300, 200])]);
    const stencil = diagram.stencilSet.stencil(json?.stencil.id ?? "");
    if (stencil?.type !== "node") return;
    const added = new Node(`new${++made}`, stencil);
    const container = pick(nodes().filter((shape) => shape.stencil.idWithoutNs === "SubProcess"));
    edit.add(added, random() < 0.5 && container ? container : diagram.canvas);
    edit.setBounds(added, added.bounds.moveTo(place()));
  };
  // Each step is equally likely, so listing `add` twice gives it two chances in ten against one
  // for removing, which can take a container with all its content.
  const steps: ((edit: Edit) => void)[] = [
    add,
    add,
    (edit) => {
      const shape = pick(all());
      if (shape) edit.remove(shape);
    },
    (edit) => {
      const shape = pick(nodes());
      if (shape) edit.moveBy(shape, place());
    },
    (edit) => {
      const shape = pick(nodes());
      if (shape)
        edit.setBounds(
          shape,
          shape.bounds.resize({ width: 80 + random() * 200, height: 60 + random() * 99 }),
        );
    },
    (edit) => {
      const [edge, shape] = [pick(edges()), pick(all())];
      // An edge may be docked to another edge but not to itself. One time in five the shape is
      // left out, which frees that end.
      if (edge && edge !== shape)
        edit.dock(edge, random() < 0.5 ? "source" : "target", random() < 0.8 ? shape : undefined);
    },
    (edit) => {
      const edge = pick(edges());
      if (edge) edit.bend(edge, random() < 0.5 ? [place()] : [place(), place()]);
    },
    (edit) => {
      const guest = pick(nodes().filter(({ stencil }) => stencil.figure.docker));
      const host = pick(nodes().filter(({ stencil }) => !stencil.figure.docker));
      // A node must not be attached to something inside itself or around it; the `contains` checks
      // rule out both.
      if (guest && host && !host.contains(guest) && !guest.contains(host)) edit.attach(guest, host);
    },
    (edit) => {
      const shape = pick(all());
      if (shape) edit.setProperty(shape, "diagram-name", `${random()}`);
    },
    (edit) => {
      const [child, parent] = [pick(nodes()), pick(nodes())];
      // Moving a shape into its own descendant would make the tree a loop.
      if (child && parent && !child.contains(parent)) edit.moveInto(child, parent);
    },
  ];
  let done = 0;
  while (done < 500) {
    const mark = diagram.revision;
    diagram.apply("Step", pick(steps) ?? add);
    // A step that found nothing to do leaves the revision alone and isn't counted, so the walk
    // ends after 500 real changes.
    if (diagram.revision !== mark) done++;
  }
  const last = diagram.toJson();
  const about = `seed ${seed}`;
  // The final state must also survive being stored and read again, not just undo and redo.
  expect(diagramOf(JSON.parse(JSON.stringify(last))).toJson(), about).toEqual(last);
  // The label is undefined once no step is left, which ends the loop.
  while (diagram.undoLabel) diagram.undo();
  expect(diagram.toJson(), about).toEqual(first);
  while (diagram.redoLabel) diagram.redo();
  expect(diagram.toJson(), about).toEqual(last);
});

test("a level label stands clear of its line, whichever way that runs", () => {
  const place = (position: EdgePosition, ...points: [number, number][]) => {
    const offsets = { offsetTop: 10, offsetBottom: 5 };
    const line = points.map(([x, y]) => ({ x, y }));
    const { at, horizontalAlign, verticalAlign } = placeLevelOnEdge(position, line, offsets);
    return [at.x, at.y, horizontalAlign, verticalAlign];
  };
  // The label starts 10 along the line and stands 10 above it; its alignment makes the text grow
  // away from both the end and the line.
  expect(place("starttop", [0, 0], [100, 0])).toEqual([10, -10, "left", "bottom"]);
  expect(place("starttop", [0, 0], [-100, 0])).toEqual([-10, -10, "right", "bottom"]);
  // On a line that runs down, the top side is the right: 10 to the right and 10 down from the
  // start.
  expect(place("starttop", [0, 0], [0, 100])).toEqual([10, 10, "left", "top"]);
  expect(place("starttop", [0, 0], [0, -100], [50, -100])).toEqual([10, -10, "left", "bottom"]);
  // The bottom offset of 5 counts here, both back from the end at 100, giving 95, and sideways to
  // the left.
  expect(place("endbottom", [0, 0], [0, 100])).toEqual([-5, 95, "right", "bottom"]);
  expect(place("midtop", [0, 0], [0, 100])).toEqual([10, 50, "left", "middle"]);
  expect(place("midtop", [0, 0], [100, 0])).toEqual([50, -10, "center", "bottom"]);
  // The direction is 0.6, 0.8. Ten along it gives 6, 8 and ten across it 8, -6, together 14, 2.
  expect(place("starttop", [0, 0], [30, 40])).toEqual([14, 2, "left", "bottom"]);
});

test("a second stencil set has rules with the first, and its shapes are stored with their full ids", () => {
  const diagram = diagramOf(model(task("task", 200, 138)));
  const { canvas, stencilSets } = diagram;
  // The two sets refer to each other: the first set's canvas may hold a valve of the second, and a
  // pipe leads from that valve to the first set's task.
  const roles = { role: canvas.stencil.id, contains: ["Valve"] };
  const pipes = { role: "Pipe", connects: [{ from: "Valve", to: find(diagram, "task").stencil.id }] };
  const rules = { containmentRules: [roles], connectionRules: [pipes] };
  stencilSets.loadStencilSet(readStencilSet({ ...hostStencilSet, rules }));
  const valve = stencilSets.stencil("http://example.com/plant#Valve") as NodeStencil;
  expect(diagram.rules.canContain(canvas, valve)).toBe(true);
  expect(diagram.rules.connectMorph(valve, find(diagram, "task"))?.idWithoutNs).toBe("Pipe");
  diagram.apply("Add", (edit) => edit.add(new Node("valve", valve), canvas));
  const json = diagram.toJson();
  // An undefined result means that loading worked. It needs the full ids, since `Valve` belongs to
  // the added set.
  expect(diagram.load(json)).toBeUndefined();
  expect(diagram.toJson()).toEqual(json);
});

test("bend points are spread evenly between the ends", () => {
  const bends = [
    { x: 170, y: 300 },
    { x: 180, y: 20 },
  ];
  const diagram = diagramOf(model(task("a", 0, 0), task("b", 400, 0), flow("a", "b", { bends })));
  const edge = find<Edge>(diagram, "a-b");
  diagram.apply("Align", (edit) => edit.alignDockers(edge));
  // The ends stay at the facing sides of the tasks, x 100 and 400, and the two bends divide the
  // 300 between them into equal thirds. Their former heights of 300 and 20 give way to the line's
  // y of 40.
  expect(edge.points.map(({ x, y }) => [Math.round(x), y])).toEqual([100, 200, 300, 400].map((x) => [x, 40]));
});
