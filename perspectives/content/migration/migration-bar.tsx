import { Button, Checkbox, FormControlLabel, IconButton, styled, Tooltip } from "@mui/material";
import {
  ArrowRightIcon,
  ExportIcon,
  FolderIcon,
  FolderOpenIcon,
  PlayIcon,
  PlugsConnectedIcon,
  PlugsIcon,
  SlidersHorizontalIcon,
  StopIcon,
} from "@phosphor-icons/react";
import { useRef } from "react";
import { useShallow } from "zustand/react/shallow";
import { isSecondClick } from "#base/clicks";
import { rootFolderId } from "#content/objects";
import { tokens } from "#shell/theme";
import { ConfirmationDialog, onDemandDialog, openDialog, StackedField, TextInput } from "#shell/widgets";
import { ConnectionDialog } from "./connection-dialog.tsx";
import { isFinished } from "./engine/index.ts";
import {
  changeOptions,
  changeState,
  clearMigration,
  exportState,
  importState,
  isUnfinished,
  startMigration,
  useMigration,
} from "./migration-store.ts";
import { OptionsDialog } from "./options-dialog.tsx";

const SelectFolderDialog = onDemandDialog(() => import("../search/select-folder-dialog.tsx"));

const Bar = styled("div")(({ theme }) => ({
  display: "flex",
  flexWrap: "wrap",
  alignItems: "flex-end",
  gap: 8,
  padding: "8px 12px",
  "& .group": { display: "flex", alignItems: "flex-end", gap: 8 },
  "& .folders": { flex: "1 1 560px", maxWidth: 860, marginRight: "auto" },
  "& .folders > div": { flex: 1 },
  "& .folders > svg": { flex: "none", margin: "6px 0", color: theme.vars.palette.soft },
  "& .MuiFormControlLabel-root": { height: tokens.height.control, margin: "0 8px 0 0", gap: 2 },
}));

/** The folders, the destination and the buttons of a run. */
export function MigrationBar() {
  // Nothing here changes during a run, so its refreshes are passed over.
  const { migration, options, isRunning } = useMigration(
    useShallow((store) => (store.isRunning ? { ...store, revision: 0, status: null } : store)),
  );
  const { rootId, destinationId, envConfigWrite, objectsArray } = migration.state;
  const hasItems = objectsArray.length > 0;
  const isFixed = isRunning || hasItems;
  const isConnected = envConfigWrite.clientSecret !== "";
  const fileInput = useRef<HTMLInputElement>(null);
  const selectFolder = () =>
    openDialog((onClose) => (
      <SelectFolderDialog folderId="" onClose={onClose} onSelect={({ id }) => changeState({ rootId: id })} />
    ));
  const idField = (key: "rootId" | "destinationId", label: string, placeholder: string) => (
    <StackedField label={label}>
      {(field) => (
        <TextInput
          {...field}
          dense
          code
          readOnly={isFixed}
          placeholder={placeholder}
          value={migration.state[key]}
          onChange={(id) => changeState({ [key]: id.trim() })}
        />
      )}
    </StackedField>
  );
  const obstacle = [
    !isRunning && hasItems && isFinished(migration.state) && "This run is finished.",
    !rootId && "Choose the source folder.",
    !options.simulateOnly && !isConnected && "Connect to the destination.",
    !options.simulateOnly && !destinationId && "Enter the ID of the destination folder.",
  ].find(Boolean);

  return (
    <Bar>
      <div className="group folders">
        {idField("rootId", "Source folder or case", "ID")}
        <Tooltip title="Select folder">
          <span>
            <IconButton aria-label="Select folder" disabled={isFixed} onClick={selectFolder}>
              <FolderIcon size={16} />
            </IconButton>
          </span>
        </Tooltip>
        <ArrowRightIcon size={16} aria-hidden />
        <Button
          disabled={isRunning}
          startIcon={isConnected ? <PlugsConnectedIcon size={16} /> : <PlugsIcon size={16} />}
          onClick={() => openDialog((onClose) => <ConnectionDialog onClose={onClose} />)}
        >
          {isConnected ? `Destination: ${envConfigWrite.tenantId}` : "Connect"}
        </Button>
        {idField("destinationId", "Destination folder", `ID, or ${rootFolderId}`)}
      </div>
      <div className="group">
        <FormControlLabel
          label="Simulate only"
          disabled={isFixed}
          control={
            <Checkbox
              size="small"
              checked={options.simulateOnly}
              onChange={(_, simulateOnly) => changeOptions({ simulateOnly })}
            />
          }
        />
        <Button
          disabled={isRunning}
          startIcon={<SlidersHorizontalIcon size={16} />}
          onClick={() => openDialog((onClose) => <OptionsDialog onClose={onClose} />)}
        >
          Options
        </Button>
        <Button
          disabled={isRunning}
          startIcon={<FolderOpenIcon size={16} />}
          onClick={() => fileInput.current?.click()}
        >
          Import
        </Button>
        <Button disabled={isRunning} startIcon={<ExportIcon size={16} />} onClick={exportState}>
          Export
        </Button>
        <Button
          disabled={isRunning || !hasItems}
          onClick={() => replaceRun("Start a new run", "Start new", clearMigration)}
        >
          New run
        </Button>
        <Tooltip title={obstacle ?? ""} describeChild>
          <span>
            <Button
              variant="contained"
              color={isRunning ? "error" : "primary"}
              disabled={Boolean(obstacle)}
              startIcon={isRunning ? <StopIcon size={16} /> : <PlayIcon size={16} />}
              onClick={(event) => isSecondClick(event) || (isRunning ? migration.stop() : startMigration())}
            >
              {isRunning ? "Stop" : hasItems ? "Continue" : "Start"}
            </Button>
          </span>
        </Tooltip>
      </div>
      <input
        ref={fileInput}
        hidden
        type="file"
        accept=".json,application/json"
        onChange={({ target }) => {
          const [file] = target.files ?? [];
          target.value = "";
          if (file) replaceRun(`Import ${file.name}`, "Import", () => importState(file));
        }}
      />
    </Bar>
  );
}

/** Asks first if the present run has unfinished items, since only its state can complete them. */
function replaceRun(title: string, verb: string, replace: () => unknown): void {
  if (!isUnfinished()) return void replace();
  openDialog((close) => (
    <ConfirmationDialog
      dialogOpen
      danger
      title={title}
      buttonCaption={verb}
      onDialogClose={(confirmed) => {
        close();
        if (confirmed) replace();
      }}
    >
      The present run isn't finished. Its copies stay in the destination, but it can only be continued from an
      export.
    </ConfirmationDialog>
  ));
}
