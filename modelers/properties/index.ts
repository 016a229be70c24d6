import type { EditorVariant, ModelerKind, PropertyEditor } from "#modelers/frame";
import { aclPermissions } from "./access-lists/acl-permissions.tsx";
import { agentEditors } from "./agents/agent-editors.tsx";
import { isAgentOptionHidden } from "./agents/agent-task-service.ts";
import { assignmentEditor } from "./assignment/assignment.tsx";
import { typedListEditors } from "./data/typed-lists.tsx";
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
import { isUsedByOperation, operationEditors } from "./service-tasks/operation-choices.tsx";
import { signatureDocument } from "./service-tasks/signature-document-popup.tsx";
import { signatureSigners } from "./service-tasks/signers-popup.tsx";
import { taskPermissions } from "./service-tasks/task-permissions-popup.tsx";
import { choiceEditors } from "./simple/choices.tsx";
import { namespaceEditor } from "./simple/namespace.tsx";
import { planItem } from "./simple/plan-item.tsx";
import { switchEditors } from "./simple/switches.tsx";
import { textEditors } from "./simple/text-fields.tsx";
import { taskNatureEditor } from "./task-nature/task-nature.tsx";

export { agentTaskService } from "./agents/agent-task-service.ts";
export { caseEditorVariant, workflowEditorVariant } from "./editor-variants.ts";
export { formDataPlugin } from "./forms/form-data-plugin.ts";

/** The members of a `ModelerKind` that follow from its variant of the editors. */
export const propertyEditing = (
  variant: EditorVariant,
): Pick<ModelerKind, "editorVariant" | "propertyEditors" | "isPropertyVisible"> => ({
  editorVariant: variant,
  propertyEditors: editorsOf(variant).map((editor) => withEmptySummary(editor, variant)),
  isPropertyVisible: (property, shape) =>
    isAgentOptionHidden(property, shape) ? false : isUsedByOperation(property, shape, variant),
});

function withEmptySummary(editor: PropertyEditor, { emptySummaries }: EditorVariant): PropertyEditor {
  const { type, display } = editor;
  const summary = emptySummaries[type];
  return display && summary
    ? { ...editor, display: (value, entry) => display(value, entry) ?? summary }
    : editor;
}

/** One editor for each editable property type. */
const editorsOf = (variant: EditorVariant): PropertyEditor[] => [
  ...textEditors,
  ...switchEditors,
  ...choiceEditors,
  ...definitionEditors(variant),
  ...referenceEditors,
  ...modelReferenceEditors,
  ...typedListEditors(variant),
  classFields,
  ...listenerEditors(variant),
  ...agentEditors,
  ...mappingEditors(variant),
  ...eventParameterEditors(variant),
  sequenceFlowOrder,
  planItem,
  namespaceEditor,
  assignmentEditor(variant),
  dueDateEditor,
  taskNatureEditor(variant),
  userTaskForm,
  conditionExpression,
  aclPermissions,
  ...operationEditors,
  authenticationDetails(variant),
  asyncCallbackDetails,
  signatureSigners(variant),
  signatureDocument,
  taskPermissions,
];
