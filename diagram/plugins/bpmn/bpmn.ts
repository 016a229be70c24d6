import type { Plugin } from "#diagram/editor";
import { Edge, type Edit, Node, provideId } from "#diagram/shapes";
import { bpmnNamespace } from "#diagram/stencilsets";
import { selectWholePools } from "../lanes/lane-selection.ts";
import { isPool, lanesIn } from "../lanes/swimlanes.ts";
import { arrangePool } from "./arrange-pool.ts";
import { updateConditionMarker } from "./condition-marker.ts";
import { placeGatewayLabels } from "./gateway-labels.ts";
import { placePool, wrapCoveredNodes } from "./place-pool.ts";

/** Keeps pools, lanes, condition markers and gateway names consistent after every edit. */
export const bpmn: Plugin = {
  name: "DIAGRAM.Plugins.BPMN2_0",
  requires: [bpmnNamespace],
  start(editor) {
    const { diagram } = editor;
    const stencil = diagram.stencilSet.stencil("Lane");
    const addFirstLane = (edit: Edit, pool: Node) => {
      if (stencil?.type === "node") edit.add(new Node(provideId(), stencil), pool);
    };
    diagram.layoutRules.set(flowRule, updateConditionMarker);
    editor.registerOnEvent("propertyWindow.propertyChanged", ({ elements, key }) => {
      if (key !== "diagram-conditiontype") return;
      const edges = elements.filter((shape) => shape instanceof Edge);
      const flows = edges.filter(({ stencil }) => stencil.layout.includes(flowRule));
      editor.apply("Update condition markers", (edit) => {
        for (const flow of flows) updateConditionMarker(edit, flow);
      });
    });
    diagram.layoutRules.set("layout.bpmn2_0.pool", (edit, pool) => {
      if (!(pool instanceof Node)) return;
      // Pasted and imported pools stay where they come, as in a model that is loaded.
      const isFinished = edit.changes.before(pool, "parent") === undefined && !isEmptyPool(pool);
      if (isEmptyPool(pool) && edit.selection.includes(pool)) {
        wrapCoveredNodes(edit, pool);
        addFirstLane(edit, pool);
      }
      arrangePool(edit, pool);
      if (!isFinished && edit.canvas === diagram.canvas) placePool(edit, pool);
    });
    diagram.editRules.push(placeGatewayLabels);

    editor.registerOnEvent("selectionchanged", ({ elements, subSelection, force }) => {
      const joined = selectWholePools(elements);
      if (joined !== elements) editor.setSelection(joined, subSelection);
      const [pool] = joined;
      // Not after an undo, which may just have taken the lane away.
      if (!force && joined.length === 1 && pool instanceof Node && isEmptyPool(pool)) {
        diagram.amend((edit) => addFirstLane(edit, pool));
      }
    });
  },
};

/** The layout rule that the stencils of sequence flows ask for. */
const flowRule = "layout.bpmn2_0.sequenceflow";

const isEmptyPool = (node: Node) => isPool(node) && lanesIn(node).length === 0;
