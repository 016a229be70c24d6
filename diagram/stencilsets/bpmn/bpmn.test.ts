/*
 * Checks the BPMN stencil set as the editor reads it: that references between models, stencils and
 * markers lead somewhere, and that its rules for connecting and containing give the expected
 * answers. Most rule tests are tables of stencil ids and ask about kinds of elements alone. One
 * test builds a diagram with pools, lanes and a subprocess, because its answers depend on where
 * the shapes lie. The stencil set is read once and shared by all tests.
 */
import { describe, expect, it } from "vitest";
import { readStencilSet, type Stencil } from "#diagram/core";
import type { ShapeJson } from "#diagram/shapes";
import { diagramOf, model, node, task } from "#diagram/testing";
import { bpmnStencilSet } from "./bpmn.ts";
import { defaultWorkflow, newWorkflow } from "./default-models.ts";

const { stencils, rules, stencil: find } = readStencilSet(bpmnStencilSet);
/**
 * Leaves out the stencils that may be the root, such as the diagram itself.
 */
const figures = stencils.filter(({ mayBeRoot }) => !mayBeRoot);

/**
 * Throws for an unknown id, so that a misspelled one in a table fails the test instead of passing
 * as a connection that isn't allowed.
 */
function stencil(id: string): Stencil {
  const found = find(id);
  if (!found) throw new Error(`No stencil ${id}`);
  return found;
}

/**
 * Splitting an empty text gives one empty word, which the filter removes, so an empty cell means
 * no ids.
 */
const words = (list: string) => list.split(" ").filter(Boolean);
const propertiesOf = (id: string) => Array.from(stencil(id).properties.values(), (property) => property.id);

describe("references", () => {
  it("lead from the default models to stencils and properties", () => {
    const created = newWorkflow("claims", "Claims", "urn:claims");
    // The stencil may have more properties than the model sets, but not fewer.
    expect(propertiesOf("BPMNDiagram")).toEqual(
      expect.arrayContaining(Object.keys(defaultWorkflow.properties)),
    );
    // Covers the new diagram and the shapes directly in it.
    for (const { stencil: type, properties } of [created, ...created.childShapes]) {
      expect(propertiesOf(type.id)).toEqual(expect.arrayContaining(Object.keys(properties)));
    }
  });
});

it("gives names by which other code tells kinds of elements", () => {
  // Collects the distinct groups of all stencils whose id matches. A result with one name also
  // proves that no match belongs to a second group.
  const groupsOf = (pattern: RegExp) => [
    ...new Set(
      stencils.filter(({ idWithoutNs }) => pattern.test(idWithoutNs)).flatMap(({ groups }) => groups),
    ),
  ];
  expect(groupsOf(/Gateway/)).toEqual(["Gateways"]);
  expect(groupsOf(/Task/)).toEqual(["Activities"]);
  expect(groupsOf(/Boundary/)).toEqual(["Boundary Events"]);
  expect(groupsOf(/Pool$|Lane$/)).toEqual(["Swimlanes"]);
  expect(stencils.every(({ title }) => title.startsWith("BPMN.STENCILS"))).toBe(true);
});

describe("views", () => {
  it("of edges have whole ends", () => {
    for (const { idWithoutNs, figure } of figures) {
      if (figure.kind !== "edge") continue;
      // The keys have the form in which a line refers to its markers, such as "url(#end)", so they
      // compare directly with its attributes.
      const markers = new Map(figure.markers.map((marker) => [`url(#${marker.getAttribute("id")})`, marker]));
      const [line] = figure.paths;
      const ends = ["marker-start", "marker-end"].flatMap((name) => line?.getAttribute(name) || []);
      // Works both ways: it fails for a marker that the line doesn't use and for a reference that
      // has no marker. Sorting takes the order out of the comparison.
      expect([...markers.keys()].sort(), idWithoutNs).toEqual(ends.sort());
      // The debugger colors the first path of the arrow head.
      expect(markers.get("url(#end)")?.firstChild?.nodeName, idWithoutNs).toBe("path");
    }
  });
});

describe("connections", () => {
  // Direction matters: a sequence flow may lead from a start event to a task but not back. An
  // event-based gateway may lead to a catching event or a receive task, but not to a user task.
  it.each([
    ["SequenceFlow", "StartNoneEvent", "UserTask", true],
    ["SequenceFlow", "UserTask", "ExclusiveGateway", true],
    ["SequenceFlow", "ExclusiveGateway", "EndTerminateEvent", true],
    ["SequenceFlow", "BoundaryTimerEvent", "SubProcess", true],
    ["SequenceFlow", "EventBasedGateway", "CatchTimerEvent", true],
    ["SequenceFlow", "EventBasedGateway", "ReceiveTask", true],
    ["SequenceFlow", "EventBasedGateway", "UserTask", false],
    ["SequenceFlow", "UserTask", "StartNoneEvent", false],
    ["SequenceFlow", "EndNoneEvent", "UserTask", false],
    ["SequenceFlow", "UserTask", "BoundaryTimerEvent", false],
    ["SequenceFlow", "UserTask", "EventSubProcess", false],
    ["SequenceFlow", "EventSubProcess", "UserTask", false],
    ["SequenceFlow", "BoundaryCompensationEvent", "UserTask", false],
    ["SequenceFlow", "Pool", "Pool", false],
    ["SequenceFlow", "UserTask", "DataObject", false],
    ["MessageFlow", "EndMessageEvent", "StartMessageEvent", true],
    ["MessageFlow", "UserTask", "Pool", true],
    ["MessageFlow", "Pool", "BoundaryMessageEvent", true],
    ["MessageFlow", "ExclusiveGateway", "UserTask", false],
    ["MessageFlow", "UserTask", "StartTimerEvent", false],
    ["MessageFlow", "CatchMessageEvent", "UserTask", false],
    ["MessageFlow", "Lane", "Pool", false],
    ["Association", "TextAnnotation", "SequenceFlow", true],
    ["Association", "UserTask", "TextAnnotation", true],
    ["Association", "BoundaryCompensationEvent", "ServiceTask", true],
    ["Association", "UserTask", "UserTask", false],
    ["Association", "TextAnnotation", "Lane", false],
    ["DataAssociation", "DataObject", "UserTask", true],
    ["DataAssociation", "StartMessageEvent", "DataStore", true],
    ["DataAssociation", "DataObject", "DataStore", false],
    ["DataAssociation", "ExclusiveGateway", "DataObject", false],
  ])("%s from %s to %s: %s", (edge, source, target, allowed) => {
    // Passes stencils without shapes, so this table can't cover rules about the place in a
    // diagram.
    const connection = { edge: stencil(edge), source: stencil(source), target: stencil(target) };
    expect(rules.canConnect(connection)).toBe(allowed);
  });

  it("let boundary events sit on activities only", () => {
    const event = stencil("BoundaryTimerEvent");
    // Docking is asked as a connection in which the event is both edge and target, and the
    // possible host is the source.
    const hosts = figures.filter((source) => rules.canConnect({ edge: event, source, target: event }));
    expect(new Set(hosts.flatMap(({ groups }) => groups))).toEqual(new Set(["Activities", "Structural"]));
    // The comparison above sees just group names, so this exception needs a check of its own.
    expect(hosts).not.toContain(stencil("EventSubProcess"));
  });

  it.each([
    ["UserTask", "ServiceTask", "SequenceFlow"],
    ["UserTask", "Pool", "MessageFlow"],
    ["UserTask", "TextAnnotation", "Association"],
    ["UserTask", "DataObject", "DataAssociation"],
  ])("from %s to %s begin as %s", (source, target, edge) => {
    // Compares by identity, which works because both sides come from the same stencil set.
    expect(rules.connectMorph(stencil(source), stencil(target))).toBe(stencil(edge));
  });

  it("keep sequence flows inside a process and messages between processes", () => {
    // Wraps the content in a lane within a pool. The lane's id derives from the pool's, as in
    // "lane A".
    const inLane = (pool: string, ...content: ShapeJson[]) =>
      node("Pool", pool, [0, 0, 600, 250], {
        childShapes: [node("Lane", `lane ${pool}`, [30, 0, 570, 250], { childShapes: content })],
      });
    // The outgoing reference docks the timer to the task "nested", although the timer's own record
    // stands at the top of the model.
    const nested = node("SubProcess", "sub", [200, 0, 300, 200], {
      childShapes: [task("nested", 0, 0, { outgoing: [{ resourceId: "timer" }] }), task("next", 150, 0)],
    });
    const { shapes } = diagramOf(
      model(
        inLane("A", task("a", 0, 0), task("b", 0, 0), nested),
        inLane("B", task("c", 0, 0)),
        task("free", 0, 0),
        node("BoundaryTimerEvent", "timer", [0, 0, 30, 30]),
      ),
    );
    // Passes shapes instead of stencils, so that the rules can look at what holds them.
    const allowed = (edge: string, source: string, target: string) =>
      rules.canConnect({ edge: stencil(edge), source: shapes.find(source), target: shapes.find(target) });

    expect(allowed("SequenceFlow", "a", "b")).toBe(true);
    // The subprocess itself lies in the same process as "a", but its content, in the next check,
    // counts as a process of its own.
    expect(allowed("SequenceFlow", "a", "sub")).toBe(true);
    expect(allowed("SequenceFlow", "a", "nested")).toBe(false);
    expect(allowed("SequenceFlow", "a", "c")).toBe(false);
    // The timer belongs where its host is: it reaches "next" inside the subprocess, but not
    // "free", beside which its record was written.
    expect(allowed("SequenceFlow", "timer", "next")).toBe(true);
    expect(allowed("SequenceFlow", "timer", "free")).toBe(false);

    expect(allowed("MessageFlow", "a", "c")).toBe(true);
    expect(allowed("MessageFlow", "a", "B")).toBe(true);
    // A task outside every pool may send messages into one.
    expect(allowed("MessageFlow", "free", "c")).toBe(true);
    expect(allowed("MessageFlow", "a", "b")).toBe(false);
    // The pool holds the sender two containers further up, so depth makes no difference.
    expect(allowed("MessageFlow", "nested", "A")).toBe(false);
  });
});

describe("containers", () => {
  // Each row lists ids that the container must accept, then ids that it must refuse. A start error
  // event, for example, fits into an event subprocess but not into a lane or the diagram.
  it.each([
    ["BPMNDiagram", "Pool UserTask StartTimerEvent EventSubProcess DataStore Group", "Lane StartErrorEvent"],
    ["Pool", "Lane", "UserTask StartNoneEvent Pool TextAnnotation"],
    [
      "Lane",
      "Lane UserTask StartMessageEvent EndNoneEvent SubProcess TextAnnotation",
      "Pool StartErrorEvent",
    ],
    ["SubProcess", "StartNoneEvent UserTask SubProcess EndErrorEvent", "StartTimerEvent Pool Lane"],
    ["EventSubProcess", "StartErrorEvent StartTimerEvent UserTask EndNoneEvent", "StartNoneEvent Lane"],
    ["AdhocSubProcess", "UserTask ExclusiveGateway DataObject", "StartNoneEvent EndNoneEvent"],
    ["UserTask", "", "UserTask TextAnnotation BoundaryTimerEvent"],
  ])("%s: inside %s; outside %s", (container, inside, outside) => {
    const held = (id: string) => rules.canContain(stencil(container), stencil(id));
    // Filtering down to the wrong answers makes a failure name the ids concerned.
    expect(words(inside).filter((id) => !held(id))).toEqual([]);
    expect(words(outside).filter(held)).toEqual([]);
  });

  it("have a place for every palette entry but boundary events, which dock", () => {
    // Searches all stencils for a container, not just `figures`, since the diagram itself holds
    // many of the nodes. Edges are left out.
    const homeless = figures.filter(
      (figure) =>
        figure.type === "node" && !stencils.some((container) => rules.canContain(container, figure)),
    );
    expect(homeless.filter(({ idWithoutNs }) => !idWithoutNs.startsWith("Boundary"))).toEqual([]);
  });
});
