import { Button, Tooltip } from "@mui/material";
import { PlayIcon } from "@phosphor-icons/react";

interface RunButtonProps {
  /** Why the call can't run as it stands, or "". */
  problem: string;
  isMain: boolean;
  onRun(): void;
}

/** Sends a call again. It gives up its text where there is no room for it. */
export const RunButton = ({ problem, isMain, onRun }: RunButtonProps) => (
  <Tooltip title={problem || "Run again (Ctrl Enter)"}>
    <span>
      <Button
        variant={isMain ? "contained" : "outlined"}
        color={isMain ? "primary" : "inherit"}
        startIcon={<PlayIcon />}
        aria-label="Run again"
        disabled={problem !== ""}
        onClick={onRun}
      >
        <span className="text">Run again</span>
      </Button>
    </span>
  </Tooltip>
);
