const namespaces = {
  m: "http://www.omg.org/spec/BPMN/20100524/MODEL",
  view: "http://www.omg.org/spec/BPMN/20100524/DI",
  dc: "http://www.omg.org/spec/DD/20100524/DC",
  di: "http://www.omg.org/spec/DD/20100524/DI",
  acme: "http://acme.example/extensions",
};

/** A file as another tool might write it, with prefixes of its own. */
export const bpmnFile = (content: string, drawing = "", plane = "p"): string =>
  `<?xml version="1.0"?><m:definitions targetNamespace="http://acme.example" ${Object.entries(namespaces)
    .map(([prefix, uri]) => `xmlns:${prefix}="${uri}"`)
    .join(" ")}>${content}${
    drawing &&
    `<view:BPMNDiagram><view:BPMNPlane bpmnElement="${plane}">${drawing}</view:BPMNPlane></view:BPMNDiagram>`
  }</m:definitions>`;

type Four = readonly [number, number, number, number];

const bounds = ([x, y, width, height]: Four): string =>
  `<dc:Bounds x="${x}" y="${y}" width="${width}" height="${height}"/>`;

export const drawnShape = (
  id: string,
  box: Four,
  { label, more = "" }: { label?: Four; more?: string } = {},
) =>
  `<view:BPMNShape bpmnElement="${id}" ${more}>${bounds(box)}${
    label ? `<view:BPMNLabel>${bounds(label)}</view:BPMNLabel>` : ""
  }</view:BPMNShape>`;

export const drawnLine = (id: string, ...points: readonly (readonly [number, number])[]): string =>
  `<view:BPMNEdge bpmnElement="${id}">${points.map(([x, y]) => `<di:waypoint x="${x}" y="${y}"/>`).join("")}</view:BPMNEdge>`;

export const flow = (id: string, from: string, to: string, inner = ""): string =>
  `<m:sequenceFlow id="${id}" sourceRef="${from}" targetRef="${to}">${inner}</m:sequenceFlow>`;
