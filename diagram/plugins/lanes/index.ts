/*
 * Registers the layout rules for sequence flows and pools, and reacts to selections: lanes that
 * make up a whole pool are replaced by it, and an empty pool selected alone gets a first lane.
 * Both ways of adding that lane share one helper.
 */
import type { Plugin } from "#diagram/editor";
import { type Edit, Node, newResourceId } from "#diagram/shapes";
import { bpmnNamespace } from "#diagram/stencilsets";
import { arrangePool } from "./arrange-pool.ts";
import { updateConditionMarker } from "./condition-marker.ts";
import { dragBorders } from "./drag-borders.ts";
import { selectWholePools } from "./lane-selection.ts";
import { isPool, lanesIn } from "./swimlanes.ts";

/** Keeps in order what belongs together in a process, whoever edits it. */
const lanes: Plugin = {
  name: "DIAGRAM.Plugins.BPMN2_0",
  requires: bpmnNamespace,
  start(editor) {
    const { diagram, events } = editor;
    const stencil = diagram.stencilSet.stencil("Lane");
    // Does nothing if the stencil set has no node stencil for lanes.
    const addFirstLane = (edit: Edit, pool: Node) => {
      if (stencil?.type === "node") edit.add(new Node(newResourceId(), stencil), pool);
    };
    diagram.layoutRules.set("layout.bpmn2_0.sequenceflow", updateConditionMarker);
    diagram.layoutRules.set("layout.bpmn2_0.pool", (edit, pool) => {
      if (!(pool instanceof Node)) return;
      // The lane has to be there before the pool is arranged, so that it is placed in the same
      // edit.
      if (isEmptyPool(pool) && edit.selection.includes(pool)) addFirstLane(edit, pool);
      arrangePool(edit, pool);
    });

    events.on("selectionchanged", ({ elements, subSelection, force }) => {
      const joined = selectWholePools(elements);
      // An unchanged selection comes back as the same array, so comparing identity keeps this
      // listener from selecting again without end.
      if (joined !== elements) editor.select(joined, subSelection);
      const [pool] = joined;
      // Not after an undo, which may just have taken the lane away.
      if (!force && joined.length === 1 && pool instanceof Node && isEmptyPool(pool)) {
        editor.apply("Add lane", (edit) => addFirstLane(edit, pool));
      }
    });
  },
};

const isEmptyPool = (node: Node) => isPool(node) && lanesIn(node).length === 0;

export const lanePlugins: readonly Plugin[] = [lanes, dragBorders];
