/*
 * Lists the files of an import with their state, problem and warnings. The rows come from the
 * `useFiles` hook of the `FileImport`, so each change there renders the dialog again. The buttons
 * act back on the same object: `again` retries a failed file, `stop` is called on closing.
 * `data-state` on a row links its state to the colours in `Files`.
 */
import { Button, CircularProgress, styled } from "@mui/material";
import { CheckCircleIcon, CircleIcon, WarningCircleIcon } from "@phosphor-icons/react";
import { DialogFrame } from "../dialog/dialog-frame.tsx";
import type { FileImport, ImportedFile } from "./file-import.ts";

const Files = styled("ul")(({ theme }) => ({
  listStyle: "none",
  margin: 0,
  padding: 0,
  "& li": { display: "flex", alignItems: "flex-start", gap: 8, padding: "6px 0" },
  "& li > svg, & li > .MuiCircularProgress-root": {
    flex: "none",
    margin: "2px 0",
    color: theme.vars.palette.off,
  },
  "& [data-state=done] > svg": { color: theme.vars.palette.done },
  "& [data-state=failed] > svg": { color: theme.vars.palette.failed },
  "& .name": { flex: 1, minWidth: 0, overflowWrap: "anywhere" },
  "& .problem": { display: "block", color: theme.vars.palette.failed },
  "& .warning": { display: "block", marginTop: 4, color: theme.vars.palette.warn },
  "& .state": { color: theme.vars.palette.soft },
}));

const words = { waiting: "waiting", running: "importing", done: "imported", failed: "failed" } as const;

/**
 * `running` has no entry, so `StateIcon` must return the spinner before it looks here; that early
 * return also narrows `state` to these keys.
 */
const icons = { waiting: CircleIcon, done: CheckCircleIcon, failed: WarningCircleIcon };

function StateIcon({ state }: Pick<ImportedFile, "state">) {
  if (state === "running") return <CircularProgress size={16} />;
  const OwnIcon = icons[state];
  return <OwnIcon size={16} />;
}

interface ImportFilesDialogProps {
  files: FileImport;
  onClose(): void;
}

/** Shows the progress and result for each imported file. */
export default function ImportFilesDialog({ files, onClose }: ImportFilesDialogProps) {
  // A file is known by its position in this array, which is also what `again` expects.
  const all = files.useFiles();
  // Waiting counts as well, because a file goes back to `waiting` between being read and being
  // stored. With one file done and one waiting the button says "Stop"; once all are done or failed
  // it says "Close".
  const isRunning = all.some(({ state }) => state === "waiting" || state === "running");
  const close = () => {
    // Undoes nothing: models already stored stay stored. After the last file there is nothing left
    // to skip.
    files.stop();
    onClose();
  };
  return (
    <DialogFrame open title="Import from files" closeLabel={isRunning ? "Stop" : "Close"} onClose={close}>
      <Files aria-live="polite">
        {all.map(({ name, state, problem, warnings }, position) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: files of several folders can have the same name.
          <li key={position} data-state={state}>
            <StateIcon state={state} />
            <span className="name">
              {name}
              {problem && <span className="problem">{problem}</span>}
              {[...new Set(warnings)].map((warning) => (
                <span key={warning} className="warning">
                  {warning}
                </span>
              ))}
            </span>
            {state === "failed" ? (
              <Button variant="text" onClick={() => files.again(position)}>
                Try again
              </Button>
            ) : (
              <span className="state">{words[state]}</span>
            )}
          </li>
        ))}
      </Files>
    </DialogFrame>
  );
}
