import type { EditorVariant, ModelerKind, PropertyEditor } from "#modelers/frame";
import { agentEditors } from "./agents/agent-editors.tsx";
import { isAgentOptionHidden } from "./agents/agent-task-service.ts";
import { referenceEditors } from "./definitions/references.tsx";
import { userTaskForm } from "./forms/user-task-form.tsx";
import { loadPopups, popupOnDemand } from "./popup-on-demand.ts";
import { isUsedByOperation, operationEditors } from "./service-tasks/operation-choices.tsx";
import { choiceEditors } from "./simple/choices.tsx";
import { namespaceEditor } from "./simple/namespace.tsx";
import { planItem } from "./simple/plan-item.tsx";
import { switchEditors } from "./simple/switches.tsx";
import { textEditors } from "./simple/text-fields.tsx";
import { summaries } from "./summaries.ts";

export { agentTaskService } from "./agents/agent-task-service.ts";
export { typedIds } from "./definitions/typed-ids.ts";
export { caseEditorVariant, workflowEditorVariant } from "./editor-variants.ts";
export { formDataPlugin } from "./forms/form-data-plugin.ts";

/** The members of a `ModelerKind` that follow from its variant of the editors. */
export const propertyEditing = (
  variant: EditorVariant,
): Pick<ModelerKind, "editorVariant" | "propertyEditors" | "loadPopups" | "isPropertyVisible"> => ({
  editorVariant: variant,
  propertyEditors: editorsOf(variant).map((editor) => withEmptySummary(editor, variant)),
  loadPopups,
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
  ...referenceEditors,
  ...agentEditors,
  planItem,
  namespaceEditor,
  userTaskForm,
  ...operationEditors,
  ...Object.entries(summaries(variant)).map(([type, summary]) => ({
    type,
    ...summary,
    edit: popupOnDemand(type, variant),
  })),
];
