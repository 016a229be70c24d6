import type { WorkflowModelerElement } from "#modelers/workflow";
import { startModeler } from "./start-modeler.ts";

const start = (modeler: WorkflowModelerElement | null) => (modeler ? startModeler(modeler) : undefined);

/** The open model in its modeler, whose tag the page must know. */
const WorkflowModeler = () => (
  <workflow-modeler
    id="wmodeler"
    load-user-config="true"
    standalone="false"
    ref={start}
    style={{ flex: 1, minHeight: 0 }}
  />
);

export default WorkflowModeler;
