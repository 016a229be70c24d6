import { BpmnFile } from "../language/bpmn-file.ts";
import { noNamespace } from "../language/process-slots.ts";
import { writeProperties } from "../language/property-slots.ts";
import type { Model, Shape } from "../model/model.ts";
import { isEdge } from "../model/stencils.ts";
import { XmlElement } from "../xml/index.ts";
import { addDiagram } from "./diagram.ts";
import type { Draft } from "./draft.ts";
import { addEdge } from "./edges.ts";
import { addNode } from "./nodes.ts";
import { putInOrder } from "./order.ts";

/** Writes all of a model that BPMN knows. */
export function writeDocument({ record, properties, shapes }: Model): Draft {
  const file = new BpmnFile(new XmlElement("definitions", { targetNamespace: noNamespace }));
  const processId = properties.process_id;
  const process = new XmlElement("process", {
    id: file.claimId(typeof processId === "string" && processId ? processId : "process"),
    "lumetry:canvas": record.resourceId ?? "",
  });
  const draft: Draft = {
    file,
    process: file.register(file.definitions.add(process)),
    elements: new Map(),
    scopes: new Map(),
    ids: new Map(shapes.map((shape) => [shape, claimId(file, shape)])),
  };
  for (const shape of shapes) if (!isEdge(shape.kind)) addNode(draft, shape);
  for (const edge of inWritingOrder(shapes)) addEdge(draft, edge);
  // Messages and the like come first, since the steps refer to them.
  writeProperties(process, properties, file);
  for (const [shape, element] of draft.elements) writeProperties(element, shape.properties, file);
  addDiagram(draft, shapes);
  putInOrder(file.definitions);
  return draft;
}

/** Engines test the flows of a step in the order of the file. An edge that leads to another one comes after it. */
function inWritingOrder(shapes: readonly Shape[]): Shape[] {
  const edges = shapes.flatMap(({ outgoing }) => outgoing);
  const isAtEdge = ({ source, target }: Shape) => [source, target].some((end) => end && isEdge(end.kind));
  return [...edges.filter((edge) => !isAtEdge(edge)), ...edges.filter(isAtEdge)];
}

function claimId(file: BpmnFile, { id, properties }: Shape): string {
  const ownId = properties.overrideid;
  return file.claimId(typeof ownId === "string" && file.isFree(ownId) ? ownId : id);
}
