import type { EditorVariant } from "#modelers/frame";
import { ids } from "./service-tasks/task-values.ts";

const taskEvents = ids("TASK_CREATED TASK_ASSIGNED TASK_COMPLETED");
const variableEvents = ids("VARIABLE_CREATED VARIABLE_UPDATED VARIABLE_DELETED");

const emptySummaries = {
  "form-properties": "No form properties",
  fields: "No fields",
  exceptions: "No exception mappings",
};

const signatureFields = ids(
  "responsevariablename authenticationdetails executiongroupheader executionlisteners",
);

export const workflowEditorVariant: EditorVariant = {
  subject: "Process",
  emptySummaries: { ...emptySummaries, "plan-item-lifecycle-listeners": "No lifecycle listeners" },
  typedRows: { isValidated: true, offersCurrency: true, resetsValue: true, locksFormData: true },
  eventListeners: {
    events: [
      ...ids("PROCESS_STARTED PROCESS_COMPLETED PROCESS_CANCELLED"),
      ...ids("ACTIVITY_STARTED ACTIVITY_COMPLETED ACTIVITY_CANCELLED"),
      ...taskEvents,
      "TIMER_FIRED",
      ...variableEvents,
    ],
    rethrowTypes: ids("error message signal globalSignal expression email"),
    ownsErrors: false,
    popupId: "WorkflowEventListenersPopup",
  },
  firstOutParameterColumn: "eventName",
  assignment: { hasOutcomesTab: true, addsParticipants: true, startsWithBlankRow: false },
  authentication: { writesBothFlags: false, hasConnectionTypes: true },
  contentOperations: ids("GET GET_CONTENT CREATE UPDATE DELETE UPDATE_ACL"),
  signature: {
    commonFields: [...signatureFields, "executionheaderseperator"],
    hasGroups: true,
    offersVariable: true,
    isWizard: true,
    hasCallback: true,
  },
  taskNature: { sharesComments: true, linksNestedTasks: false },
};

export const caseEditorVariant: EditorVariant = {
  subject: "Case",
  emptySummaries: {
    ...emptySummaries,
    "data-properties": "No data objects",
    "signal-definitions": "No signals",
    "message-definitions": "No messages",
    "escalation-definitions": "No escalations",
    "execution-listeners": "No execution listeners",
    "event-listeners": "No event listeners",
    "in-parameters": "No parameters",
    "out-parameters": "No parameters",
    "event-in-parameters": "No parameters",
    "event-out-parameters": "No parameters",
    "event-correlation-parameters": "No parameters",
    "sequenceflow-order": "No order set",
  },
  typedRows: { isValidated: false, offersCurrency: false, resetsValue: false, locksFormData: false },
  lifecycleListeners: {
    scriptClass: "org.case.scripting.secure.listener.CaseSecureJavascriptExecutionListener",
  },
  eventListeners: {
    events: [...ids("CASE_STARTED CASE_ENDED"), ...taskEvents, "TIMER_FIRED", ...variableEvents],
    rethrowTypes: ids("error message signal globalSignal email"),
    ownsErrors: true,
    popupId: "CaseEventListenersPopup",
  },
  firstOutParameterColumn: "variableName",
  assignment: { hasOutcomesTab: false, addsParticipants: false, startsWithBlankRow: true },
  authentication: { writesBothFlags: true, hasConnectionTypes: false },
  contentOperations: ids("GET UPDATE CREATE DELETE"),
  signature: {
    commonFields: [
      ...signatureFields,
      ...ids("asynchronousdefinition exclusivedefinition isforcompensation skipexpression"),
      ...ids("multiintsancegroupheader multiinstance_type multiinstance_cardinality"),
      ...ids("multiinstance_collection multiinstance_variable multiinstance_condition"),
    ],
    hasGroups: false,
    offersVariable: false,
    isWizard: false,
    hasCallback: false,
  },
  taskNature: { sharesComments: false, linksNestedTasks: true },
  mandatoryInfo: "One * property is required",
};
