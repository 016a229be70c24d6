import type { DiagramJson, Properties, ShapeJson } from "../model/model-json.ts";
import { stencils } from "../model/stencils.ts";

const nodeKinds = [...stencils].flatMap(([id, { group }]) => (group === "edge" ? [] : id));
const edgeKinds = ["SequenceFlow", "SequenceFlow", "MessageFlow", "Association", "DataAssociation"];

/** Those that BPMN has places for, one that it doesn't know, and one that every object has. */
const properties = (
  "overrideid name documentation isexecutable script scriptformat conditionexpression conditiontype defaultflow " +
  "timeduration timedate timecycle messageref signalref errorref condition activityref cancelactivity isinterrupting " +
  "calledelement ordering completioncondition multiinstance_type multiinstance_cardinality multiinstance_variable " +
  "isforcompensation assignment associationdirection text unheardof constructor"
).split(" ");

const texts = [
  ...["", " ", "a", "n1", "m1", "true", "Parallel", "None", "my id", "1x", "ümläut €", "x < y & z > ]]>"],
  ...["tab\tline\nreturn\r\n", "control \u0001", "half \ud800", "\uffff", "$".concat("{amount > 3 && ok}")],
];

/** A model that no one would draw, with everything that can stand in one. The same number gives the same model. */
export function randomModel(seed: number): DiagramJson {
  let state = seed * 7919 + 1;
  const random = () => {
    state = (state * 48271) % 2147483647;
    return state / 2147483647;
  };
  const chance = (share: number) => random() < share;
  const pick = <Item>(list: readonly Item[]): Item => list[Math.floor(random() * list.length)] as Item;
  const number = () => (chance(0.5) ? Math.round(random() * 900) : random() * 900);
  const point = () => ({ x: number(), y: number() });
  const values = [
    () => pick(texts),
    () => pick(texts),
    () => chance(0.5),
    () => null,
    () => number(),
    () => ({ expression: { type: "static", staticValue: pick(texts) } }),
    () => [pick(texts), { id: 1 }],
    () => ({
      assignment: { assignee: pick(texts), candidateUsers: [{ value: pick(texts) }], type: "static" },
    }),
  ];
  const some = (count: number): Properties =>
    Object.fromEntries(Array.from({ length: count }, () => [pick(properties), pick(values)()]));

  const shapes: ShapeJson[] = [];
  const shape = (resourceId: string, kind: string, more: Partial<ShapeJson> = {}): ShapeJson => ({
    resourceId,
    ...(chance(0.95) && { properties: some(6) }),
    stencil: { id: kind },
    childShapes: [],
    outgoing: [],
    ...(chance(0.95) && { bounds: { lowerRight: point(), upperLeft: point() } }),
    dockers: [],
    ...(chance(0.1) && { labels: [{ ref: "text_name", ...point(), valign: "top", align: "left" }] }),
    ...(chance(0.05) && { unheardof: { of: [1] } }),
    ...more,
  });
  const node = (depth: number): ShapeJson => {
    const kind = chance(0.05) ? "Unheardof" : pick(nodeKinds);
    const isHolder = depth < 3 && /Pool|Lane|SubProcess|Unheardof/.test(kind);
    const own = shape(chance(0.1) ? `${pick(texts)}${shapes.length}` : `n${shapes.length}`, kind);
    shapes.push(own);
    own.childShapes = Array.from({ length: isHolder ? Math.floor(random() * 4) : 0 }, () => node(depth + 1));
    return own;
  };
  const childShapes = Array.from({ length: 8 }, () => node(0));
  for (const { resourceId, stencil } of shapes) {
    if (stencil.id.startsWith("Boundary")) pick(shapes).outgoing?.push({ resourceId });
  }
  const nodes = [...shapes];
  for (let index = 0; index < 12; index++) {
    const target = { resourceId: pick(chance(0.1) ? shapes : nodes).resourceId };
    const edge = shape(`e${index}`, pick(edgeKinds), {
      dockers: [point(), ...(chance(0.4) ? [point()] : []), point()],
      // Some ends are loose.
      ...(chance(0.95) && { outgoing: [target], target }),
    });
    if (chance(0.95)) pick(nodes).outgoing?.push({ resourceId: edge.resourceId });
    shapes.push(edge);
    (chance(0.1) ? (pick(nodes).childShapes ?? childShapes) : childShapes).push(edge);
  }
  return {
    resourceId: "canvas",
    properties: {
      ...some(4),
      process_id: pick(texts),
      messagedefinitions: [{ id: "m1", name: "Order" }],
      signaldefinitions: pick([null, "", [{ id: "s1", name: "Stop", scope: "processInstance" }]]),
    },
    stencil: { id: "BPMNDiagram" },
    childShapes,
    bounds: { lowerRight: { x: 1600, y: 1050 }, upperLeft: { x: 0, y: 0 } },
    stencilset: { namespace: "http://lumetry/stencilset/bpmn2.0#", url: "../bpmn2.0.json" },
    ssextensions: [],
  };
}
