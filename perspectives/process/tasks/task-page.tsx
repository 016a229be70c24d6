import { Box, Button, styled } from "@mui/material";
import { SlidersHorizontalIcon } from "@phosphor-icons/react";
import { useEffect, useState } from "react";
import { CommentList, LoadedDiagram } from "#perspectives/process/instances";
import { processFamily, readExecutions } from "#perspectives/process/services";
import { tokens } from "#shell/theme";
import {
  confirmLeave,
  OpenedBar,
  openDialog,
  PropertyRows,
  TabbedView,
  Tag,
  UnsavedGuard,
  useLoad,
} from "#shell/widgets";
import type { OpenTask } from "./completion.ts";
import { TaskProperties } from "./task-columns.tsx";
import { TaskConfigEditor } from "./task-config-editor.tsx";
import { TaskForm, type TaskFormProps } from "./task-form.tsx";

const Columns = styled("div")(({ theme }) => {
  const line = `1px solid ${theme.vars.palette.line}`;
  return {
    display: "flex",
    flex: 1,
    minHeight: 0,
    borderTop: line,
    "& > aside": {
      display: "flex",
      flex: `0 0 min(${tokens.width.detail}px, 36%)`,
      minWidth: 0,
      borderLeft: line,
    },
    [`@media (width < ${tokens.oneColumnBelow}px)`]: {
      flexDirection: "column",
      overflow: "auto",
      "& > div, & > aside": { flex: "none" },
      "& > aside": { minHeight: 400, borderLeft: 0, borderTop: line },
    },
  };
});

export interface TaskPageProps extends OpenTask, Pick<TaskFormProps, "requestedForm" | "definition"> {
  /** Leads back to the list. */
  onClose(): void;
}

/** A task in place of its list: its form, and beside that what is known of it. */
export function TaskPage({ onClose, ...opened }: TaskPageProps) {
  const { family, task } = opened;
  const name = task.name || task.id;
  const [hasEntries, setHasEntries] = useState(false);
  const [tab, setTab] = useState(0);
  useEffect(() => {
    const { title } = document;
    document.title = `${name} - ${title}`;
    return () => {
      document.title = title;
    };
  }, [name]);
  const leave = () => confirmLeave(onClose);
  const configure = () =>
    openDialog((close) => (
      <TaskConfigEditor
        {...opened}
        onClose={(isSaved) => {
          close();
          if (isSaved) leave();
        }}
      />
    ));
  const instance = { family, instanceId: task.instanceId };
  return (
    <Box sx={{ display: "flex", flexDirection: "column", flex: 1, minWidth: 0 }}>
      <OpenedBar
        listName={`${family.title} Tasks`}
        name={name}
        tags={task.suspended && <Tag tone="warn">Suspended</Tag>}
        onClose={leave}
      >
        <Button startIcon={<SlidersHorizontalIcon size={16} />} onClick={configure}>
          Configure
        </Button>
      </OpenedBar>
      <Columns>
        <TaskForm {...opened} onEntries={setHasEntries} onDone={onClose} />
        <aside data-region="details" aria-label="About the task">
          <TabbedView
            open={tab}
            onOpen={setTab}
            tabs={[
              {
                label: "Properties",
                content: (
                  <>
                    <TaskProperties family={family} task={task} />
                    {family.wfService === "process" && <ChildExecution instanceId={task.instanceId} />}
                  </>
                ),
              },
              { label: "Comments", content: <CommentList {...instance} /> },
              { label: "Diagram", bare: true, content: <LoadedDiagram {...instance} /> },
            ]}
          />
        </aside>
      </Columns>
      <UnsavedGuard hasChanges={hasEntries} onDiscard={() => setHasEntries(false)}>
        <p>What you entered for {name} hasn't been saved.</p>
      </UnsavedGuard>
    </Box>
  );
}

function ChildExecution({ instanceId }: { instanceId: string }) {
  const { data } = useLoad(instanceId, (signal) => readExecutions(processFamily, instanceId, signal));
  return (
    <PropertyRows values={{ "Execution ID": data?.findLast(({ parentId }) => parentId !== "")?.id ?? "" }} />
  );
}
