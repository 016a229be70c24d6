import { styled } from "@mui/material";
import { type KeyboardEvent, useId, useLayoutEffect, useMemo, useRef, useState } from "react";
import { useAppContext } from "#shell/context";
import { useCallLog } from "#shell/net";
import { tokens } from "#shell/theme";
import { entryAt, type ListEntry, layOutCalls } from "./call-list-layout.ts";
import { CallRow } from "./call-row.tsx";
import { selectCall, useDrawer } from "./drawer-store.ts";

/** Pixels rendered beyond both ends of the viewport. */
const margin = 200;

const List = styled("div")(({ theme }) => ({
  flex: `0 0 min(${tokens.width.calls}px, 41%)`,
  minWidth: 0,
  overflow: "hidden auto",
  overflowAnchor: "none",
  outline: "none",
  "&:focus-visible [aria-selected=true]": { boxShadow: `inset 0 0 0 2px ${theme.vars.palette.here}` },
  "& .rows": { boxSizing: "border-box" },
  "& .group": {
    paddingLeft: 15,
    fontSize: tokens.type.group.size,
    fontWeight: tokens.type.group.weight,
    lineHeight: `${tokens.height.listHead}px`,
    color: theme.vars.palette.soft,
  },
  "& .none": { padding: "12px 16px", color: theme.vars.palette.faint },
}));

interface CallListProps {
  /** Called on Enter or a double click. */
  onOpen(): void;
}

/** A virtualized list of all recorded calls. It keeps its scroll position when new calls arrive. */
export function CallList({ onOpen }: CallListProps) {
  const id = useId();
  const list = useRef<HTMLDivElement>(null);
  const records = useCallLog((log) => log.records);
  const selected = useDrawer((drawer) => drawer.selected?.id);
  const onlyActions = useAppContext((appCtx) => appCtx.onlyActionAPI);
  const layout = useMemo(() => layOutCalls(records), [records]);
  const { entries, tops } = layout;
  const [view, setView] = useState({ top: 0, height: 1000 });

  /** The scroll anchor: the first visible call. */
  const anchor = useRef<{ id: string; offset: number }>(undefined);
  const topOf = (index: number) => tops[index] ?? 0;

  const onScroll = () => {
    const { scrollTop, clientHeight } = list.current as HTMLDivElement;
    const step = Math.floor(scrollTop / margin) * margin;
    if (step !== view.top || clientHeight !== view.height) setView({ top: step, height: clientHeight });
    const first = entryAt(layout, scrollTop);
    const entry = entries[first];
    anchor.current =
      scrollTop > 0 && typeof entry === "object"
        ? { id: entry.id, offset: scrollTop - topOf(first) }
        : undefined;
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: only a new layout moves the anchor
  useLayoutEffect(() => {
    if (!anchor.current || !list.current) return;
    const { id: anchored, offset } = anchor.current;
    const index = entries.findIndex((entry) => isCall(entry, anchored));
    if (index >= 0) list.current.scrollTop = topOf(index) + offset;
  }, [layout]);

  // A repeated call, or one selected in the strip, may be outside the viewport.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a new selection moves the view
  useLayoutEffect(() => {
    const index = entries.findIndex((entry) => isCall(entry, selected));
    const element = list.current;
    if (!element || index < 0) return;
    const { scrollTop, clientHeight } = element;
    if (topOf(index) < scrollTop) element.scrollTop = topOf(index);
    else if (topOf(index + 1) > scrollTop + clientHeight) element.scrollTop = topOf(index + 1) - clientHeight;
  }, [selected]);

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.ctrlKey || event.metaKey || event.altKey) return;
    const present = entries.findIndex((entry) => isCall(entry, selected));
    const page = Math.floor(view.height / tokens.height.callRow) - 1;
    const steps: Record<string, number> = {
      ArrowDown: 1,
      ArrowUp: -1,
      PageDown: page,
      PageUp: -page,
      Home: -entries.length,
      End: entries.length,
    };
    const step = steps[event.key];
    if (step !== undefined) {
      const record = entries[nearestCall(entries, present + step, Math.sign(step))];
      if (typeof record === "object") selectCall(record);
    } else if (event.key === "Enter" || event.key === " ") onOpen();
    else return;
    event.preventDefault();
  };

  const first = entryAt(layout, view.top - margin);
  const last = entryAt(layout, view.top + view.height + 2 * margin) + 1;
  return (
    <List
      ref={list}
      role="listbox"
      aria-label="Calls"
      tabIndex={0}
      aria-activedescendant={selected && `${id}${selected}`}
      onScroll={onScroll}
      onKeyDown={onKeyDown}
      onFocus={(event) => event.target !== list.current && list.current?.focus({ preventScroll: true })}
    >
      {entries.length === 0 && (
        <div className="none">
          {onlyActions
            ? "No calls yet. Only those of your actions show up here."
            : "No calls yet. Every call of the app shows up here."}
        </div>
      )}
      {/* In the flow, a new call above moves the rows without drawing them again. */}
      <div className="rows" style={{ paddingTop: topOf(first), height: topOf(entries.length) }}>
        {entries.slice(first, last).map((entry) =>
          typeof entry === "string" ? (
            <div key={entry} className="group" role="presentation">
              {entry}
            </div>
          ) : (
            <CallRow
              key={entry.id}
              id={`${id}${entry.id}`}
              record={entry}
              isSelected={entry.id === selected}
              onSelect={selectCall}
              onOpen={onOpen}
            />
          ),
        )}
      </div>
    </List>
  );
}

const isCall = (entry: ListEntry | undefined, id: string | undefined) =>
  typeof entry === "object" && entry.id === id;

/** The call at an index or, if that is a heading, the next one in the direction of `step`. */
function nearestCall(entries: readonly ListEntry[], index: number, direction: number): number {
  const inside = Math.min(Math.max(index, 0), entries.length - 1);
  if (typeof entries[inside] !== "string") return inside;
  return inside === 0 ? 1 : inside + direction;
}
