import { bpmnNamespace } from "../namespaces.ts";
import { buildStencilSet, type Stencil } from "../stencil-set.ts";
import { artifacts } from "./artifacts.ts";
import { connections } from "./connections.ts";
import { subProcesses, swimlanes } from "./containers.ts";
import { diagram } from "./diagram.ts";
import { boundaryEvents, catchingEvents, endEvents, startEvents, throwingEvents } from "./events.ts";
import { gateways } from "./gateways.ts";
import { roles, rules } from "./rules.ts";
import { tasks } from "./tasks.ts";

/** In palette order. */
const stencils: Stencil[] = [
  diagram,
  ...startEvents,
  ...tasks,
  ...subProcesses,
  ...gateways,
  ...boundaryEvents,
  ...catchingEvents,
  ...throwingEvents,
  ...endEvents,
  ...swimlanes,
  ...artifacts,
  ...connections,
];

/** The stencil set of the workflow modeler. */
export const bpmnStencilSet = buildStencilSet({
  namespace: bpmnNamespace,
  title: "BPMN 2.0",
  language: "BPMN",
  stencils,
  roles,
  rules,
});
