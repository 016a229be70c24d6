import type { JsonRecord } from "#base/json";

type Point = [x: number, y: number];

const record = ([x, y]: Point) => ({ x, y });

const boundsOf = ([x, y]: Point, [width, height]: Point) => ({
  upperLeft: { x, y },
  lowerRight: { x: x + width, y: y + height },
});

const step = (id: string, stencil: string, at: Point, size: Point, next: string[], properties = {}) => ({
  resourceId: id,
  stencil: { id: stencil },
  properties: { overrideid: id, ...properties },
  bounds: boundsOf(at, size),
  childShapes: [],
  dockers: [],
  outgoing: next.map((resourceId) => ({ resourceId })),
});

const flow = (id: string, target: string, from: Point, to: Point) => ({
  ...step(id, "SequenceFlow", from, [to[0] - from[0], 0], [target]),
  dockers: [from, to].map(record),
  target: { resourceId: target },
});

/** The smallest process that runs a script. */
export const scriptModel = (key: string, name: string, script: string): JsonRecord => ({
  resourceId: "canvas",
  stencil: { id: "BPMNDiagram" },
  stencilset: { namespace: "http://lumetry/stencilset/bpmn2.0#" },
  properties: { process_id: key, name, isexecutable: true },
  bounds: boundsOf([0, 0], [600, 300]),
  childShapes: [
    step("begin", "StartNoneEvent", [40, 85], [30, 30], ["toScript"]),
    step("script", "ScriptTask", [120, 60], [100, 80], ["toEnd"], { scriptformat: "javascript", script }),
    step("end", "EndNoneEvent", [270, 86], [28, 28], []),
    flow("toScript", "script", [15, 15], [50, 40]),
    flow("toEnd", "end", [50, 40], [14, 14]),
  ],
});
