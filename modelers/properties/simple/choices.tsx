/*
 * Offers a dropdown in the panel for properties with a fixed set of values. The options come from
 * `choices` by property type, or from the property's own items if the type has no entry there.
 * Synonyms affect only what is shown; the stored value stays until the user picks an option.
 */
import { readText } from "#base/json";
import { textOf } from "#diagram/stencilsets";
import type { FieldProps, PropertyEditor } from "#modelers/frame";
import { type Option, Select } from "#modelers/kit";

interface Choice {
  readonly options: readonly Option[];
  /** Maps other stored values to the option that they stand for. */
  readonly synonyms?: Readonly<Record<string, string>>;
}

const plainOptions = (...values: string[]): Option[] => values.map((value) => ({ value, label: value }));

/**
 * "None" maps to an empty string, so the lookup in `ChoiceField` has to use `??`: with `||` it
 * would fall back to "None", which isn't an option value.
 */
const multiInstance: Choice = {
  options: [{ value: "", label: "None" }, ...plainOptions("Parallel", "Sequential")],
  synonyms: { None: "" },
};

/**
 * There is no empty option, so a request without a stored method shows as GET.
 */
const requestMethod: Choice = {
  options: plainOptions("GET", "POST", "PUT", "PATCH", "DELETE"),
  synonyms: { "": "GET" },
};

/** The fixed options by property type. The empty value means "not set". */
const choices: Record<string, Choice> = {
  calledelementtype: { options: plainOptions("key", "id") },
  ordering: { options: plainOptions("Parallel", "Sequential") },
  "workflow-multiinstance": multiInstance,
  "case-multiinstance": multiInstance,
  "workflow-http-request-method": requestMethod,
  "case-http-request-method": requestMethod,
  "process-historylevel": {
    options: [
      { value: "", label: "Engine default" },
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
  "transition-event": { options: plainOptions("complete", "exit", "occur", "start", "terminate") },
  "trigger-mode": { options: plainOptions("default", "onEvent"), synonyms: { "": "default" } },
  "acl-action": {
    options: [
      { value: "grant", label: "GRANT" },
      { value: "revoke", label: "REVOKE" },
    ],
  },
};

const ChoiceField = ({ entry, id }: FieldProps) => {
  const { type, items } = entry.property;
  // The type "choice" has no entry, so its options come from the items of the property, with the
  // value as label where the title has no text.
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

/**
 * Each key of `choices` gets its own editor, so a new entry there is registered without a change
 * here.
 */
export const choiceEditors: readonly PropertyEditor[] = ["choice", ...Object.keys(choices)].map((type) => ({
  type,
  edit: { place: "panel", Field: ChoiceField },
}));
