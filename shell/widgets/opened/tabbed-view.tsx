/*
 * Stacks a strip of tabs above their panels, with the open panel taking the height that is left.
 * The parent owns the open index: a choice goes out through `onOpen`, and the view follows once
 * `open` comes back changed. Strip and panels get the same id prefix.
 */
import { styled } from "@mui/material";
import { type ReactNode, useId } from "react";
import { FittingTabs } from "../details/fitting-tabs.tsx";
import { TabPanel } from "../details/tab-panel.tsx";

/**
 * A `display` set here would beat the browser's own rule for `hidden`, so a bare panel becomes a
 * flex box only while it shows.
 */
const View = styled("div")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  flex: 1,
  minWidth: 0,
  minHeight: 0,
  "& > .tabs": { padding: "0 16px", borderBottom: `1px solid ${theme.vars.palette.line}` },
  "& > [role=tabpanel]": { flex: 1, minHeight: 0, padding: "10px 16px 16px", overflow: "auto" },
  "&[data-bare=true] > [role=tabpanel]:not([hidden])": { display: "flex", padding: 0 },
}));

/**
 * The label is also the panel's key, so tabs of one view need different labels.
 */
export interface ViewTab {
  label: string;
  content: ReactNode;
  /** The content fills the panel to its edges. */
  bare?: boolean;
  /** The content stays, hidden, while another tab is open. */
  keepMounted?: boolean;
}

interface TabbedViewProps {
  tabs: readonly ViewTab[];
  open: number;
  onOpen(index: number): void;
}

/** Tabs that fill a part of a screen. */
export function TabbedView({ tabs, open, onOpen }: TabbedViewProps) {
  const prefix = useId();
  return (
    <View data-bare={tabs[open]?.bare}>
      <div className="tabs">
        <FittingTabs labels={tabs.map(({ label }) => label)} value={open} onChange={onOpen} prefix={prefix} />
      </div>
      {tabs.map(({ label, content, keepMounted }, index) => (
        <TabPanel key={label} value={open} index={index} prefix={prefix} keepMounted={keepMounted}>
          {content}
        </TabPanel>
      ))}
    </View>
  );
}
