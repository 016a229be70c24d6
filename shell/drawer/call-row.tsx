import { styled } from "@mui/material";
import { PushPinIcon, XCircleIcon } from "@phosphor-icons/react";
import { memo } from "react";
import { formatDuration } from "#base/date";
import { type ApiCallRecord, cancelCall } from "#shell/net";
import { tokens } from "#shell/theme";
import { addressParts, callReason, methodText, statusText } from "./call-text.ts";

const Row = styled("div")(({ theme }) => ({
  display: "grid",
  gridTemplateColumns: "14px 44px minmax(0, 1fr) 40px 62px 16px",
  columnGap: 8,
  alignItems: "center",
  height: tokens.height.callRow,
  padding: "0 8px 0 12px",
  ...tokens.unmarkedEdge,
  cursor: "default",
  outline: "none",
  fontFamily: tokens.font.code,
  fontSize: tokens.type.code.size,
  lineHeight: `${tokens.height.callRow}px`,
  whiteSpace: "nowrap",
  color: theme.vars.palette.soft,
  "&:hover": { background: theme.vars.palette.hover },
  "&[aria-selected=true]": {
    borderColor: theme.vars.palette.carried,
    background: theme.vars.palette.carriedSoft,
  },
  "&[data-reason=true]": { height: tokens.height.callRowWithMessage, alignContent: "start" },
  "& .reason": {
    gridColumn: "3 / 6",
    marginTop: -4,
    overflow: "hidden",
    textOverflow: "ellipsis",
    fontFamily: tokens.font.text,
    lineHeight: "18px",
    color: theme.vars.palette.failed,
  },
  "& .address": { display: "flex", minWidth: 0 },
  "& .head": { flex: "0 1 auto", overflow: "hidden", textOverflow: "ellipsis" },
  "& .tail": {
    flex: "0 0 auto",
    maxWidth: "75%",
    overflow: "hidden",
    textOverflow: "ellipsis",
    color: theme.vars.palette.ink,
  },
  "& .status": { textAlign: "right", color: theme.vars.palette.ink },
  "& .time": { textAlign: "right" },
  "& .wide": { gridColumn: "4 / 6" },
  "& .failed": { color: theme.vars.palette.failed, fontWeight: 500 },
  "& .post, & .put, & .patch": { color: theme.vars.palette.ink, fontWeight: 500 },
  "& .delete": { color: theme.vars.palette.failed, fontWeight: 500 },
  "& .func, & .event": { color: theme.vars.palette.script, fontWeight: 500 },
  "& button": {
    padding: 0,
    border: 0,
    background: "none",
    font: "inherit",
    color: theme.vars.palette.here,
    cursor: "pointer",
  },
  "& .mark": { justifySelf: "center", width: 7, height: 7, borderRadius: 4 },
  "& .SUCCESS": { background: theme.vars.palette.done },
  "& .CANCELED": { border: `2px solid ${theme.vars.palette.faint}`, width: 9, height: 9, borderRadius: 5 },
  "& .TRIGGERED": { background: theme.vars.palette.script, borderRadius: 1, transform: "rotate(45deg)" },
  "& .RUNNING": {
    width: 12,
    height: 12,
    borderRadius: 6,
    border: `2px solid ${theme.vars.palette.here}`,
    borderRightColor: "transparent",
    animation: "turn 900ms linear infinite",
  },
  "@keyframes turn": { to: { transform: "rotate(1turn)" } },
}));

interface CallRowProps {
  id: string;
  record: ApiCallRecord;
  isSelected: boolean;
  onSelect(record: ApiCallRecord): void;
  onOpen(): void;
}

/** One call: what it was, how it ended, how long it took, and why it failed. */
export const CallRow = memo(({ id, record, isSelected, onSelect, onOpen }: CallRowProps) => {
  const { service, head, tail } = addressParts(record);
  const reason = callReason(record);
  const { status } = record;
  return (
    <Row
      id={id}
      role="option"
      tabIndex={-1}
      aria-selected={isSelected}
      data-reason={reason !== ""}
      title={record.origUrl || undefined}
      onClick={() => onSelect(record)}
      onDoubleClick={onOpen}
    >
      <StateMark record={record} />
      <span className={record.method.toLowerCase()}>{methodText(record)}</span>
      <span className="address">
        {service && <span>{service}&nbsp;</span>}
        <span className="head">{head}</span>
        <span className="tail">{tail}</span>
      </span>
      {status === "CANCELED" ? (
        <span className="time wide">{statusText(record)}</span>
      ) : (
        <>
          <span className={status === "ERROR" ? "status failed" : "status"}>{statusText(record)}</span>
          {status === "RUNNING" ? (
            <button type="button" className="time" tabIndex={-1} onClick={() => cancelCall(record.id)}>
              Cancel
            </button>
          ) : (
            <span className="time">{status !== "TRIGGERED" && formatDuration(record.apiTime)}</span>
          )}
        </>
      )}
      {record.isPinned ? <PushPinIcon size={13} weight="fill" aria-label="Pinned" /> : <span />}
      {reason && (
        <span className="reason" title={reason}>
          {reason}
        </span>
      )}
    </Row>
  );
});

const stateNames = {
  RUNNING: "Running",
  SUCCESS: "Succeeded",
  ERROR: "Failed",
  CANCELED: "Canceled",
  TRIGGERED: "Event",
};

const StateMark = ({ record: { status } }: { record: ApiCallRecord }) =>
  status === "ERROR" ? (
    <XCircleIcon size={15} weight="fill" color={tokens.color.failed} aria-label={stateNames[status]} />
  ) : (
    <span className={`mark ${status}`} role="img" aria-label={stateNames[status]} />
  );
