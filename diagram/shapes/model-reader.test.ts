import { describe, expect, test, vi } from "vitest";
import { Bounds, readStencilSet } from "#diagram/core";
import { type Diagram, type DiagramJson, Edge, Node, type ShapeJson } from "#diagram/shapes";
import { diagramOf, flow, hostStencilSet, model, node } from "#diagram/testing";

const stencilSet = readStencilSet(hostStencilSet);
const open = (json: DiagramJson) => diagramOf(json, stencilSet);
const machine = (id: string, x: number, more: object = {}) => node("Machine", id, [x, 0, 100, 60], more);
const pipe = (from: string, to: string) => flow(from, to, { stencil: "Pipe" });
const written = (diagram: Diagram) => diagram.toJson().childShapes as ShapeJson[];

function find<Kind>(diagram: Diagram, id: string, kind: new (...values: never[]) => Kind): Kind {
  const shape = diagram.shapes.find(id);
  if (!(shape instanceof kind)) throw new Error(`No shape ${id}`);
  return shape;
}

/** Two machines and a pipe, whose record has these changes. */
function piped(changes: object): DiagramJson {
  const json = model(machine("a", 0), machine("b", 380), pipe("a", "b"));
  Object.assign(json.childShapes?.[2] ?? {}, changes);
  return json;
}

test.each<[string, DiagramJson, string]>([
  [
    "a cycle of parents",
    model(machine("a", 0, { parent: { resourceId: "b" } }), machine("b", 0, { parent: { resourceId: "a" } })),
    "The model can't be read. A shape can't be inside itself.",
  ],
  ["a label that is null", model(machine("a", 0, { labels: [null] })), "A label of a is no record."],
  ["broken JSON text", { childShapes: "[{" }, "The model can't be read."],
  [
    "an unknown root stencil",
    { stencil: { id: "CMMNDiagram" } },
    "the stencil with the type http://example.com/plant#CMMNDiagram is not part of one of the loaded stencil sets.",
  ],
])("a model with %s is refused, and the open one stays", (_, json, problem) => {
  const diagram = open(model(machine("open", 0)));
  const before = diagram.toJson();
  expect(diagram.load(json)).toContain(problem);
  expect(diagram.toJson()).toEqual(before);
});

test("a model keeps its root stencil, and may have null for its shapes", () => {
  expect(open({ stencil: { id: "Site" }, childShapes: null }).toJson()).toMatchObject({
    stencil: { id: "Site" },
    childShapes: [],
  });
});

test("bounds may be texts, with swapped corners", () => {
  const bounds = { upperLeft: { x: "130.5", y: "20" }, lowerRight: { x: "30.5", y: 80 } };
  expect(find(open(model(machine("a", 0, { bounds }))), "a", Node).bounds).toEqual(
    new Bounds(30.5, 20, 130.5, 80),
  );
});

test("of shapes with one id the first keeps it and its references, and each keeps its content", () => {
  const twin = machine("a", 200, { childShapes: [node("Valve", "inner", [0, 0, 20, 20])] });
  const [first, second, , edge] = written(
    open(model(machine("a", 0), twin, machine("b", 400), pipe("b", "a"))),
  );
  expect([first?.resourceId, edge?.target?.resourceId]).toEqual(["a", "a"]);
  expect(second).toMatchObject({
    resourceId: expect.stringMatching(/^sid-/),
    childShapes: [{ resourceId: "inner" }],
  });
});

test("a property with its own prefix is read, edited and written under its id", () => {
  const diagram = open(model(machine("a", 0, { properties: { serial: "old" } })));
  const shape = find(diagram, "a", Node);
  expect(shape.property("acme-plant-serial")).toBe("old");
  diagram.apply("Edit", (edit) => edit.setProperty(shape, "acme-plant-serial", "new"));
  expect(written(diagram)[0]?.properties).toEqual({ name: "", extended: "", serial: "new" });
});

test("a stencil with a super stencil makes shapes of that one, with its own defaults", () => {
  expect(written(open(model(node("Press", "a", [0, 0, 100, 60]))))[0]).toMatchObject({
    stencil: { id: "Machine" },
    properties: { name: "Press", serial: "none", tons: 20 },
  });
});

test("dockers are scaled where a stencil forces its size on a node", () => {
  const diagram = open(model(node("Valve", "a", [0, 0, 60, 40]), machine("b", 200), pipe("a", "b")));
  expect(written(diagram)[2]?.dockers?.[0]).toEqual({ x: 10, y: 10 });
});

test("edges end at what a property shows of the outline", () => {
  const diagram = open(piped({}));
  const startX = () => find(diagram, "a-b", Edge).dockers[0].point.x;
  expect(startX()).toBeCloseTo(80.5, 0);
  diagram.apply("Extend", (edit) => edit.setProperty(find(diagram, "a", Node), "diagram-extended", true));
  expect(startX()).toBeCloseTo(100.5, 0);
  diagram.undo();
  expect(find(diagram, "a", Node).isPointIncluded({ x: 90, y: 30 })).toBe(false);
});

test("an edge without dockers is straight, with its stencil's bend points evenly spread", () => {
  const { points } = find(open(piped({ dockers: undefined })), "a-b", Edge);
  expect(points.map(({ y }) => y)).toEqual([30, 30, 30]);
  expect(points[1]?.x).toBeCloseTo(230, -0.5);
});

test("a node on an edge keeps its fraction of the way when a bend point is added", () => {
  const diagram = open(piped({ childShapes: [node("Valve", "on", [215, -10, 20, 20])] }));
  const edge = find(diagram, "a-b", Edge);
  diagram.apply("Bend", (edit) => edit.bend(edge, [{ x: 230, y: 330 }]));
  const [, bend, end] = edge.points;
  const { x, y } = find(diagram, "on", Node).absoluteBounds.center;
  expect(x).toBeCloseTo(((bend?.x ?? 0) + (end?.x ?? 0)) / 2, -1);
  expect(y).toBeCloseTo(((bend?.y ?? 0) + (end?.y ?? 0)) / 2, -1);
});

describe("stored labels", () => {
  test.each([
    [{ ref: "gone", x: 1, y: 2 }, undefined],
    [{ ref: "text_name", edge: "midtop" }, undefined],
    [{ ref: "text_name", edge: "middle" }, undefined],
    [{ ref: "name", edge: "endtop" }, [{ ref: "text_name", edge: "endtop" }]],
    [
      { ref: "text_name", x: 1, y: 2, distance: 5, from: 3, to: 4, valign: "center" },
      [{ ref: "text_name", x: 1, y: 2, valign: "bottom", align: "left" }],
    ],
  ])("are written back only as far as they place a label: %j", (label, labels) => {
    expect(written(open(piped({ labels: [label] })))[2]?.labels).toEqual(labels);
  });

  test("follow the size of their node", () => {
    const diagram = open(
      model(machine("a", 0, { labels: [{ ref: "text_name", x: 20, y: 50, bottom: true }] })),
    );
    diagram.apply("Resize", (edit) => edit.setBounds(find(diagram, "a", Node), new Bounds(0, 0, 200, 120)));
    expect(written(diagram)[0]?.labels).toEqual([{ ref: "text_name", x: 40, y: 110, bottom: true }]);
  });
});

test("hooks run where stencils name them, and one that throws changes nothing", () => {
  const warned = vi.spyOn(console, "warn").mockImplementation(() => {});
  const diagram = open({});
  diagram.hooks.deserialize.set("deserialize.machine", ({ resourceId }, record) => {
    if (resourceId === "b") throw new Error("Broken");
    return { ...record, properties: { name: "Hooked" } };
  });
  diagram.hooks.canvasLayout.set("layout.plant", (edit, canvas) =>
    edit.setProperty(canvas, "diagram-count", canvas.children.length),
  );
  diagram.load(model(machine("a", 0), machine("b", 200, { properties: { name: "Own" } })));
  expect(written(diagram).map(({ properties }) => properties?.name)).toEqual(["Hooked", "Own"]);
  diagram.apply("Delete", (edit) => edit.remove(find(diagram, "b", Node)));
  expect(diagram.toJson().properties).toEqual({ count: 1 });
  warned.mockRestore();
});
