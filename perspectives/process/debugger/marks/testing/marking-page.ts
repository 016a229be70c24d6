/** Marks steps in a modeler for `marks.bench.mjs`, which measures them. */
import { nextTask } from "#base/frames";
import { grid } from "#diagram/sample";
import { defineWorkflowModeler } from "#modelers/workflow";
import { type PathMark, ProcessGraph } from "#perspectives/process/debugger/run";
import { CanvasMarks } from "../canvas-marks.ts";

const stepsPerFrame = 50;

/** Milliseconds that it takes to mark a step and lay it out, with half of the model passed before. */
async function timeMarking(count: number): Promise<number[]> {
  await defineWorkflowModeler();
  const modeler = document.createElement("workflow-modeler");
  modeler.style.height = "95vh";
  document.body.replaceChildren(modeler);
  const model = grid(count);
  modeler.processModelJSON = model;
  await new Promise((loaded) => modeler.addEventListener("load", loaded));

  const graph = new ProcessGraph({ ...model });
  const nodes = graph.flowNodes;
  const markOf = ({ resourceId }: { resourceId: string }): PathMark => ({ resourceId, type: "activity" });
  const before = nodes.slice(nodes.length / 2).map(markOf);
  // These are in view, so that each step has something to draw.
  const steps = nodes.slice(0, 4).map((node, index) => ({
    passed: [...before, ...nodes.slice(0, index).map(markOf)],
    current: [{ ...node, key: "", libAppStatus: "pending" as const }],
    breakpoints: [],
    hitIndex: -1,
  }));
  const marks = new CanvasMarks(modeler);
  const times: number[] = [];
  for (let frame = 0; frame < 30; frame++) {
    await nextTask();
    const start = performance.now();
    for (let index = 0; index < stepsPerFrame; index++) {
      const step = steps[index % steps.length];
      if (step) marks.paintProgress(step);
      modeler.getBoundingClientRect();
    }
    times.push((performance.now() - start) / stepsPerFrame);
  }
  if (!modeler.shadowRoot?.querySelector("[id^=status_icon_]")) throw new Error("Nothing was marked.");
  return times;
}

Object.assign(window, { timeMarking });
