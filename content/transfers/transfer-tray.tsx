import { Button, LinearProgress, styled } from "@mui/material";
import { useEffect } from "react";
import { tokens } from "#shell/theme";
import { guardSession } from "#shell/widgets";
import { TransferParts } from "./transfer-parts.tsx";
import { type Transfer, useTransfers } from "./transfers.ts";

const Tray = styled("section")(({ theme }) => ({
  position: "absolute",
  right: 12,
  // Clear of the paging buttons.
  bottom: tokens.height.listFoot + 20,
  zIndex: theme.zIndex.fab,
  display: "flex",
  flexDirection: "column",
  gap: 8,
  width: tokens.width.dialogSmall,
  maxWidth: "calc(100% - 24px)",
  "& article": {
    padding: "10px 16px 12px",
    borderRadius: tokens.radius.dialog,
    background: theme.vars.palette.raised,
    boxShadow: tokens.shadow.dialog,
    ...tokens.forcedFrame,
    // Short transfers finish before their card appears.
    animation: "transfer 0s 400ms both",
  },
  "@keyframes transfer": { from: { display: "none" } },
  "& header": { display: "flex", alignItems: "center", gap: 10, marginBottom: 8 },
  "& h2": {
    ...theme.typography.h2,
    margin: 0,
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
  },
  "& .percent": { flex: 1, color: theme.vars.palette.soft, whiteSpace: "nowrap" },
  "& .parts": { maxHeight: 168, overflow: "auto" },
  "& article > .MuiLinearProgress-root": {
    height: 4,
    borderRadius: 2,
    background: theme.vars.palette.line,
  },
}));

function TransferCard({ title, progress, parts, cancel, retry }: Transfer) {
  const failed = parts.filter(({ status }) => status === "error");
  const retryAll = () => {
    for (const part of failed) retry?.(part);
  };
  useEffect(() => guardSession(title, cancel), [title, cancel]);
  return (
    <article aria-label={title}>
      <header>
        <h2 title={title}>{title}</h2>
        <span className="percent">{progress} %</span>
        {failed.length > 0 && <Button onClick={retryAll}>Try again</Button>}
        <Button onClick={cancel}>Cancel</Button>
      </header>
      {parts.length === 0 ? (
        <LinearProgress variant="determinate" value={progress} aria-label={title} />
      ) : (
        <div className="parts">
          <TransferParts parts={parts} onRetry={retry} />
        </div>
      )}
    </article>
  );
}

/** The running transfers. */
export function TransferTray() {
  const transfers = useTransfers((state) => state.transfers);
  if (transfers.length === 0) return null;
  return (
    <Tray aria-label="Transfers">
      {transfers.map((transfer) => (
        <TransferCard key={transfer.id} {...transfer} />
      ))}
    </Tray>
  );
}
