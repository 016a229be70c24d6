import { Link } from "@mui/material";
import { formatDateTimes, formatDue } from "#base/date";
import { InstanceName, linkToInstance, nameOfInstance, Suspended } from "#perspectives/process/instances";
import type { ServiceFamily, Task } from "#perspectives/process/services";
import { type HeadCell, NameValueRows, PropertyRows, useLoad } from "#shell/widgets";
import { readTaskInstance, useTaskInstances } from "./task-instances.ts";

const text = { filter: true, filterOperators: ["eq", "like"] };
const time = { date: true, sorting: true, filter: true, filterOperators: ["lt", "le", "eq", "ge", "gt"] };

export const taskColumns: HeadCell<Task>[] = [
  { id: "name", label: "Name", sorting: true, ...text },
  {
    id: "instanceId",
    label: "Instance",
    isName: true,
    renderItem: ({ instanceId }) => <InstanceName found={useTaskInstances} id={instanceId} />,
  },
  { id: "assignee", label: "Assignee", ...text },
  { id: "createTime", label: "Created On", ...time },
  {
    id: "priority",
    label: "Priority",
    numeric: true,
    sorting: true,
    filter: true,
    filterOperators: ["lt", "eq", "gt"],
  },
  {
    id: "suspended",
    label: "Suspended",
    boolean: true,
    filter: true,
    filterOperators: ["eq"],
    renderItem: ({ suspended }) => <Suspended value={suspended} />,
  },
  { id: "owner", label: "Owner", secondary: true, ...text },
  { id: "dueDate", label: "Due On", ...time, renderItem: ({ dueDate }) => formatDue(dueDate) },
  { id: "claimTime", label: "Claimed on", date: true, secondary: true },
  {
    id: "delegationState",
    label: "Delegation State",
    filter: true,
    filterOperators: ["eq"],
    filterValues: [
      { val: "pending", label: "Pending" },
      { val: "resolved", label: "Resolved" },
    ],
  },
];

interface TaskPropertiesProps {
  family: ServiceFamily;
  task: Task;
}

export const TaskProperties = ({ family, task }: TaskPropertiesProps) => (
  <>
    <InstanceLink family={family} task={task} />
    <PropertyRows
      values={{
        Assignee: task.assignee || "Nobody",
        Groups: task.candidateGroups.join(", "),
        Owner: task.owner,
        Delegation: task.delegationState,
        Priority: String(task.priority ?? ""),
        Created: formatDateTimes(task.createTime, false),
        Claimed: formatDateTimes(task.claimTime, false),
        Due: formatDue(task.dueDate),
        "Task ID": task.id,
        "Instance ID": task.instanceId,
      }}
    />
  </>
);

/** Whose task it is: the same one may be open in many instances. */
function InstanceLink({ family, task: { instanceId } }: TaskPropertiesProps) {
  const { data: instance } = useLoad(instanceId, (signal) => readTaskInstance(family, instanceId, signal));
  if (!instance) return null;
  const name = nameOfInstance(instance);
  const link = linkToInstance(family, instance);
  const value = link ? (
    <Link component="button" onClick={link.run}>
      {name}
    </Link>
  ) : (
    name
  );
  return <NameValueRows rows={[["Instance", value]]} />;
}
