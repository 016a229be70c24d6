import { readStencilSet, type StencilSet } from "#diagram/core";
import { Diagram, type DiagramJson } from "#diagram/shapes";
import { bpmnStencilSet } from "#diagram/stencilsets";

let stencilSet: StencilSet | undefined;

/** An open model, without a page. */
export function diagramOf(json: DiagramJson): Diagram {
  stencilSet ??= readStencilSet(bpmnStencilSet);
  const diagram = new Diagram({
    id: "canvas",
    stencilSet,
    size: { width: 1600, height: 1050 },
    keepsStructure: true,
    onChange() {},
    onSelect() {},
  });
  const problem = diagram.load(json);
  if (problem) throw new Error(problem);
  return diagram;
}
