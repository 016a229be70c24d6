import { Box } from "@mui/material";
import { WarningIcon } from "@phosphor-icons/react";
import { formatDue } from "#base/date";
import type { ProcessInstance, ServiceFamily } from "#perspectives/process/services";
import type { FilterChoice, HeadCell } from "#shell/widgets";

/** The columns of the list. @param definitions the models that it can be narrowed to */
export const instanceColumns = (
  family: ServiceFamily,
  definitions: readonly FilterChoice[],
): HeadCell<ProcessInstance>[] => [
  {
    id: "name",
    label: "Name",
    sorting: true,
    filter: true,
    filterOperators: ["like", "eq"],
    renderItem: (instance) => <InstanceName instance={instance} />,
  },
  {
    id: family.definitionKey,
    label: family.title,
    // The version stands behind the name.
    isName: true,
    filter: true,
    filterOperators: ["eq"],
    filterValues: definitions,
    renderItem: ({ definitionName, definitionKey, definitionId }) => {
      const name = definitionName || definitionKey;
      // The ID of a definition is its key, its version and a number.
      const [, version] = definitionId.split(":");
      return version ? `${name} (v. ${version})` : name;
    },
  },
  family.wfService === "case" ? stateColumn : suspendedColumn,
  {
    id: "startTime",
    label: "Started",
    date: true,
    sorting: true,
    filter: true,
    filterOperators: ["gt", "lt"],
  },
  { id: "startUserId", label: "Started by", filter: true, filterOperators: ["eq"] },
  {
    id: "dueDate",
    label: "Due",
    date: true,
    renderItem: ({ dueDate }) => formatDue(dueDate),
    secondary: true,
    sorting: true,
    filter: true,
    filterOperators: ["eq", "gt", "lt"],
  },
  { id: "id", label: "ID", code: true, secondary: true, filter: true, filterOperators: ["eq"] },
];

const suspendedColumn: HeadCell<ProcessInstance> = {
  id: "suspended",
  label: "Suspended",
  boolean: true,
  renderItem: ({ suspended }) => <Suspended value={suspended} />,
};

const stateColumn: HeadCell<ProcessInstance> = {
  id: "state",
  label: "State",
  renderItem: ({ suspended, state }) => <Suspended value={suspended} text={state} />,
};

const needsAttention = ({ variables }: ProcessInstance): boolean =>
  variables.some(({ name, value }) => name === "needsAttention" && value === true);

function InstanceName({ instance }: { instance: ProcessInstance }) {
  if (!needsAttention(instance)) return instance.name;
  return (
    <Box component="span" title="Needs attention" sx={{ color: "failed" }}>
      <WarningIcon size={14} aria-label="Needs attention" style={{ verticalAlign: -2, marginRight: 4 }} />
      {instance.name}
    </Box>
  );
}

export const Suspended = ({ value, text = value ? "True" : "False" }: { value: boolean; text?: string }) => (
  <Box component="span" sx={{ color: value ? "failed" : "done" }}>
    {text}
  </Box>
);
