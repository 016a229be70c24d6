/*
 * Lists the facts of an instance, followed by its open tasks and its failed steps. The facts come
 * straight from the instance, while tasks and failures are each loaded by their own component, so
 * neither holds up the rest. A task's link leads to the tab of tasks in the same perspective.
 */
import { Link } from "@mui/material";
import { formatDateTimes, formatDue } from "#base/date";
import {
  getFailedAsyncJobs,
  type ProcessInstance,
  readOpenTasks,
  type ServiceFamily,
  type Task,
} from "#perspectives/process/services";
import { findTab, openPerspective } from "#shell/perspective";
import { LoadStatus, NameValueRow, nameWidth, PropertyRows, useLoad } from "#shell/widgets";

interface InstancePropertiesProps {
  family: ServiceFamily;
  instance: ProcessInstance;
}

export function InstanceProperties({ family, instance }: InstancePropertiesProps) {
  // The keys are the labels of the rows; the first is the title of the family.
  const values = {
    [family.title]: instance.definitionName,
    "Definition ID": instance.definitionId,
    "Instance ID": instance.id,
    Suspended: instance.suspended ? "True" : "False",
    Started: formatDateTimes(instance.startTime, false),
    "Started by": instance.startUserId,
    Due: formatDue(instance.dueDate),
  };
  // Siblings need different keys, hence the prefix: for the id 7 they are "7" and "failures 7".
  // Another instance mounts both anew.
  return (
    <>
      <PropertyRows values={values} />
      <OpenTasks key={instance.id} family={family} instance={instance} />
      <Failures key={`failures ${instance.id}`} family={family} instance={instance} />
    </>
  );
}

/** Links to the tasks that the instance waits for. */
function OpenTasks({ family, instance }: InstancePropertiesProps) {
  const { wfService, tasks } = family;
  const load = useLoad(instance.id, (signal) => readOpenTasks(family, instance.id, signal), instance);
  // For processes this looks for `process_tasks`. Without that tab the links would lead nowhere,
  // so no tasks are shown. The hook above has to come before this return.
  const tab = findTab(wfService, `${wfService}_tasks`);
  if (tab === undefined) return null;
  const open = ({ id }: Task) => openPerspective(wfService, tab, { action: tasks.linkAction, id });
  return (
    <>
      <LoadStatus load={load} name="open tasks" />
      {load.data?.map((task) => (
        <NameValueRow
          key={task.id}
          inName="Open task"
          inMinWidth={nameWidth}
          inValue={
            <Link component="button" onClick={() => open(task)}>
              {task.name || task.id}
            </Link>
          }
        />
      ))}
    </>
  );
}

/** The steps that have stopped, maybe beside open tasks. Shows nothing to users who may not list failed jobs. */
function Failures({ family, instance }: InstancePropertiesProps) {
  // There is no `LoadStatus` here: until data arrives the result is undefined, which renders
  // nothing.
  const load = useLoad(instance.id, (signal) => getFailedAsyncJobs(family, instance.id, signal), instance);
  return load.data?.map((job) => (
    <NameValueRow
      key={job.id}
      inName="Failed"
      inMinWidth={nameWidth}
      inValue={`${job.elementName || job.elementId}: ${job.exceptionMessage}`}
    />
  ));
}
