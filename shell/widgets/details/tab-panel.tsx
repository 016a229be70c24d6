import type { ReactNode } from "react";

/** Ties a tab to its panel. The tabs of a perspective have the prefix "simple", and those inside of it their own. */
export const tabIds = (index: number, prefix = "simple") => ({
  id: `${prefix}-tab-${index}`,
  "aria-controls": `${prefix}-tabpanel-${index}`,
});

interface TabPanelProps {
  /** The open tab. */
  value: number;
  index: number;
  prefix?: string;
  /** The content stays, hidden, while another tab is open. */
  keepMounted?: boolean;
  children: ReactNode;
}

/** The page of a tab. It has no content until it is open. */
export function TabPanel({ value, index, prefix = "simple", keepMounted, children }: TabPanelProps) {
  const open = value === index;
  return (
    <div
      role="tabpanel"
      id={`${prefix}-tabpanel-${index}`}
      aria-labelledby={`${prefix}-tab-${index}`}
      hidden={!open}
    >
      {(open || keepMounted) && children}
    </div>
  );
}
