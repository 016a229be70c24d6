import { styled } from "@mui/material";
import { formatDuration } from "#base/date";
import type { ApiCallRecord, CallStatus } from "#shell/net";
import { tokens } from "#shell/theme";
import { selectCall, useDrawer } from "./drawer-store.ts";

const most = 30;
const { width, gap, least, most: tallest } = tokens.tick;

const Row = styled("div")(({ theme }) => ({
  display: "flex",
  alignItems: "flex-end",
  height: tallest,
  "& .tick": {
    width: width + gap,
    height: "100%",
    display: "flex",
    alignItems: "flex-end",
    cursor: "pointer",
  },
  "& .tick > i": { display: "block", width, borderRadius: 1.5 },
  "& .RUNNING": { background: theme.vars.palette.tickRunning },
  "& .SUCCESS": { background: theme.vars.palette.tickSuccess },
  "& .ERROR": { background: theme.vars.palette.tickError },
  "& .CANCELED": { background: theme.vars.palette.tickCanceled },
  "& .TRIGGERED": { background: theme.vars.palette.tickTriggered },
  "& .selected": { background: theme.vars.palette.carried },
}));

/** By the logarithm of the duration: a call of ten seconds is as tall as ticks get. */
function tickHeight(status: CallStatus, milliseconds: number): number {
  if (status === "RUNNING") return tallest;
  const share = Math.min(Math.log10(1 + milliseconds) / 4, 1);
  return Math.round(least + share * (tallest - least));
}

/** The last calls at a glance, the newest at the right. The list below offers the same to the keyboard. */
export function Ticks({ records }: { records: readonly ApiCallRecord[] }) {
  const selected = useDrawer((drawer) => drawer.selected?.id);
  return (
    <Row aria-hidden="true">
      {records.slice(-most).map((record) => (
        <span
          key={record.id}
          className="tick"
          title={`${record.method.toUpperCase()} ${record.url}, ${formatDuration(record.apiTime)}`}
          onPointerDown={() => selectCall(record)}
        >
          <i
            className={record.id === selected ? "selected" : record.status}
            style={{ height: tickHeight(record.status, record.apiTime) }}
          />
        </span>
      ))}
    </Row>
  );
}
