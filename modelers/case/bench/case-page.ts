/** Opens and drags equally large models in both diagram modelers, for `case.bench.mjs`. */
import { nextPaint, timeWork } from "#base/frames";
import type { Editor } from "#diagram/editor";
import { grid, measureFrames, timeDrag } from "#diagram/sample";
import type { DiagramJson, ShapeJson } from "#diagram/shapes";
import { defineWorkflowModeler } from "#modelers/workflow";
import "../define.ts";

const count = 1000;
/**
 * Each entry calls `grid` itself, because `asCase` changes the shapes it is given. The keys are
 * the element names, and `page` names the global that holds the modeler's event bus.
 */
const kinds = {
  "workflow-modeler": { page: "WORKFLOW", model: JSON.stringify(grid(count)) },
  "case-modeler": { page: "CASE", model: JSON.stringify(asCase(grid(count))) },
};

/** The same tasks in a plan model. Each flow becomes an association into an entry criterion of its target. */
function asCase({ childShapes }: DiagramJson): DiagramJson {
  const shapes = childShapes as ShapeJson[];
  // Flows are the shapes with a target; the rest are tasks.
  const tasks = shapes.filter(({ target }) => !target);
  // The first task gets no criterion, so no flow may lead to it.
  const criteria = tasks.slice(1).map((task): ShapeJson => {
    const resourceId = `entry-${task.resourceId}`;
    const { x = 0, y = 0 } = task.bounds?.upperLeft ?? {};
    task.outgoing?.push({ resourceId });
    // A box of 16 by 22 centred on the task's left edge, 40 below its top: a task at (100, 100)
    // gets one from (92, 129) to (108, 151). The docker names the same point relative to the task.
    const bounds = { upperLeft: { x: x - 8, y: y + 29 }, lowerRight: { x: x + 8, y: y + 51 } };
    return { resourceId, stencil: { id: "EntryCriterion" }, bounds, dockers: [{ x: 0, y: 40 }] };
  });
  const associations = shapes.flatMap(({ resourceId, target: task }): ShapeJson[] => {
    if (!task) return [];
    // Must be built like the criterion's own id above, or the association points at nothing.
    const target = { resourceId: `entry-${task.resourceId}` };
    // The second point is the middle of the 16 by 22 criterion.
    const dockers = [
      { x: 50, y: 40 },
      { x: 8, y: 11 },
    ];
    return [{ resourceId, stencil: { id: "Association" }, outgoing: [target], target, dockers }];
  });
  const bounds = { upperLeft: { x: 0, y: 0 }, lowerRight: { x: 6400, y: 3300 } };
  const plan = {
    resourceId: "plan",
    stencil: { id: "CasePlanModel" },
    bounds,
    childShapes: [...tasks, ...criteria],
  };
  // Associations lie beside the plan model, not among its children.
  return { childShapes: [plan, ...associations] };
}

/** The page's milliseconds until the model is painted, and for a frame of a drag; the shortest of several runs. */
async function measure(tag: keyof typeof kinds) {
  await defineWorkflowModeler();
  const modeler = document.createElement(tag);
  modeler.style.height = "100vh";
  // Call it before the event can fire; a load that is already over would leave the promise
  // pending.
  const loaded = () => new Promise((resolve) => modeler.addEventListener("load", resolve, { once: true }));
  document.body.replaceChildren(modeler);
  await loaded();
  const openings = [];
  for (let run = 0; run < 10; run++) {
    // Parsed anew for each run and outside the timed function, so no run gets a model that an
    // earlier one has used, and parsing doesn't count.
    const model = JSON.parse(kinds[tag].model);
    const open = async () => {
      modeler.processModelJSON = model;
      await loaded();
      await nextPaint();
    };
    openings.push(await timeWork(open));
  }
  const editor: Editor = Reflect.get(globalThis, kinds[tag].page).eventBus.editor;
  const { median } = await measureFrames(3, () => timeDrag(editor));
  // Opening takes the fastest of ten runs, dragging the median that `measureFrames` reports.
  return { open: Math.min(...openings), drag: median };
}

// Makes the function reachable for the benchmark script, which calls it inside the page.
Object.assign(window, { measure });
