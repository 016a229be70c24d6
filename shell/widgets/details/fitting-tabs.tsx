/*
 * Shows as many tabs as the width allows and puts the rest into a menu behind a last tab. An
 * invisible copy of the labels is measured by a ResizeObserver, and those widths, the width of the
 * bar and the open tab decide on each render where the labels are split. The parent owns the open
 * index, and clicks in the bar and in the menu both report an index into the full list of labels.
 */
import { Menu, MenuItem, Tab, Tabs } from "@mui/material";
import { CaretDownIcon } from "@phosphor-icons/react";
import { useCallback, useState } from "react";
import { useElementWidth } from "../list/use-element-width.ts";
import { tabIds } from "./tab-panel.tsx";

/**
 * Distance between the texts of two tabs: 4 + 4 of padding and a margin of 6.
 */
const gap = 14;
/** A tab's horizontal padding. */
const side = 4;
/**
 * Room kept for the menu's tab while it reads "More".
 */
const moreWidth = 56;
/**
 * Added to the open tab's name when the menu's tab shows that name.
 */
const caretWidth = 16;

/** How many tabs fit. The others go into a menu, labeled "More" or with the open tab's name. */
function countFitting(widths: readonly number[], room: number, open: number): number {
  // Gaps lie only between tabs, hence the start at -gap: widths 60, 50 and 70 make 208.
  const total = widths.reduce((sum, width) => sum + width + gap, -gap);
  if (total <= room) return widths.length;
  // With those widths and a room of 200, 144 remain beside "More", enough for two tabs.
  const besideMore = countBeside(widths, room - moreWidth);
  if (open < besideMore) return besideMore;
  // The open tab is in the menu, whose tab needs its name: with tab 2 open, 70 + 16 leave 114,
  // enough for one. This room is never larger than the one above, so the open tab stays in the
  // menu.
  return countBeside(widths, room - Math.max(moreWidth, (widths[open] ?? 0) + caretWidth));
}

function countBeside(widths: readonly number[], room: number): number {
  let left = room;
  const first = widths.findIndex((width) => {
    left -= width + gap;
    return left < 0;
  });
  // The index of the first tab that doesn't fit is the number of those before it. The first tab
  // stays even if it is too wide.
  return Math.max(first, 1);
}

interface FittingTabsProps {
  /**
   * Labels are also keys and tab values, so they must be unique.
   */
  labels: readonly string[];
  value: number;
  onChange(value: number): void;
  prefix?: string;
}

/** Tabs of a panel. */
export function FittingTabs({ labels, value, onChange, prefix }: FittingTabsProps) {
  const [room, bar] = useElementWidth();
  const [widths, setWidths] = useState<number[]>([]);
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  // Its size changes with the labels, and when the font arrives.
  const measure = useCallback((names: HTMLElement | null) => {
    if (!names) return;
    const observer = new ResizeObserver(() =>
      setWidths([...names.children].map((name) => name.getBoundingClientRect().width)),
    );
    // Observing also reports the initial size, which brings the first widths.
    observer.observe(names);
    return () => observer.disconnect();
  }, []);
  // The bar extends by `side` on both edges, so the outer tabs' padding is taken off again.
  const fitting = countFitting(widths, room - 2 * side, value);
  const hidden = labels.slice(fitting);
  return (
    <div ref={bar} style={{ position: "relative", overflow: "hidden", margin: `0 ${-side}px` }}>
      <div ref={measure} aria-hidden style={{ position: "absolute", visibility: "hidden", display: "flex" }}>
        {labels.map((label) => (
          <span key={label} style={{ whiteSpace: "nowrap" }}>
            {label}
          </span>
        ))}
      </div>
      <Tabs
        value={value < fitting ? labels[value] : "more"}
        sx={{
          m: 0,
          "& .MuiTab-root": {
            mr: `${gap - 2 * side}px`,
            fontWeight: 400,
            "&.Mui-selected": { fontWeight: 500 },
          },
          "& .MuiTab-root:last-of-type": { mr: 0 },
        }}
      >
        {labels.slice(0, fitting).map((label, index) => (
          <Tab
            key={label}
            // The arrow keys know a tab by its value. Its position would pass to another tab when the labels change.
            value={label}
            label={label}
            {...tabIds(index, prefix)}
            onClick={() => onChange(index)}
          />
        ))}
        {hidden.length > 0 && (
          <Tab
            value="more"
            {...(value >= fitting && tabIds(value, prefix))}
            label={labels[value < fitting ? -1 : value] ?? "More"}
            icon={<CaretDownIcon size={12} />}
            iconPosition="end"
            aria-haspopup="menu"
            sx={{ "& .MuiTab-icon": { ml: 1 } }}
            onClick={(event) => setAnchor(event.currentTarget)}
          />
        )}
      </Tabs>
      <Menu anchorEl={anchor} open={anchor !== null} onClose={() => setAnchor(null)}>
        {hidden.map((label, index) => (
          <MenuItem
            key={label}
            selected={fitting + index === value}
            onClick={() => {
              setAnchor(null);
              // Positions in the menu start at 0 after the last fitting tab: with two fitting, the
              // first entry is tab 2.
              onChange(fitting + index);
            }}
          >
            {label}
          </MenuItem>
        ))}
      </Menu>
    </div>
  );
}
