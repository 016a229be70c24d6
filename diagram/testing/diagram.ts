import { readStencilSet, type StencilSet } from "#diagram/core";
import { Diagram, type DiagramJson } from "#diagram/shapes";
import { bpmnStencilSet } from "#diagram/stencilsets";

let bpmn: StencilSet | undefined;

/** An open model, without a page. By default it is one of the BPMN stencil set. */
export function diagramOf(json: DiagramJson, stencilSet?: StencilSet): Diagram {
  bpmn ??= readStencilSet(bpmnStencilSet);
  const diagram = new Diagram({
    id: "canvas",
    stencilSet: stencilSet ?? bpmn,
    size: { width: 1600, height: 1050 },
    keepsStructure: true,
    onChange() {},
    onSelect() {},
  });
  const problem = diagram.load(json);
  if (problem) throw new Error(problem);
  return diagram;
}
