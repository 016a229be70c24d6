import type { EditorVariant, PropertyPopup } from "#modelers/frame";
import { aclPermissions } from "./access-lists/acl-permissions.tsx";
import { agentInput } from "./agents/agent-input.tsx";
import { assignmentPopup } from "./assignment/assignment.tsx";
import { typedListPopups } from "./data/typed-lists.tsx";
import { definitionPopups } from "./definitions/definitions.tsx";
import { dueDatePopup } from "./due-date/due-date.tsx";
import { classFields } from "./fields/class-fields.tsx";
import { conditionExpression } from "./flows/condition-expression.tsx";
import { sequenceFlowOrder } from "./flows/sequence-flow-order.tsx";
import { listenerPopups } from "./listeners/listener-popups.ts";
import { eventParameterPopups } from "./mappings/event-parameters.tsx";
import { mappingPopups } from "./mappings/mappings.tsx";
import { modelReferencePopups } from "./references/model-reference.tsx";
import { asyncCallbackDetails, authenticationDetails } from "./service-tasks/credential-popups.tsx";
import { signatureDocument } from "./service-tasks/signature-document-popup.tsx";
import { signatureSigners } from "./service-tasks/signers-popup.tsx";
import { taskPermissions } from "./service-tasks/task-permissions-popup.tsx";
import { taskNaturePopup } from "./task-nature/task-nature.tsx";

/** One popup for each type that `summaries.ts` lists. */
export const popupsOf = (variant: EditorVariant): readonly PropertyPopup[] => [
  ...definitionPopups(variant),
  ...modelReferencePopups,
  ...typedListPopups(variant),
  classFields,
  ...listenerPopups(variant),
  agentInput,
  ...mappingPopups(variant),
  ...eventParameterPopups(variant),
  sequenceFlowOrder,
  conditionExpression,
  assignmentPopup(variant),
  dueDatePopup,
  taskNaturePopup(variant),
  aclPermissions,
  authenticationDetails(variant),
  asyncCallbackDetails,
  signatureSigners(variant),
  signatureDocument,
  taskPermissions,
];
