import { styled, Tab, Tabs } from "@mui/material";
import type { ReactNode } from "react";
import { formatDuration } from "#base/date";
import type { ApiCallRecord, CallStatus } from "#shell/net";
import { tokens } from "#shell/theme";
import { ScrollArea, Tag, type TagTone } from "#shell/widgets";
import { methodText, statusText } from "./call-text.ts";

export const DetailFrame = styled("section")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  flex: 1,
  minWidth: 0,
  containerType: "inline-size",
  background: theme.vars.palette.surface,
  borderLeft: `1px solid ${theme.vars.palette.line}`,
  "& .summary": {
    display: "flex",
    alignItems: "center",
    gap: 8,
    minHeight: tokens.height.tabs,
    padding: "0 16px",
    fontFamily: tokens.font.code,
    fontSize: tokens.type.code.size,
    color: theme.vars.palette.soft,
  },
  "& .summary .address": {
    flex: 1,
    minWidth: 0,
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
    color: theme.vars.palette.ink,
    userSelect: "text",
  },
  // Where there is no room for both, the actions go below the tabs.
  "& .tabs": {
    display: "flex",
    flexWrap: "wrap",
    alignItems: "center",
    columnGap: 4,
    padding: "0 12px 0 16px",
    borderBottom: `1px solid ${theme.vars.palette.line}`,
  },
  "& .tabs .MuiTabs-root": { flex: "1 0 auto", maxWidth: "100%" },
  "& .tabs .actions": { display: "flex", alignItems: "center", gap: 4, marginLeft: "auto" },
  "& .tabs .MuiTab-root": { minHeight: tokens.height.callRow + 12, gap: 6 },
  "@container (width < 460px)": {
    "& .tabs .MuiTab-root": { marginRight: 4 },
    "& .tabs .text": { display: "none" },
    "& .tabs .MuiButton-startIcon": { margin: "0 -4px" },
  },
  "& .count": { fontWeight: 400, color: theme.vars.palette.faint },
  "& .changed": {
    padding: "0 8px",
    borderRadius: tokens.radius.tag,
    lineHeight: `${tokens.height.tag}px`,
    fontWeight: 500,
    color: theme.vars.palette.ink,
    background: theme.vars.palette.carriedSoft,
  },
  "& .content": { flex: 1, minHeight: 0, padding: "8px 12px" },
  "& .content.flush": { padding: "8px 0" },
  // Above a response the request takes what it needs, and at most half.
  "& .content:has(~ .response)": { flex: "0 1 auto", minHeight: 84, maxHeight: "45%" },
  "& .result": {
    display: "flex",
    alignItems: "center",
    gap: 8,
    padding: "10px 16px 2px",
    borderTop: `1px solid ${theme.vars.palette.line}`,
  },
  "& .result h2": { ...theme.typography.h3, margin: 0 },
}));

const tones: Record<CallStatus, TagTone> = {
  RUNNING: "here",
  SUCCESS: "done",
  ERROR: "failed",
  CANCELED: "neutral",
  TRIGGERED: "neutral",
};

/** How a call ended, and after how long. */
const Outcome = ({ record }: { record: ApiCallRecord }) => (
  <>
    <Tag tone={tones[record.status]}>
      {record.status === "RUNNING" ? "running" : record.status === "TRIGGERED" ? "event" : statusText(record)}
    </Tag>
    {record.apiTime > 0 && <span>{formatDuration(record.apiTime)}</span>}
  </>
);

/** What the call was, in one line. */
export const CallSummary = ({ record }: { record: ApiCallRecord }) => (
  <div className="summary">
    <span>{methodText(record)}</span>
    <span className="address" title={record.origUrl || undefined}>
      {record.isJSApi
        ? `${record.service} ${record.url}`
        : record.url + (record.params && `?${record.params}`)}
    </span>
    <Outcome record={record} />
  </div>
);

/** The response below the request, in the full-size drawer. */
export const ResponseSection = ({ record, children }: { record: ApiCallRecord; children: ReactNode }) => (
  <>
    <div className="result">
      <h2>Response</h2>
      <Outcome record={record} />
    </div>
    <ScrollArea className="content response">{children}</ScrollArea>
  </>
);

export interface Section {
  id: string;
  label: string;
  count?: number;
  /** Edits in the section that haven't been sent. */
  changed?: number;
  /** The content has its own horizontal padding. */
  isFlush?: boolean;
  content: ReactNode;
}

interface SectionsProps {
  sections: readonly Section[];
  open: string | null;
  onOpen(id: string): void;
  actions: ReactNode;
}

/** Tabs with the actions of the call at their right, and the open section below. */
export function Sections({ sections, open, onOpen, actions }: SectionsProps) {
  const shown = sections.find(({ id }) => id === open) ?? sections[0];
  if (!shown) return null;
  return (
    <>
      <div className="tabs">
        <Tabs
          variant="scrollable"
          scrollButtons={false}
          value={shown.id}
          onChange={(_, id) => onOpen(id)}
          aria-label="Parts of the call"
        >
          {sections.map(({ id, label, count, changed }) => (
            <Tab
              key={id}
              value={id}
              id={`call-tab-${id}`}
              aria-controls="call-section"
              icon={
                changed ? (
                  <span className="changed">{changed} changed</span>
                ) : count ? (
                  <span className="count">{count}</span>
                ) : undefined
              }
              iconPosition="end"
              label={label}
            />
          ))}
        </Tabs>
        <div className="actions">{actions}</div>
      </div>
      <ScrollArea
        key={shown.id}
        className={shown.isFlush ? "content flush" : "content"}
        role="tabpanel"
        id="call-section"
        aria-labelledby={`call-tab-${shown.id}`}
      >
        {shown.content}
      </ScrollArea>
    </>
  );
}
