/*
 * Tests the way from a model to BPMN and back. Random models must return unchanged, and
 * bpmn-moddle stands for the other tools that read or rewrite the file. The later tests share a
 * small model of a task, an end event and the flow between them; some edit the XML as text to see
 * whether the edit or the stored value wins.
 */
import { BpmnModdle } from "bpmn-moddle";
import { expect, test } from "vitest";
import { fromXml } from "./from-xml.ts";
import type { ShapeJson } from "./model/model-json.ts";
import { bpmnFile } from "./testing/bpmn-file.ts";
import { randomModel } from "./testing/random-model.ts";
import { toXml } from "./to-xml.ts";

const read = (xml: string) => fromXml(Buffer.from(xml)).model;

test("whatever a model holds comes back from its BPMN file, which others read without a warning", async () => {
  const otherReader = new BpmnModdle();
  for (let seed = 0; seed < 40; seed++) {
    // The expected text is fixed before the export, and toXml gets a copy parsed from it, so a
    // change that toXml made to its argument couldn't hide a difference.
    const text = JSON.stringify(randomModel(seed));
    const xml = toXml(JSON.parse(text));
    // Comparing texts makes the order of keys count, which toEqual would ignore.
    expect(JSON.stringify(read(xml)), `model ${seed}`).toBe(text);
    // Notes that begin like this tell of an element or attribute that the import didn't read. In a
    // file of our own there must be none, while other notes are allowed. If the import fails,
    // notes is undefined and the comparison fails too.
    const notes = fromXml(Buffer.from(xml)).warnings?.map((warning) => warning.defaultDescription);
    expect(
      notes?.filter((note) => /^The (element|attribute)/.test(note)),
      `model ${seed}`,
    ).toEqual([]);
    const { warnings } = await otherReader.fromXML(xml);
    expect(warnings, `model ${seed}`).toEqual([]);
  }
});

const box = (x: number, y: number, width: number, height: number) => ({
  upperLeft: { x, y },
  lowerRight: { x: x + width, y: y + height },
});

const task: ShapeJson = {
  resourceId: "sid-1",
  stencil: { id: "HttpTask" },
  properties: {
    overrideid: "lookUp",
    name: "Look up",
    httptaskrequesturl: "http://localhost/",
    exclusivedefinition: true,
  },
  outgoing: [{ resourceId: "flow" }],
  bounds: box(100, 60, 100, 80),
};
const end: ShapeJson = { resourceId: "end", stencil: { id: "EndNoneEvent" }, bounds: box(300, 85, 30, 30) };
/**
 * The first and last docker count from the corner of the shape at that end: 100 + 50 and 60 + 40
 * give (150, 100) in the task, 300 + 15 and 85 + 15 give (315, 100) in the end event. The line is
 * therefore level, and it crosses the borders at x = 200 and x = 300.
 */
const flow: ShapeJson = {
  resourceId: "flow",
  stencil: { id: "SequenceFlow" },
  properties: { conditionexpression: "$".concat("{ok}") },
  outgoing: [{ resourceId: "end" }],
  target: { resourceId: "end" },
  dockers: [
    { x: 50, y: 40 },
    { x: 15, y: 15 },
  ],
};
const model = { properties: { process_id: "order" }, childShapes: [task, end, flow] };

test("other tools find things where BPMN has them", () => {
  const xml = toXml(model);
  expect(xml).toContain('<process id="order"');
  expect(xml).toContain('<serviceTask id="lookUp" lumetry:resourceId="sid-1" name="Look up"');
  expect(xml).toContain(
    '<conditionExpression xsi:type="tFormalExpression">$'.concat("{ok}</conditionExpression>"),
  );
  // Lines end at the borders of the shapes.
  expect(xml).toMatch(/<di:waypoint x="200" y="100"\/>\s*<di:waypoint x="300" y="100"\/>/);
});

// Each edit changes a value that BPMN holds itself. The digest stored beside an exact value then
// no longer matches, so restoreValue lets the edit win.
test("what another tool has changed counts, and all else is kept", () => {
  const changed = toXml(model)
    .replace('name="Look up"', 'name="Find"')
    .replace("{ok}</cond", "{late}</cond")
    .replace('<dc:Bounds x="100" y="60"', '<dc:Bounds x="120" y="60"');
  const [first, , last] = read(changed)?.childShapes ?? [];
  expect(first).toEqual({
    ...task,
    properties: { ...task.properties, name: "Find" },
    bounds: box(120, 60, 100, 80),
  });
  // The model held this condition as plain text. After the edit the import's own reading counts,
  // and that is an expression object.
  expect(last?.properties?.conditionexpression).toEqual({
    expression: { type: "static", staticValue: "$".concat("{late}") },
  });
});

test("a task keeps its people when another tool saves the file", async () => {
  const assignment = {
    assignment: {
      assignee: "ann",
      candidateUsers: [{ value: "bob" }],
      candidateGroups: [{ value: "clerks" }],
      type: "static",
      initiatorCanCompleteTask: true,
    },
  };
  const ask: ShapeJson = { ...task, stencil: { id: "UserTask" }, properties: { name: "Ask", assignment } };
  const otherTool = new BpmnModdle();
  // The other library parses the file into its own objects and writes the XML anew, so whatever it
  // doesn't carry along would be missing afterwards.
  const { rootElement } = await otherTool.fromXML(toXml({ ...model, childShapes: [ask] }));
  const { xml } = await otherTool.toXML(rootElement);
  expect(read(xml)?.childShapes?.[0]?.properties).toEqual(ask.properties);
});

test("the namespace of another tool's file is none of the platform, and an export keeps it", () => {
  const model = read(bpmnFile('<m:process id="p"><m:userTask id="ask"/></m:process>'));
  expect(model?.properties).not.toHaveProperty("process_namespace");
  // Only the model goes in here, so the namespace has to come out of the model.
  expect(toXml(model)).toContain('targetNamespace="http://acme.example"');
});

test("files have the flows of a gateway in the order in which it tests them, and a note's line to a flow", () => {
  const shape = (resourceId: string, kind: string, outgoing: string[], properties = {}): ShapeJson => ({
    resourceId,
    stencil: { id: kind },
    properties,
    outgoing: outgoing.map((id) => ({ resourceId: id })),
  });
  // The list names b before a and leaves out c, while the shapes below stand as c, a, b. The file
  // must follow the list and put the unlisted flow after it.
  const gateway = shape("choice", "ExclusiveGateway", ["a", "b", "c"], {
    sequencefloworder: { sequenceFlowOrder: ["b", "a"] },
  });
  const note = shape("note", "TextAnnotation", ["line"]);
  // The line of the note ends at flow a, so an edge can be the target of another edge.
  const edges = [
    shape("line", "Association", ["a"]),
    ...["c", "a", "b"].map((id) => shape(id, "SequenceFlow", ["end"])),
  ];
  const xml = toXml({ childShapes: [gateway, note, end, ...edges] });
  const ids = xml.matchAll(/<(?:sequenceFlow|association) id="(\w+)"/g);
  expect(Array.from(ids, ([, id]) => id)).toEqual(["b", "a", "c", "line"]);
  // Without the extension elements only standard BPMN is left. The order of the flows must be
  // readable from that alone.
  const saidByOthers = read(xml.replaceAll(/<extensionElements>.*?<\/extensionElements>/gs, ""));
  expect(saidByOthers?.childShapes?.[0]?.outgoing?.map(({ resourceId }) => resourceId)).toEqual([
    "b",
    "a",
    "c",
  ]);
});

test("other tools show names where the editor does, also those of flows that leave a gateway on one side", () => {
  // The middle docker is a point of the whole diagram, unlike the first and last. Both flows go
  // down from the middle of the gateway at (120, 120), and each turns right at the height of its
  // own end event.
  const flowDown = (resourceId: string, target: string, bend: number): ShapeJson => ({
    resourceId,
    stencil: { id: "SequenceFlow" },
    properties: { name: resourceId },
    outgoing: [{ resourceId: target }],
    dockers: [
      { x: 20, y: 20 },
      { x: 120, y: bend },
      { x: 15, y: 15 },
    ],
  });
  const gateway: ShapeJson = {
    resourceId: "choice",
    stencil: { id: "ExclusiveGateway" },
    properties: { name: "Complete?" },
    outgoing: [{ resourceId: "yes" }, { resourceId: "no" }],
    bounds: box(100, 100, 40, 40),
    labels: [{ ref: "text_name", x: 20, y: 43, valign: "top" }],
  };
  const ends = [200, 300].map((y) => ({ ...end, resourceId: `end${y}`, bounds: box(300, y - 15, 30, 30) }));
  const model = {
    childShapes: [gateway, ...ends, flowDown("yes", "end200", 200), flowDown("no", "end300", 300)],
  };
  const xml = toXml(model);
  const places = xml.matchAll(/<bpmndi:BPMNLabel>\s*<dc:Bounds x="([\d.]+)" y="([\d.]+)" width="([\d.]+)"/g);
  // A label is compared by the middle of its width, since the width itself depends on the text.
  const [name, yes, no] = Array.from(places, ([, x, y, width]) => [Number(x) + Number(width) / 2, Number(y)]);
  // The label's place counts from the gateway's corner: 100 + 20 and 100 + 43.
  expect(name).toEqual([120, 143]);
  // Each name stands 21 above the level part of its own line, at 200 and at 300. On the vertical
  // part, which both lines share, the names could collide.
  expect([yes?.[1], no?.[1]]).toEqual([179, 279]);
  expect(read(xml)?.childShapes).toMatchObject(model.childShapes);
});
