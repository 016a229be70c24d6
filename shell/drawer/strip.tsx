import { Button, ButtonBase, IconButton, styled, Tooltip, useMediaQuery } from "@mui/material";
import {
  ArrowsInSimpleIcon,
  ArrowsOutSimpleIcon,
  CaretDownIcon,
  CaretUpIcon,
  EraserIcon,
  ExportIcon,
  SlidersHorizontalIcon,
} from "@phosphor-icons/react";
import type { ReactNode } from "react";
import { formatDuration } from "#base/date";
import { keysText } from "#base/keys";
import { type ApiCallRecord, useCallLog } from "#shell/net";
import { tokens } from "#shell/theme";
import { addressParts, methodText, statusText } from "./call-text.ts";
import { clearCalls, setDrawerSize, toggleDrawer, togglePanel, useDrawer } from "./drawer-store.ts";
import { Ticks } from "./ticks.tsx";

const Bar = styled("div")(({ theme }) => ({
  display: "flex",
  flex: "none",
  alignItems: "center",
  gap: 12,
  height: tokens.height.strip,
  padding: "0 8px 0 12px",
  whiteSpace: "nowrap",
  color: theme.vars.palette.stripSoft,
  background: theme.vars.palette.strip,
  "& .title": { ...theme.typography.h3, gap: 12, color: theme.vars.palette.stripText },
  "& kbd": {
    padding: "0 4px",
    borderRadius: tokens.radius.tag,
    font: `500 11px/16px ${tokens.font.text}`,
    color: theme.vars.palette.stripSoft,
    background: theme.vars.palette.stripLine,
  },
  "& .last": {
    overflow: "hidden",
    textOverflow: "ellipsis",
    fontFamily: tokens.font.code,
    fontSize: tokens.type.code.size,
  },
  "& .last b": { fontWeight: 500, color: theme.vars.palette.stripText },
  "& .failed": { color: theme.vars.palette.tickError },
  "& .running": { color: theme.vars.palette.tickRunning },
  "& .rest": { flex: 1 },
  "&& .MuiButton-root, & .MuiIconButton-root": {
    color: theme.vars.palette.stripText,
    background: "none",
    borderColor: theme.vars.palette.stripLine,
  },
  "&& .MuiButton-root:hover, && .MuiIconButton-root:hover, && [aria-pressed=true]": {
    color: theme.vars.palette.stripText,
    background: theme.vars.palette.stripLine,
  },
  "& .Mui-disabled": { opacity: 0.5 },
  "& :focus-visible": { outlineColor: theme.vars.palette.tickRunning, outlineOffset: -1 },
}));

const count = (records: readonly ApiCallRecord[], status: ApiCallRecord["status"]) =>
  records.reduce((sum, record) => sum + (record.status === status ? 1 : 0), 0);

/** The drawer's bar, which is always visible and summarizes the latest calls. */
export function Strip() {
  const isOpen = useDrawer((drawer) => drawer.size !== "strip");
  return (
    <Bar>
      <ButtonBase className="title" onClick={toggleDrawer} aria-expanded={isOpen}>
        {isOpen ? <CaretDownIcon size={14} /> : <CaretUpIcon size={14} />}
        API Drawer
        {!isOpen && <kbd>{keysText("mod+J")}</kbd>}
      </ButtonBase>
      <Calls isOpen={isOpen} />
      {isOpen && <Actions />}
    </Bar>
  );
}

/** Separate from the buttons, so that a new call doesn't render them again. */
function Calls({ isOpen }: { isOpen: boolean }) {
  const records = useCallLog((log) => log.records);
  const reported = useCallLog((log) => log.count);
  const last = records.at(-1);
  const failed = count(records, "ERROR");
  const running = count(records, "RUNNING");
  return (
    <>
      <Ticks records={records} />
      {!isOpen && last && <LastCall record={last} />}
      {!isOpen && <span className="rest" />}
      <span title={`${reported} calls since the start`}>
        {reported > records.length && records.length > 0 && "last "}
        {records.length} {records.length === 1 ? "call" : "calls"}
      </span>
      {failed > 0 && <span className="failed">{failed} failed</span>}
      {running > 0 && <span className="running">{running} running</span>}
      {isOpen && <span className="rest" />}
    </>
  );
}

function Actions() {
  const size = useDrawer((drawer) => drawer.size);
  const panels = useDrawer((drawer) => drawer.panels);
  const isEmpty = useCallLog((log) => log.records.length === 0);
  const resize = size === "full" ? "Back to half height" : "Whole screen";
  return (
    <>
      <StripButton
        label="Settings"
        icon={<SlidersHorizontalIcon />}
        isPressed={panels.includes("settings")}
        onClick={() => togglePanel("settings")}
      />
      <StripButton label="Clear" icon={<EraserIcon />} isOff={isEmpty} onClick={clearCalls} />
      <StripButton
        label="Export"
        icon={<ExportIcon />}
        isPressed={panels.includes("export")}
        onClick={() => togglePanel("export")}
      />
      <Tooltip title={resize}>
        <IconButton aria-label={resize} onClick={() => setDrawerSize(size === "full" ? "half" : "full")}>
          {size === "full" ? <ArrowsInSimpleIcon /> : <ArrowsOutSimpleIcon />}
        </IconButton>
      </Tooltip>
    </>
  );
}

const LastCall = ({ record }: { record: ApiCallRecord }) => (
  <span className="last">
    <b>{methodText(record)}</b> {record.isJSApi ? "" : "…"}
    {addressParts(record).tail}&ensp;{statusText(record)}&ensp;
    {record.apiTime > 0 && formatDuration(record.apiTime)}
  </span>
);

interface StripButtonProps {
  label: string;
  icon: ReactNode;
  isPressed?: boolean;
  isOff?: boolean;
  onClick(): void;
}

/** A button that shows only its icon in a narrow window. */
function StripButton({ label, icon, isPressed, isOff, onClick }: StripButtonProps) {
  const isNarrow = useMediaQuery(`(width < ${tokens.narrowBelow}px)`);
  if (!isNarrow)
    return (
      <Button startIcon={icon} aria-pressed={isPressed} disabled={isOff} onClick={onClick}>
        {label}
      </Button>
    );
  return (
    <Tooltip title={label}>
      <span>
        <IconButton aria-label={label} aria-pressed={isPressed} disabled={isOff} onClick={onClick}>
          {icon}
        </IconButton>
      </span>
    </Tooltip>
  );
}
