/*
 * Supplies the models that a new diagram starts from, each with a single start event on the
 * canvas. One is a constant, so everyone who imports it shares the same object and a change to it
 * is seen by all; the other is built anew at each call from the process's id, name and namespace.
 * Both place their start event through the same helper.
 */
import { bpmnNamespace } from "../namespaces.ts";

/**
 * The position is the upper left corner of a box of 30 by 30: 100, 163 gives a lower right corner
 * of 130, 193. The resource id is fixed, so a model can take only one of these without a duplicate
 * id.
 */
const startEvent = (x: number, y: number) => ({
  resourceId: "startEvent1",
  stencil: { id: "StartNoneEvent" },
  bounds: { upperLeft: { x, y }, lowerRight: { x: x + 30, y: y + 30 } },
  childShapes: [],
  dockers: [],
  outgoing: [],
});

/** What the workflow modeler opens when it is given no model. */
export const defaultWorkflow = {
  id: "canvas",
  resourceId: "canvas",
  stencilset: { namespace: bpmnNamespace },
  properties: { process_id: "MyProcess", name: "My Process", documentation: "My Process" },
  childShapes: [startEvent(100, 163)],
  modelType: "model",
};

/** The first model of a process that a host has just named. */
export const newWorkflow = (processId: string, processName: string, namespace: string) => ({
  modelId: "1",
  bounds: { upperLeft: { x: 0, y: 0 }, lowerRight: { x: 1600, y: 1050 } },
  properties: {
    generalgroupheader: "",
    process_id: processId,
    name: processName,
    detailsgroupheader: "",
    process_version: "",
    process_namespace: namespace,
    process_historylevel: "",
    dataproperties: "",
    process_potentialstarteruser: "",
    process_potentialstartergroup: "",
    signaldefinitions: "",
    messagedefinitions: "",
    escalationdefinitions: "",
    duedatedefinition: "",
    executiongroupheader: "",
    isasynchistoryenable: false,
    isexecutable: true,
    eventlisteners: "",
    executionlisteners: "",
    documentation: "My Process",
  },
  childShapes: [
    {
      ...startEvent(330, 163),
      properties: {
        generalgroupheader: "",
        overrideid: "",
        name: "",
        detailsgroupheader: "",
        initiator: "",
        executiongroupheader: "",
        executionlisteners: "",
      },
    },
  ],
  stencil: { id: "BPMNDiagram" },
  stencilset: { namespace: bpmnNamespace, url: "../editor/stencilsets/bpmn2.0/bpmn2.0.json" },
});
