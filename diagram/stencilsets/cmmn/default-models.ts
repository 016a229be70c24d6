/*
 * Builds the models that a case starts from, each a canvas with one plan model that holds one
 * plain task. Small builders nest from the inside out, and the exports differ in the size of the
 * plan model, the names, and the data wrapped around the canvas. Blank properties are spread in
 * between the filled ones because the order of the keys matters. The `task` object is shared by
 * reference, so changing it in place in one model would show in the others.
 */
import { cmmnNamespace } from "../namespaces.ts";

// `getDefaultCASEJson` gives these records as text, with their keys in this order.

const empty = (keys: string) => Object.fromEntries(keys.split(" ").map((key) => [key, ""]));

const general = empty("overrideid name documentation");
const canvasBounds = { lowerRight: { x: 1200, y: 1050 }, upperLeft: { x: 0, y: 0 } };
/**
 * Stands in the canvas properties of every model here and as the key of a new case's record,
 * whatever case id is passed in.
 */
const sampleKey = "MyCase1704880453350";

/**
 * The bounds make a figure of 100 by 80, give or take rounding. Blocking is the one property with
 * a value; the rest are present but blank.
 */
const task = {
  resourceId: "sid-4A12CDA7-D0F3-45FB-BB39-5BAFB84D594B",
  properties: {
    ...general,
    isblocking: true,
    ...empty("isblockingexpression isasync isexclusive requiredenabled requiredrulecondition"),
    ...empty("repetitionenabled repetitionrulecondition repetitioncountervariablename"),
    ...empty("manualactivationenabled manualactivationrulecondition"),
    ...empty("completionneutralenabled completionneutralrulecondition planitemlifecyclelisteners"),
  },
  stencil: { id: "Task" },
  childShapes: [],
  outgoing: [],
  bounds: {
    lowerRight: { x: 204.3999909996988, y: 99.99999821186069 },
    upperLeft: { x: 104.39999099969879, y: 19.999998211860685 },
  },
  dockers: [],
};

/**
 * Takes the lower right corner, not a size. With the upper left fixed at 40, a call with 1158 and
 * 754 gives a plan model of 1118 by 714.
 */
const planModel = (right: number, bottom: number) => ({
  resourceId: "casePlanModel",
  properties: {
    ...general,
    ...empty("formkeydefinition formreference"),
    formfieldvalidation: true,
    ...empty("autocompleteenabled autocompletecondition"),
  },
  stencil: { id: "CasePlanModel" },
  childShapes: [task],
  outgoing: [],
  bounds: { lowerRight: { x: right, y: bottom }, upperLeft: { x: 40, y: 40 } },
  dockers: [],
});

/**
 * An argument left out still creates its key, with the value undefined, and `JSON.stringify` then
 * drops that key from the text. An empty string keeps it, which is why the start models pass one
 * as the namespace.
 */
const caseModel = (
  plan: ReturnType<typeof planModel>,
  caseId?: string,
  caseName?: string,
  namespace?: string,
) => ({
  properties: {
    case_id: caseId,
    name: caseName,
    documentation: "My Case",
    ...empty("case_initiatorvariablename case_author case_version"),
    case_namespace: namespace,
    ...empty("eventkey eventname eventoutparameters eventcorrelationparameters"),
    ...empty("channelkey channelname channeltype channeldestination"),
    ...empty("keydetectionfixedvalue keydetectionjsonfield keydetectionjsonpointer"),
    process_id: sampleKey,
  },
  childShapes: [plan],
  stencil: { id: "CMMNDiagram" },
  stencilset: { namespace: cmmnNamespace, url: "../editor/stencilsets/cmmn1.1/cmmn1.1.json" },
  modelType: "model",
});

/** What the case modeler opens when it is given no model. */
export const startCase = caseModel(planModel(1158, 570), "MyCase", "My Case", "");

/** The `defaultModel` that the case modeler offers its host. */
export const defaultCase = {
  bounds: canvasBounds,
  ...caseModel(planModel(1158, 754), "MyCase", "My Case", ""),
};

/** The repository's record of a case that a host has just named. */
export function newCase(caseId?: string, caseName?: string, namespace?: string) {
  // One id for the record and the model inside it, so that the two agree.
  const modelId = "35d74d4f-af9e-41ee-8ee2-d1c70aff29b2";
  return {
    modelId,
    name: "My Case",
    key: sampleKey,
    description: "My Case",
    lastUpdated: "2024-01-19T06:19:19.980+0000",
    lastUpdatedBy: "case",
    model: { modelId, bounds: canvasBounds, ...caseModel(planModel(758, 754), caseId, caseName, namespace) },
  };
}
