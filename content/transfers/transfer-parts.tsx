import { Button, LinearProgress, styled } from "@mui/material";
import { memo } from "react";
import { tokens } from "#shell/theme";
import type { TransferPart } from "./transfer-part.ts";

const Parts = styled("ol")(({ theme }) => ({
  display: "grid",
  gridTemplateColumns: "fit-content(45%) minmax(80px, 1fr) minmax(110px, max-content)",
  alignItems: "center",
  gap: "0 12px",
  margin: 0,
  padding: 0,
  listStyle: "none",
  "& li": { display: "contents" },
  "& .number": { lineHeight: `${tokens.height.iconButtonSmall}px`, textAlign: "right" },
  "& .name": { overflow: "hidden", textOverflow: "ellipsis", whiteSpace: "nowrap" },
  "& .status": {
    ...theme.typography.caption,
    display: "flex",
    alignItems: "center",
    gap: 12,
    color: theme.vars.palette.soft,
  },
  "& [data-failed=true] .status": { color: theme.vars.palette.failed },
  "& .MuiLinearProgress-root": { height: 4, borderRadius: 2, background: theme.vars.palette.line },
  // Animating dozens of bars would cost more CPU time than the transfer.
  "& .MuiLinearProgress-bar": { transition: "none" },
  "& .MuiButton-root": { height: tokens.height.iconButtonSmall, padding: 0 },
}));

/** Sends one part again that failed. */
type Retry = (part: TransferPart) => void;

/** Memoized, since there are dozens of parts. */
const Part = memo(function Part({ part, onRetry }: { part: TransferPart; onRetry: Retry | undefined }) {
  const { id, name, status, progress } = part;
  const failed = status === "error";
  const moving = status.endsWith("loading");
  const label = name ?? `Part ${id + 1}`;
  return (
    <li data-failed={failed}>
      {name === undefined ? (
        <span className="number">{id + 1}</span>
      ) : (
        <span className="name" title={name}>
          {name}
        </span>
      )}
      <LinearProgress
        variant="determinate"
        value={progress}
        color={failed ? "error" : "primary"}
        aria-label={label}
      />
      <span className="status">
        {moving ? `${status} ${progress} %` : status}
        {failed && (
          <Button
            variant="text"
            color="primary"
            aria-label={`Try again: ${label}`}
            onClick={() => onRetry?.(part)}
          >
            Try again
          </Button>
        )}
      </span>
    </li>
  );
});

interface TransferPartsProps {
  parts: readonly TransferPart[];
  onRetry: Retry | undefined;
}

/** The parts of a file on its way, each with its own progress. */
export const TransferParts = ({ parts, onRetry }: TransferPartsProps) => (
  <Parts>
    {parts.map((part) => (
      <Part key={part.id} part={part} onRetry={onRetry} />
    ))}
  </Parts>
);
