import type { PropertyEditor } from "#modelers/frame";
import { aclPermissions } from "./access-lists/acl-permissions.tsx";
import { agentEditors } from "./agents/agent-editors.tsx";
import { assignmentEditor } from "./assignment/assignment.tsx";
import { dataProperties, formProperties } from "./data/typed-lists.tsx";
import { definitionEditors } from "./definitions/definitions.tsx";
import { referenceEditors } from "./definitions/references.tsx";
import { dueDateEditor } from "./due-date/due-date.tsx";
import { classFields } from "./fields/class-fields.tsx";
import { conditionExpression } from "./flows/condition-expression.tsx";
import { sequenceFlowOrder } from "./flows/sequence-flow-order.tsx";
import { userTaskForm } from "./forms/user-task-form.tsx";
import { listenerEditors } from "./listeners/listener-editors.ts";
import { eventParameterEditors } from "./mappings/event-parameters.tsx";
import { mappingEditors } from "./mappings/mappings.tsx";
import { modelReferenceEditors } from "./references/model-reference.tsx";
import { asyncCallbackDetails, authenticationDetails } from "./service-tasks/credential-popups.tsx";
import { operationEditors } from "./service-tasks/operation-choices.tsx";
import { signatureDocument } from "./service-tasks/signature-document-popup.tsx";
import { signatureSigners } from "./service-tasks/signers-popup.tsx";
import { taskPermissions } from "./service-tasks/task-permissions-popup.tsx";
import { choiceEditors } from "./simple/choices.tsx";
import { namespaceEditor } from "./simple/namespace.tsx";
import { planItem } from "./simple/plan-item.tsx";
import { switchEditors } from "./simple/switches.tsx";
import { textEditors } from "./simple/text-fields.tsx";
import { taskNatureEditor } from "./task-nature/task-nature.tsx";

export { agentTaskService, isAgentOptionHidden } from "./agents/agent-task-service.ts";
export { formDataPlugin } from "./forms/form-data-plugin.ts";
export { isUsedByOperation } from "./service-tasks/operation-choices.tsx";

/** One editor for each editable property type. */
export const propertyEditors: readonly PropertyEditor[] = [
  ...textEditors,
  ...switchEditors,
  ...choiceEditors,
  ...definitionEditors,
  ...referenceEditors,
  ...modelReferenceEditors,
  dataProperties,
  formProperties,
  classFields,
  ...listenerEditors,
  ...agentEditors,
  ...mappingEditors,
  ...eventParameterEditors,
  sequenceFlowOrder,
  planItem,
  namespaceEditor,
  assignmentEditor,
  dueDateEditor,
  taskNatureEditor,
  userTaskForm,
  conditionExpression,
  aclPermissions,
  ...operationEditors,
  authenticationDetails,
  asyncCallbackDetails,
  signatureSigners,
  signatureDocument,
  taskPermissions,
];
