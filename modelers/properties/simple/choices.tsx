import { readText } from "#base/json";
import { textOf } from "#diagram/stencilsets";
import type { FieldProps, PropertyEditor } from "#modelers/frame";
import { type Option, Select } from "#modelers/kit";

interface Choice {
  readonly options: readonly Option[];
  /** Stored values that mean the same as one of the options. */
  readonly synonyms?: Readonly<Record<string, string>>;
}

const same = (...values: string[]): Option[] => values.map((value) => ({ value, label: value }));

/** Types with fixed values. The empty one stands for "not set". */
const choices: Record<string, Choice> = {
  calledelementtype: { options: same("key", "id") },
  ordering: { options: same("Parallel", "Sequential") },
  "workflow-multiinstance": {
    options: [{ value: "", label: "None" }, ...same("Parallel", "Sequential")],
    synonyms: { None: "" },
  },
  "workflow-http-request-method": {
    options: same("GET", "POST", "PUT", "PATCH", "DELETE"),
    synonyms: { "": "GET" },
  },
  "process-historylevel": {
    options: [
      { value: "", label: "As the engine is set" },
      { value: "none", label: "None" },
      { value: "activity", label: "Activity" },
      { value: "audit", label: "Audit" },
      { value: "full", label: "Full" },
    ],
  },
  "event-channel-type": {
    options: [
      { value: "", label: "None" },
      { value: "http", label: "HTTP" },
      { value: "jms", label: "JMS" },
      { value: "kafka", label: "Kafka" },
      { value: "rabbitmq", label: "RabbitMQ" },
    ],
  },
  "transition-event": { options: same("complete", "exit", "occur", "start", "terminate") },
  "trigger-mode": { options: same("default", "onEvent"), synonyms: { "": "default" } },
  "acl-action": {
    options: [
      { value: "grant", label: "GRANT" },
      { value: "revoke", label: "REVOKE" },
    ],
  },
};

const ChoiceField = ({ entry, id }: FieldProps) => {
  const { type, items } = entry.property;
  const { options, synonyms }: Choice = choices[type] ?? {
    options: items.map(({ value, title }) => ({ value, label: textOf(title) || value })),
  };
  const value = readText(entry.value);
  return (
    <Select
      id={id}
      value={synonyms?.[value] ?? value}
      options={options}
      onChange={(next) => entry.write(next)}
    />
  );
};

export const choiceEditors: readonly PropertyEditor[] = ["choice", ...Object.keys(choices)].map((type) => ({
  type,
  edit: { place: "panel", Field: ChoiceField },
}));
