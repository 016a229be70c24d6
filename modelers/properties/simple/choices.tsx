import { textOf } from "#diagram/stencilsets";
import { type FieldProps, type Option, type PropertyEditor, Select } from "#modelers/frame";

const same = (...values: string[]): Option[] => values.map((value) => ({ value, label: value }));

/** Types with fixed values. The empty one stands for "not set". */
const choices: Record<string, readonly Option[]> = {
  calledelementtype: [
    { value: "key", label: "Key" },
    { value: "id", label: "Id" },
  ],
  ordering: same("Parallel", "Sequential"),
  "workflow-multiinstance": [{ value: "", label: "None" }, ...same("Parallel", "Sequential")],
  "workflow-http-request-method": same("GET", "POST", "PUT", "PATCH", "DELETE"),
  "process-historylevel": [
    { value: "", label: "As the engine is set" },
    { value: "none", label: "None" },
    { value: "activity", label: "Activity" },
    { value: "audit", label: "Audit" },
    { value: "full", label: "Full" },
  ],
  "event-channel-type": [
    { value: "", label: "None" },
    { value: "http", label: "HTTP" },
    { value: "jms", label: "JMS" },
    { value: "kafka", label: "Kafka" },
    { value: "rabbitmq", label: "RabbitMQ" },
  ],
  "transition-event": same("complete", "exit", "occur", "start", "terminate"),
  "trigger-mode": same("default", "onEvent"),
};

const ChoiceField = ({ entry, id }: FieldProps) => {
  const { type, items } = entry.property;
  const options =
    choices[type] ?? items.map(({ value, title }) => ({ value, label: textOf(title) || value }));
  const value = typeof entry.value === "string" ? entry.value : "";
  return <Select id={id} value={value} options={options} onChange={(next) => entry.write(next)} />;
};

export const choiceEditors: readonly PropertyEditor[] = ["choice", ...Object.keys(choices)].map((type) => ({
  type,
  edit: { place: "panel", Field: ChoiceField },
}));
