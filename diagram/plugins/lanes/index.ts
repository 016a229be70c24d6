import type { Plugin } from "#diagram/editor";
import { bpmnNamespace } from "#diagram/stencilsets";
import { arrangePool } from "./arrange-pool.ts";

/** Keeps pools and lanes in order. */
const lanes: Plugin = {
  name: "DIAGRAM.Plugins.BPMN2_0",
  requires: bpmnNamespace,
  start({ diagram }) {
    diagram.layoutRules.set("layout.bpmn2_0.pool", arrangePool);
  },
};

export const lanePlugins: readonly Plugin[] = [lanes];
