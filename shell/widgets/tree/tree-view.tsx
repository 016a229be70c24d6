import { styled } from "@mui/material";
import { CaretDownIcon, CaretRightIcon } from "@phosphor-icons/react";
import {
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useEffect,
  useId,
  useRef,
  useState,
} from "react";
import { useVisibleRows } from "#shell/json";
import { tokens } from "#shell/theme";

const rowHeight = tokens.height.treeRow;

/** Pixels by which each level is indented. */
const indent = 14;

const Scroller = styled("div")(({ theme: { vars } }) => ({
  overflow: "auto",
  "& [role=tree]": { position: "relative", outline: "none" },
  "& [role=treeitem]": {
    position: "absolute",
    insetInline: 0,
    display: "flex",
    alignItems: "center",
    gap: 6,
    height: rowHeight,
    paddingRight: 10,
    cursor: "default",
    userSelect: "none",
  },
  "& [role=treeitem]:hover": { background: vars.palette.hover },
  "& [role=treeitem][aria-selected=true]": {
    background: `var(--tree-view-bg-color, ${vars.palette.hereSoft})`,
    color: "var(--tree-view-color)",
    fontWeight: 600,
  },
  "& :focus-visible [data-active=true]": { outline: `2px solid ${vars.palette.here}`, outlineOffset: -2 },
  "& svg": { flex: "none" },
  "& .caret": { display: "grid", placeItems: "center", flex: "0 0 20px", height: "100%", marginRight: -6 },
  "& .name": { flex: 1, overflow: "hidden", textOverflow: "ellipsis", whiteSpace: "nowrap" },
}));

/** A node that isn't hidden by a collapsed ancestor. */
export interface TreeRow {
  id: string;
  name: string;
  /** From 1. */
  level: number;
  /** Undefined for a leaf. */
  expanded: boolean | undefined;
}

interface TreeViewProps<Row extends TreeRow> {
  /** The accessible name. */
  label: string;
  /** From top to bottom, each before its children. */
  rows: readonly Row[];
  /** Id of the selected node; "" for none. */
  selected: string;
  /** Id of the node to scroll to; by default the selected one. */
  revealed?: string;
  /** Selecting the selected node again gives "". */
  onSelect(id: string): void;
  /** Expands or collapses a node. */
  onToggle(id: string): void;
  icon(row: Row): ReactNode;
  /** Shown at the end of a row. */
  mark?(row: Row): ReactNode;
  /** The tooltip; by default the name. */
  title?(row: Row): string;
  className?: string;
}

/**
 * A scrolling tree with one selected node at most. A click selects; the caret and a double click expand or collapse.
 * Only the rows in view are drawn, so the focus stays on the tree itself.
 */
export function TreeView<Row extends TreeRow>(props: TreeViewProps<Row>) {
  const { label, rows, selected, revealed = selected, onSelect, onToggle, icon, mark, title } = props;
  const treeId = useId();
  const scroller = useRef<HTMLDivElement>(null);
  const tree = useRef<HTMLDivElement>(null);
  const { first, last } = useVisibleRows(tree, rowHeight, rows.length);
  const [activeId, setActiveId] = useState(selected);
  const positionOf = (id: string) => rows.findIndex((row) => row.id === id);
  const active = Math.max(positionOf(activeId), 0);

  const shown = positionOf(revealed);
  useEffect(() => reveal(scroller.current, shown), [shown]);

  const select = ({ id }: Row) => onSelect(id === selected ? "" : id);

  const click = ({ target, detail }: MouseEvent, row: Row) => {
    setActiveId(row.id);
    const toggles = detail === 2 || (target as Element).closest(".caret");
    if (!toggles) select(row);
    else if (row.expanded !== undefined) onToggle(row.id);
  };

  const press = (event: KeyboardEvent) => {
    const row = rows[active];
    if (!row) return;
    const moveTo = (position: number) => {
      const next = rows[position];
      if (!next) return;
      setActiveId(next.id);
      reveal(scroller.current, position);
      scroller.current?.scrollIntoView({ block: "nearest" });
    };
    const parent = () => rows.slice(0, active).findLastIndex(({ level }) => level < row.level);
    const run = {
      ArrowDown: () => moveTo(active + 1),
      ArrowUp: () => moveTo(active - 1),
      Home: () => moveTo(0),
      End: () => moveTo(rows.length - 1),
      ArrowRight: () => (row.expanded ? moveTo(active + 1) : row.expanded === false && onToggle(row.id)),
      ArrowLeft: () => (row.expanded ? onToggle(row.id) : moveTo(parent())),
      Enter: () => select(row),
      " ": () => select(row),
    }[event.key];
    if (run) event.preventDefault();
    run?.();
  };

  return (
    <Scroller ref={scroller} className={props.className}>
      <div
        ref={tree}
        role="tree"
        hidden={rows.length === 0}
        tabIndex={0}
        aria-label={label}
        aria-activedescendant={active >= first && active < last ? treeId + active : undefined}
        style={{ height: rows.length * rowHeight }}
        onKeyDown={press}
      >
        {rows.slice(first, last).map((row, index) => {
          const position = first + index;
          return (
            // biome-ignore lint/a11y/useFocusableInteractive lint/a11y/useKeyWithClickEvents: the tree takes the focus and the keys.
            <div
              key={row.id}
              id={treeId + position}
              role="treeitem"
              title={title?.(row) ?? row.name}
              aria-level={row.level}
              aria-selected={row.id === selected}
              aria-expanded={row.expanded}
              data-active={position === active}
              style={{ top: position * rowHeight, paddingLeft: 4 + (row.level - 1) * indent }}
              onClick={(event) => click(event, row)}
            >
              <span className="caret">{row.expanded !== undefined && carets[`${row.expanded}`]}</span>
              {icon(row)}
              <span className="name">{row.name}</span>
              {mark?.(row)}
            </div>
          );
        })}
      </div>
    </Scroller>
  );
}

const carets = { true: <CaretDownIcon size={12} />, false: <CaretRightIcon size={12} /> };

function reveal(scroller: HTMLElement | null, position: number): void {
  if (!scroller || position < 0) return;
  const top = position * rowHeight;
  scroller.scrollTop = Math.min(top, Math.max(scroller.scrollTop, top + rowHeight - scroller.clientHeight));
}
