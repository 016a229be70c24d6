import { IconButton, styled } from "@mui/material";
import { XIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";
import { tokens } from "#shell/theme";

const Panel = styled("section")(({ theme }) => ({
  padding: "12px 16px 16px",
  "&:not(:first-of-type)": { borderTop: `1px solid ${theme.vars.palette.line}` },
  "& header": { display: "flex", alignItems: "center", justifyContent: "space-between", marginBottom: 4 },
  "& h2": { ...theme.typography.h2, margin: 0 },
  // The main button stays in sight while the settings above it scroll.
  "& footer": {
    position: "sticky",
    bottom: 0,
    marginBottom: -16,
    padding: "8px 0 12px",
    borderTop: `1px solid ${theme.vars.palette.line}`,
    background: theme.vars.palette.surface,
    zIndex: 1,
  },
  "& hr": { margin: "8px 0", border: 0, borderTop: `1px solid ${theme.vars.palette.line}` },
}));

interface SidePanelProps {
  title: string;
  onClose(): void;
  children: ReactNode;
}

/** Opened below another panel, it would be out of sight. */
const reveal = (panel: HTMLElement | null) => panel?.scrollIntoView({ block: "nearest" });

/** A panel at the right of the drawer. */
export const SidePanelFrame = ({ title, onClose, children }: SidePanelProps) => (
  <Panel aria-label={title} ref={reveal}>
    <header>
      <h2>{title}</h2>
      <IconButton aria-label="Close" onClick={onClose}>
        <XIcon />
      </IconButton>
    </header>
    {children}
  </Panel>
);

/** A setting with its name at the left. */
export const SettingRow = styled("label")({
  display: "flex",
  alignItems: "center",
  justifyContent: "space-between",
  gap: 12,
  minHeight: tokens.height.controlInForm + 2,
});
