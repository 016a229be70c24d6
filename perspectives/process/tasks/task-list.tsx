import { Box } from "@mui/material";
import { ListChecksIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { createTurns } from "#base/load";
import { VariableTable } from "#content/variables";
import { CommentList, ModelChoice, ScopeBar, ScopeField } from "#perspectives/process/instances";
import { readInstanceVariables, type ServiceFamily, type Task } from "#perspectives/process/services";
import { dismissNotification, notify } from "#shell/context";
import { leaveLink } from "#shell/perspective";
import { DetailsPanel, LabelledSwitch, ListTable, useList } from "#shell/widgets";
import { readTaskAgain } from "./completion.ts";
import { taskActions } from "./task-actions.tsx";
import { TaskProperties, taskColumns } from "./task-columns.tsx";
import { loadTaskDefinition } from "./task-definition.ts";
import { leaveLinkedTask, type TaskScope, taskListOptions } from "./task-list-query.ts";
import { TaskPage, type TaskPageProps } from "./task-page.tsx";

const commentsTab = 2;

/** The open tasks of processes or of cases, or the form of one of them. */
export function TaskList({ family }: { family: ServiceFamily }) {
  const [opened, setOpened] = useState<Omit<TaskPageProps, "onClose"> | null>(null);
  const [tab, setTab] = useState(0);
  const [startOpening] = useState(createTurns);
  async function open(task: Task, requestedForm?: string): Promise<void> {
    const isLast = startOpening();
    // What it says of "the task" would seem to be about this one.
    dismissNotification();
    const isAction = family.wfService === "process";
    const definition = loadTaskDefinition(family, task);
    const [variables, now] = await Promise.all([
      readInstanceVariables(family, task.instanceId, { isAction }),
      readTaskAgain({ family, task }),
    ]);
    if (!variables.ok || !isLast()) return;
    // The list may be open for long while others work on its tasks.
    if (now.ok && !now.data) {
      notify("warning", `${task.name || task.id} has already ended.`);
      return list.reload();
    }
    setOpened({
      family,
      task: (now.ok && now.data) || task,
      variables: variables.data,
      requestedForm,
      definition,
    });
  }
  const list = useList<Task, TaskScope>(taskListOptions(family, open));
  const { scope, selectedRow: task } = list.useState((state) => state);
  const change = (changes: Partial<TaskScope>) => list.change({ scope: { ...scope, ...changes } });

  // A task that was left while it was completed doesn't close the next one.
  const close = () => {
    leaveLink();
    leaveLinkedTask(family, list);
    setOpened((present) => (present === opened ? null : present));
  };
  if (opened) return <TaskPage key={opened.task.id} {...opened} onClose={close} />;
  return (
    <Box sx={{ display: "flex", flex: 1, minWidth: 0 }}>
      <ListTable
        list={list}
        headCells={taskColumns}
        actions={taskActions(family, {
          onOpen: open,
          onComments: () => setTab(commentsTab),
          onChanged: list.reload,
        })}
        names={{ one: "task", many: "tasks" }}
        icon={ListChecksIcon}
        emptyHint={`A task appears here when a ${family.wfService} instance waits for a person.`}
        toolbar={
          <ScopeBar>
            <ModelChoice
              family={family}
              currentOnly={scope.currentOnly}
              value={scope.definitionKey}
              onChange={(definitionKey) => change({ definitionKey })}
            />
            <ScopeField
              label="Instance ID"
              value={scope.instanceId}
              onChange={(instanceId) => change({ instanceId })}
            />
            <LabelledSwitch
              value={scope.unassignedOnly}
              setValue={(unassignedOnly) => change({ unassignedOnly })}
              labelText="Unassigned only"
            />
            <LabelledSwitch
              value={scope.currentOnly}
              setValue={(currentOnly) => change({ currentOnly })}
              labelText="Current subscription only"
            />
          </ScopeBar>
        }
      />
      {task && (
        <DetailsPanel
          icon={ListChecksIcon}
          title={task.name || task.id}
          open={tab}
          onOpen={setTab}
          tabs={[
            { label: "Properties", content: <TaskProperties family={family} task={task} /> },
            { label: "Variables", content: <VariableTable variables={task.variables} /> },
            {
              label: "Comments",
              content: <CommentList key={task.id} family={family} instanceId={task.instanceId} />,
            },
          ]}
          onClose={() => list.select(null)}
        />
      )}
    </Box>
  );
}
