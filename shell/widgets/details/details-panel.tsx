import { IconButton, styled } from "@mui/material";
import { type Icon, XIcon } from "@phosphor-icons/react";
import { type ReactNode, useEffect, useId, useRef, useState } from "react";
import { tokens } from "#shell/theme";
import { ScrollArea } from "../scroll-area.tsx";
import { FittingTabs } from "./fitting-tabs.tsx";
import { TabPanel } from "./tab-panel.tsx";

const { width, narrowBelow } = tokens;

const Panel = styled("aside")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  flex: "none",
  width: width.detail,
  minHeight: 0,
  borderLeft: `1px solid ${theme.vars.palette.line}`,
  background: theme.vars.palette.surface,
  [`@media (width < ${narrowBelow}px)`]: { width: width.detailNarrow },
  "&[data-wide=true]": { flex: 1, width: "auto", minWidth: 0 },
  "& > header": { display: "flex", alignItems: "center", gap: 8, padding: "8px 8px 4px 16px" },
  "& > header > h2": {
    ...theme.typography.h2,
    margin: 0,
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
  },
  "& > header > .close": { marginLeft: "auto" },
  "& > header > svg": { flex: "none", color: theme.vars.palette.soft },
  "& > .actions, & > header > .actions": {
    display: "flex",
    flex: "none",
    alignItems: "center",
    gap: 8,
    padding: "0 16px 6px",
  },
  "& > header > .actions": { marginLeft: "auto", padding: 0 },
  "& > header > .actions + .close": { marginLeft: 0 },
  "& > .tabs": { padding: "0 8px 0 16px", borderBottom: `1px solid ${theme.vars.palette.line}` },
  "& > .content": { flex: 1, minHeight: 0, padding: "10px 16px 16px" },
  "& > .content[data-bare=true]": { padding: 0 },
  "& > .content[data-bare=true] > :not([hidden])": { height: "100%" },
  // On paper it follows the list, which needs the whole width for its columns.
  "@media print": {
    "*:has(> &[data-wide=false])": { display: "block" },
    "&[data-wide=false]": { width: "auto", borderLeft: 0 },
  },
}));

/** The list beside a wide panel. It gives way where the form would have less than a label and a field. */
export const besideWidePanel = {
  flex: "none",
  width: width.sidePanel,
  [`@media (width < ${width.sidePanel + width.label + width.field}px)`]: { display: "none" },
} as const;

export interface DetailsTab {
  label: string;
  content: ReactNode;
  /** The content reaches the edges of the panel. */
  bare?: boolean;
  /** The content stays, hidden, while another tab is open. */
  keepMounted?: boolean;
}

export interface DetailsPanelProps {
  icon?: Icon;
  title: string;
  /** Shown beside the title, such as who locked the object. */
  tag?: ReactNode;
  actions?: ReactNode;
  tabs: readonly DetailsTab[];
  /** The open tab, if the parent controls it. */
  open?: number;
  onOpen?(index: number): void;
  /** Widens the panel, for a form. */
  wide?: boolean;
  /** A save bar. */
  foot?: ReactNode;
  onClose(): void;
}

/** The selected object, at the right of its list. */
export function DetailsPanel({
  icon: TitleIcon,
  title,
  tag,
  actions,
  tabs,
  open: given,
  onOpen,
  wide = false,
  foot,
  onClose,
}: DetailsPanelProps) {
  const prefix = useId();
  const [chosen, setChosen] = useState(0);
  const open = Math.min(given ?? chosen, tabs.length - 1);
  const contentRef = useRef<HTMLDivElement>(null);
  const wasWide = useRef(wide);
  // The button that changed the width has been replaced, and has lost the focus.
  useEffect(() => {
    if (wasWide.current !== wide && document.activeElement === document.body) contentRef.current?.focus();
    wasWide.current = wide;
  }, [wide]);
  const buttons = actions && <div className="actions">{actions}</div>;
  return (
    <Panel data-wide={wide} data-region="details" aria-label={title}>
      <header>
        {TitleIcon && <TitleIcon size={18} />}
        <h2 title={title}>{title}</h2>
        {tag}
        {wide && buttons}
        <IconButton className="close" aria-label="Close" onClick={onClose}>
          <XIcon size={16} />
        </IconButton>
      </header>
      {!wide && buttons}
      {tabs.length > 1 && (
        <div className="tabs">
          <FittingTabs
            labels={tabs.map(({ label }) => label)}
            value={open}
            onChange={onOpen ?? setChosen}
            prefix={prefix}
          />
        </div>
      )}
      <ScrollArea className="content" ref={contentRef} data-bare={tabs[open]?.bare}>
        {tabs.map(({ label, content, keepMounted }, index) => (
          <TabPanel key={label} value={open} index={index} prefix={prefix} keepMounted={keepMounted}>
            {content}
          </TabPanel>
        ))}
      </ScrollArea>
      {foot}
    </Panel>
  );
}
