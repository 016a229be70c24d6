import { Button, Tooltip } from "@mui/material";
import { PlayIcon } from "@phosphor-icons/react";
import { keysText } from "#base/keys";

interface RunButtonProps {
  /** Why the call can't run, or "". */
  problem: string;
  isMain: boolean;
  onRun(): void;
}

/** Sends a call again. A narrow drawer shows only its icon. */
export const RunButton = ({ problem, isMain, onRun }: RunButtonProps) => (
  <Tooltip title={problem || `Run again (${keysText("mod+Enter")})`}>
    <span>
      <Button
        variant={isMain ? "contained" : "outlined"}
        color={isMain ? "primary" : "inherit"}
        startIcon={<PlayIcon />}
        aria-label="Run again"
        disabled={problem !== ""}
        // The second click of a double click must not send a write again.
        onClick={({ detail }) => detail < 2 && onRun()}
      >
        <span className="text">Run again</span>
      </Button>
    </span>
  </Tooltip>
);
