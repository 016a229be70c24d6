import { readRecord, readText, storedValue } from "#base/json";
import type { FieldProps, PropertyEditor } from "#modelers/frame";
import { displayValue } from "#modelers/values";
import { activityIdOf } from "./agent-task-service.ts";

/** The value is the agent's name, or a record with its name or id. */
function getSelectedLabel(value: unknown): string {
  const { name, id } = readRecord(storedValue(value));
  return readText(name) || readText(id) || (displayValue(value) ?? "");
}

const AgentSource = ({ entry, id }: FieldProps) => (
  <ReadOnlyValue id={id} text={getSelectedLabel(entry.value)} reason="The host application sets the agent." />
);

/** Shows the current id, also in a loaded model that stores it only after its first edit. */
const AgentWorkflowId = ({ entry, id }: FieldProps) => (
  <ReadOnlyValue id={id} text={activityIdOf(entry.shape)} reason="Always the same as the task's id." />
);

const ReadOnlyValue = ({ id, text, reason }: Readonly<Record<"id" | "text" | "reason", string>>) => (
  <>
    {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the focus shows the tooltip */}
    <output id={id} className={text ? "value" : "value empty"} tabIndex={0} data-tooltip={text || undefined}>
      {text || "No value"}
    </output>
    <p className="field-note">{reason}</p>
  </>
);

export const agentEditors: readonly PropertyEditor[] = [
  { type: "agent-source", edit: { place: "panel", Field: AgentSource } },
  { type: "agent-workflow-id", edit: { place: "panel", Field: AgentWorkflowId } },
];
