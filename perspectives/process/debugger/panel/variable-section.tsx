/*
 * Lists the variables of a debug run and opens the dialogs that change them. The table reads the
 * run's store and so follows the steps, while the editor, the dialog for new variables and the
 * file picker all write through `run.setVariables`. They pass just the entries that were changed
 * or added, not the whole list.
 */
import { Box } from "@mui/material";
import { FileIcon, PlusIcon } from "@phosphor-icons/react";
import { useStore } from "zustand";
import { VariableTable, type WorkflowVariable } from "#content/variables";
import type { DebugRun } from "#perspectives/process/debugger/run";
import { AddVariablesDialog, VariableEditor } from "#perspectives/process/variables";
import { openDialog, type RunningDialog } from "#shell/widgets";
import { FileSelectDialog } from "./file-select-dialog.tsx";
import { Section, Tool } from "./section.tsx";

/** The variables of the run, which can be changed and added between steps. */
export function VariableSection({ run }: { run: DebugRun }) {
  const variables = useStore(run.store, (state) => state.variables);
  // The change is handed to `dialog.close` as a callback instead of being made first, which leaves
  // its timing to the dialog.
  const take = async (changed: WorkflowVariable[], dialog: RunningDialog) =>
    dialog.close(() => run.setVariables(changed));
  const edit = (variable: WorkflowVariable) =>
    openDialog((onClose) => (
      <VariableEditor
        variable={variable}
        onSave={(saved, dialog) => take([saved], dialog)}
        onClose={onClose}
      />
    ));
  const add = () =>
    openDialog((onClose) => (
      <AddVariablesDialog
        instanceObj={{ id: "" }}
        title="Add variables to the debug run"
        send={take}
        onExecuteSuccess={onClose}
      />
    ));
  // The variable holds the id of the file, not its content. The dialog has already trimmed the
  // name and refused a blank one.
  const selectFile = () =>
    openDialog((onClose) => (
      <FileSelectDialog
        onSelectAction={({ id }, name) =>
          run.setVariables([{ name, type: "string", value: id, encryption: false, scope: "local" }])
        }
        onClose={onClose}
      />
    ));
  return (
    <Section
      title="Variables"
      tools={
        <>
          <Tool label="Select file" icon={FileIcon} onClick={selectFile} />
          <Tool label="Add variables" icon={PlusIcon} onClick={add} />
        </>
      }
    >
      <Box sx={{ ml: -4 }}>
        <VariableTable variables={variables} onEdit={edit} />
      </Box>
    </Section>
  );
}
