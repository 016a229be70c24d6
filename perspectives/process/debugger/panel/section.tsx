/*
 * Holds two building blocks of the panel: a titled part with room for buttons in its header, and a
 * small icon button. The button's label is both its tooltip and its accessible name, as the icon
 * alone says nothing to a screen reader.
 */
import { IconButton, styled, Tooltip } from "@mui/material";
import type { Icon } from "@phosphor-icons/react";
import type { ReactNode } from "react";

const Head = styled("header")(({ theme }) => ({
  display: "flex",
  alignItems: "center",
  minHeight: 28,
  marginTop: 12,
  "& h3": { ...theme.typography.h3, flex: 1, margin: 0, overflowWrap: "anywhere" },
}));

interface SectionProps {
  title: string;
  /** Buttons beside the title. */
  tools?: ReactNode;
  children: ReactNode;
}

/** A part of the debugger's panel. */
export const Section = ({ title, tools, children }: SectionProps) => (
  <section aria-label={title}>
    <Head>
      <h3>{title}</h3>
      {tools}
    </Head>
    {children}
  </section>
);

interface ToolProps {
  label: string;
  icon: Icon;
  /**
   * Names a palette entry, so "warning" becomes `warning.main`; without it no colour is set here.
   */
  color?: "primary" | "warning";
  onClick(): void;
}

export const Tool = ({ label, icon: ToolIcon, color, onClick }: ToolProps) => (
  <Tooltip title={label}>
    <IconButton size="small" aria-label={label} onClick={onClick} sx={{ color: color && `${color}.main` }}>
      <ToolIcon size={16} />
    </IconButton>
  </Tooltip>
);
