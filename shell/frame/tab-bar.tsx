import { Menu, MenuItem, styled, Tab, Tabs } from "@mui/material";
import { CaretDownIcon } from "@phosphor-icons/react";
import { useLayoutEffect, useRef, useState } from "react";
import type { PerspectiveTab } from "#shell/config";
import { tokens } from "#shell/theme";
import { tabIds } from "#shell/widgets";

const Bar = styled("nav")(({ theme }) => ({
  position: "relative",
  display: "flex",
  alignItems: "center",
  height: tokens.height.tabs,
  flex: "none",
  overflow: "hidden",
  "& .MuiTabs-root": { minHeight: tokens.height.control, margin: 0 },
  "& .MuiTabs-indicator": { display: "none" },
  "& .MuiTab-root": {
    minHeight: tokens.height.control,
    height: tokens.height.control,
    margin: "0 2px 0 0",
    padding: "0 11px",
    borderRadius: tokens.radius.control,
    opacity: 1,
    fontWeight: 400,
    "&:hover": { color: theme.vars.palette.ink },
    "&.Mui-selected": { background: theme.vars.palette.surface, fontWeight: 600 },
  },
}));

interface TabBarProps {
  tabs: PerspectiveTab[];
  /** Id of the open tab; -1 without any. */
  value: number;
  onChange(id: number): void;
}

/** Tabs of the open perspective. Those that don't fit move to "More". */
export function TabBar({ tabs, value, onChange }: TabBarProps) {
  const bar = useRef<HTMLElement>(null);
  const widths = useRef<number[]>([]);
  const [fitting, setFitting] = useState(tabs.length);
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);

  useLayoutEffect(() => {
    const element = bar.current;
    if (!element) return;
    setFitting(tabs.length);
    widths.current = [];
    const measure = () => {
      const shown = [...element.querySelectorAll<HTMLElement>("[role=tab][data-tab]")];
      if (shown.length === tabs.length) widths.current = shown.map((tab) => tab.offsetWidth + 2);
      let room = element.clientWidth;
      const total = widths.current.reduce((sum, width) => sum + width, 0);
      if (total <= room) return setFitting(tabs.length);
      room -= 72;
      const count = widths.current.findIndex((width) => {
        room -= width;
        return room < 0;
      });
      setFitting(Math.max(count, 1));
    };
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [tabs]);

  const more = tabs.slice(fitting);
  const hidden = more.find((tab) => tab.id === value);
  return (
    <Bar ref={bar} data-region="tabs" aria-label="Screens">
      <Tabs value={hidden ? "more" : value >= 0 && value} aria-label="Tabs">
        {tabs.slice(0, fitting).map((tab, index) => (
          <Tab
            key={tab.id}
            {...tabIds(index)}
            data-tab={tab.name}
            value={tab.id}
            label={tab.display}
            disabled={!tab.enabled}
            onClick={() => onChange(tab.id)}
          />
        ))}
        {more.length > 0 && (
          <Tab
            value="more"
            {...(hidden && tabIds(tabs.indexOf(hidden)))}
            label={hidden?.display ?? "More"}
            icon={<CaretDownIcon size={12} />}
            iconPosition="end"
            aria-haspopup="menu"
            onClick={(event) => setAnchor(event.currentTarget)}
          />
        )}
      </Tabs>
      <Menu anchorEl={anchor} open={anchor !== null} onClose={() => setAnchor(null)}>
        {more.map((tab) => (
          <MenuItem
            key={tab.id}
            selected={tab.id === value}
            disabled={!tab.enabled}
            onClick={() => {
              setAnchor(null);
              onChange(tab.id);
            }}
          >
            {tab.display}
          </MenuItem>
        ))}
      </Menu>
    </Bar>
  );
}
