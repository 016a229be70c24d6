import type { Stencil } from "../stencil-set.ts";
import { paint } from "../views/paint.ts";
import { nodeView } from "../views/svg.ts";

/** The canvas. It is never drawn as a figure, so its view is empty. */
export const diagram: Stencil = {
  type: "node",
  id: "BPMNDiagram",
  title: "Process",
  description: "The whole process.",
  icon: "diagram",
  iconColor: paint.label,
  mayBeRoot: true,
  view: nodeView({ magnets: [] }),
  properties: [
    "generalgroupheader",
    "process_id",
    "name",
    "detailsgroupheader",
    "process_version",
    "process_namespace",
    "process_historylevel",
    "dataproperties",
    "process_potentialstarteruser",
    "process_potentialstartergroup",
    "signaldefinitions",
    "messagedefinitions",
    "escalationdefinitions",
    "processduedate",
    "executiongroupheader",
    "isasynchistoryenable",
    "isexecutable",
    "eventlisteners",
    "executionlisteners",
    "documentation",
    "aclpermissions",
  ],
};
