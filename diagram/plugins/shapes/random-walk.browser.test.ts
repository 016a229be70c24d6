/*
 * Edits a model at random until 500 rounds have changed it, then checks the result. The seed
 * drives the choice of selection, step and values, so a failing walk can be repeated. The end
 * state must be free of the faults that findFaults and hasGaps look for. Undoing everything must
 * give the JSON from before the walk, redoing everything the JSON from after it, and so must
 * opening that JSON in a new editor. These checks have to run in this order, as each starts from
 * the state that the one before leaves.
 */
import { expect, test } from "vitest";
import { type NodeStencil, readStencilSet } from "#diagram/core";
import { newShapes } from "#diagram/plugins";
import { type DiagramJson, Node, type Shape, type ShapeJson } from "#diagram/shapes";
import { bpmnStencilSet, cmmnStencilSet, startCase } from "#diagram/stencilsets";
import { flow, model, randomNumbers, start, task } from "#diagram/testing";
import { laneTools } from "../bpmn/lane-tools.ts";
import { getParentPool, isLane } from "../lanes/swimlanes.ts";
import { mountEditor } from "../testing/mount-editor.ts";
import { connectShapes } from "./connect-shapes.ts";
import { dropNodes, findDropTarget } from "./drop-target.ts";
import { morphNode } from "./morph-node.ts";
import { moveShapes, movingNodes } from "./move-shapes.ts";
import { dragCorner, resizeNode } from "./resize-node.ts";

const edits = 500;

test.for([
  {
    set: bpmnStencilSet,
    initial: model(start("start", 100, 163), task("task", 200, 138), flow("start", "task")),
  },
  { set: cmmnStencilSet, initial: startCase },
])(
  "a random walk of edits in $set.title can be undone and done again exactly, and leaves a sound model",
  { timeout: 60_000 },
  ({ set, initial }) => {
    const seed = Number(import.meta.env.SEED);
    // Printed at the start, so the seed is known even if a step throws before the assertions that
    // name it.
    console.info(`Seed ${seed}`);
    const host = document.createElement("div");
    document.body.replaceChildren(host);
    const stencilSet = readStencilSet(set);
    const open = (json: DiagramJson) => mountEditor(json, { host, stencilSet, showProblem() {} });
    const editor = open(initial);
    const { diagram } = editor;
    const random = randomNumbers(seed);
    // Gives undefined for an empty list, since index 0 has no item there; the steps check for
    // that.
    const pick = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)];
    // Read anew for each choice, because the steps add and remove shapes.
    const all = () => diagram.canvas.getChildShapes(true);
    const kinds = stencilSet.stencils.filter((stencil) => stencil !== stencilSet.root);
    const commands =
      "cut copy paste deleteItem alignHorizontal alignVertical sameSize setToTop setToBack setForward setBackward moveLeftBy20 moveDownBy5 addBendPoint removeBendPoint".split(
        " ",
      );
    const place = () => ({ x: random() * 1400, y: random() * 900 });

    // Each step checks whether its random choice makes sense and otherwise does nothing. Running a
    // command stands twice in the list of nine, so it is chosen in about two of nine rounds.
    const steps: (() => void)[] = [
      // To what is selected, as by a click on the palette.
      () => {
        const stencil = pick(kinds);
        if (stencil) editor.service(newShapes)?.add(stencil);
      },
      // Anywhere, as with the pointer.
      () => {
        const nodes = movingNodes(editor.selection);
        const point = place();
        const target = findDropTarget(diagram, point, nodes, editor.selection);
        const first = nodes[0];
        if (!target?.accepts || !first) return;
        // The first node's center goes to the point, and the others keep their distance from it.
        // With the center at (250, 178) and the point at (700.4, 300.2), the rounded offset is
        // (450, 122).
        const { center } = first.absoluteBounds;
        editor.apply("Move", (edit) => {
          moveShapes(edit, editor.selection, {
            x: Math.round(point.x - center.x),
            y: Math.round(point.y - center.y),
          });
          // Moving and dropping share one edit, so they are undone together.
          dropNodes(edit, nodes, target);
        });
      },
      () => {
        const [source, target] = [pick(all()), pick(all())];
        const edge = source && target && source !== target && stencilSet.rules.connectMorph(source, target);
        if (edge) editor.apply("Join", (edit) => connectShapes(edit, edge, source, target));
      },
      () => {
        const node = pick(all().filter((shape) => shape instanceof Node));
        const corner = random() < 0.5 ? "northwest" : "southeast";
        // Between -100 and 100 each way, so a node can be pulled past its smallest size and
        // dragCorner has to limit it.
        const by = { x: random() * 200 - 100, y: random() * 200 - 100 };
        if (node)
          editor.apply("Resize", (edit) =>
            resizeNode(edit, node, dragCorner(node, corner, by, random() < 0.3)),
          );
      },
      () => {
        const node = pick(all().filter((shape) => shape instanceof Node));
        const kind = node && pick(stencilSet.rules.morphStencils(node.stencil));
        if (kind) editor.apply("Morph", (edit) => morphNode(edit, node, kind as NodeStencil));
      },
      () => {
        const shape = pick(all());
        if (shape) editor.apply("Rename", (edit) => edit.setProperty(shape, "diagram-name", `${random()}`));
      },
      () => {
        const swimlane = pick(all().filter((shape) => getParentPool(shape)));
        if (swimlane) pick(laneTools(editor, swimlane))?.run();
      },
      () => editor.run(pick(commands) ?? ""),
      () => editor.run(pick(commands) ?? ""),
    ];

    const first = diagram.toJson();
    for (let done = 0; done < edits; ) {
      const { revision } = diagram;
      // The same shape can be picked more than once, and an emptied diagram leaves nothing to
      // select.
      const chosen = [pick(all()), pick(all()), pick(all())].filter((shape) => shape !== undefined);
      editor.setSelection(chosen.slice(0, 1 + Math.floor(random() * 3)));
      pick(steps)?.();
      // Rounds that change nothing don't count, so the loop goes on until 500 of them have moved
      // the revision.
      if (diagram.revision !== revision) done++;
    }
    // Opening a model makes room at its border.
    editor.apply("Make room", (edit) => edit.updateSize());
    const last = diagram.toJson();
    const about = `seed ${seed}`;
    expect(findFaults(last), about).toEqual([]);
    expect(all().filter(getParentPool).filter(hasGaps), about).toEqual([]);
    // Counts up while undoing and down while redoing, so 0 at the end means that there were as
    // many redo steps as undo steps.
    let undone = 0;
    while (editor.run("undo")) undone++;
    expect(undone, about).toBeGreaterThanOrEqual(edits);
    expect(diagram.toJson(), about).toEqual(first);
    while (editor.run("redo")) undone--;
    expect(undone, about).toBe(0);
    expect(diagram.toJson(), about).toEqual(last);
    editor.dispose();
    // The round trip through text gives the new editor objects of its own, so it can't alter the
    // ones it is compared with.
    const reopened = open(JSON.parse(JSON.stringify(last)));
    expect(reopened.getJSON(), about).toEqual(last);
    reopened.dispose();
  },
);

/** Whether the lanes inside don't fill the shape, one below the other. */
function hasGaps({ bounds, children }: Shape): boolean {
  // The filter makes a new array, so sorting leaves the order of the children alone.
  const lanes = children.filter(isLane).sort((a, b) => a.bounds.top - b.bounds.top);
  const isOff = (a: number, b: number) => Math.abs(a - b) > 1e-6;
  return lanes.some(({ bounds: { left, top, right, bottom } }, index) => {
    // The first lane must start at 0 and the last end at the shape's height. In a shape 200 high,
    // lanes from 0 to 120 and 120 to 200 pass; if the second starts at 125, both are off.
    const [above, below] = [
      lanes[index - 1]?.bounds.bottom ?? 0,
      lanes[index + 1]?.bounds.top ?? bounds.height,
    ];
    return isOff(left, 30) || isOff(right, bounds.width) || isOff(top, above) || isOff(bottom, below);
  });
}

/** Numbers that are none, names that stand twice, and references that lead nowhere. */
function findFaults(json: DiagramJson): string[] {
  const all = (shapes: DiagramJson["childShapes"]): ShapeJson[] =>
    Array.isArray(shapes) ? shapes.flatMap((shape) => [shape, ...all(shape.childShapes)]) : [];
  const shapes = all(json.childShapes);
  const names = shapes.map(({ resourceId }) => resourceId);
  const references = shapes.flatMap(({ outgoing = [], target }) => [
    ...outgoing,
    ...(target ? [target] : []),
  ]);
  // JSON has no NaN or Infinity and writes them as null, which is how a broken coordinate shows
  // up. A name that stands twice is listed from its second place on.
  return [
    ...(/:null/.test(JSON.stringify(shapes.map(({ bounds, dockers }) => [bounds, dockers])))
      ? ["no number"]
      : []),
    ...names.filter((name, index) => names.indexOf(name) !== index),
    ...references.map(({ resourceId }) => resourceId).filter((name) => !names.includes(name)),
  ];
}
