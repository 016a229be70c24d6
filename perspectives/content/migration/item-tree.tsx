import { CircularProgress, styled } from "@mui/material";
import {
  CaretDownIcon,
  CaretRightIcon,
  CheckIcon,
  EqualsIcon,
  type Icon,
  WarningCircleIcon,
  WarningIcon,
} from "@phosphor-icons/react";
import { type KeyboardEvent, memo, useEffect, useId, useRef, useState } from "react";
import { ObjectIcon } from "#content/objects";
import { useVisibleRows } from "#shell/json";
import { tokens } from "#shell/theme";
import { type MigrationItem, parentKey } from "./engine/index.ts";
import { useMigration } from "./migration-store.ts";
import { depthOf, flattenTree, isWorking, nodeLabel, nodeProgress } from "./tree-rows.ts";
import { toggleExpansion, toggleSelection, useView } from "./view-store.ts";

const rowHeight = tokens.height.treeRow;

const Scroller = styled("div")(({ theme: { vars } }) => ({
  flex: "none",
  width: "clamp(240px, 28%, 400px)",
  overflow: "auto",
  borderRight: `1px solid ${vars.palette.line}`,
  "& > p": { margin: 12, color: vars.palette.soft },
  "& [role=tree]": { position: "relative", outline: "none" },
  "& [role=treeitem]": {
    position: "absolute",
    insetInline: 0,
    display: "flex",
    alignItems: "center",
    height: rowHeight,
    paddingRight: 10,
    cursor: "default",
    userSelect: "none",
  },
  "& [role=treeitem]:hover": { background: vars.palette.hover },
  "& [role=treeitem][aria-selected=true]": { background: vars.palette.hereSoft, fontWeight: 600 },
  "& :focus-visible [data-active=true]": { outline: `2px solid ${vars.palette.here}`, outlineOffset: -2 },
  "& svg": { flex: "none" },
  "& .caret": { display: "grid", placeItems: "center", flex: "none", width: 20, height: "100%" },
  "& .label": { display: "flex", alignItems: "center", gap: 6, flex: 1, minWidth: 0, height: "100%" },
  "& .name": { flex: 1, overflow: "hidden", textOverflow: "ellipsis", whiteSpace: "nowrap" },
}));

/** The items as a tree. Only the rows in view are drawn, so the focus stays on the tree itself. */
export function ItemTree() {
  const { migration, status, isRunning } = useMigration();
  const { selectedKey, expandedKeys, isFollowing } = useView();
  const { items, state } = migration;
  const rows = flattenTree(items, (key) => expandedKeys.has(key));
  const current = isRunning ? state.objectsArray[state.currentId] : undefined;
  const action = current && { ...status, indent: current.indent };

  const id = useId();
  const scroller = useRef<HTMLDivElement>(null);
  const tree = useRef<HTMLDivElement>(null);
  const { first, last } = useVisibleRows(tree, rowHeight, rows.length);
  const [activeKey, setActiveKey] = useState("");
  const positionOf = (key?: string) => rows.findIndex(({ indent }) => indent === key);
  const active = Math.max(positionOf(activeKey), 0);

  const shown = positionOf(isFollowing ? current?.indent : selectedKey);
  useEffect(() => reveal(scroller.current, shown), [shown]);

  const press = (event: KeyboardEvent) => {
    const key = rows[active]?.indent ?? "";
    const isExpanded = expandedKeys.has(key);
    const moveTo = (position: number) => {
      setActiveKey(rows[position]?.indent ?? key);
      reveal(scroller.current, position);
    };
    const run = {
      ArrowDown: () => moveTo(active + 1),
      ArrowUp: () => moveTo(active - 1),
      Home: () => moveTo(0),
      End: () => moveTo(rows.length - 1),
      ArrowRight: () => items.hasChildren(key) && (isExpanded ? moveTo(active + 1) : toggleExpansion(key)),
      ArrowLeft: () => (isExpanded ? toggleExpansion(key) : moveTo(positionOf(parentKey(key)))),
      Enter: () => toggleSelection(key),
      " ": () => toggleSelection(key),
    }[event.key];
    if (run) event.preventDefault();
    run?.();
  };

  return (
    <Scroller ref={scroller}>
      {rows.length === 0 && <p>The tree appears when a run starts.</p>}
      <div
        ref={tree}
        role="tree"
        hidden={rows.length === 0}
        tabIndex={0}
        aria-label="file system navigator"
        aria-activedescendant={id + rows[active]?.indent}
        style={{ height: rows.length * rowHeight }}
        onKeyDown={press}
      >
        {rows.slice(first, last).map((item, index) => {
          const key = item.indent;
          const isExpanded = expandedKeys.has(key);
          const hasChildren = items.hasChildren(key);
          const toggle = () => hasChildren && toggleExpansion(key);
          return (
            // biome-ignore lint/a11y/useFocusableInteractive lint/a11y/useKeyWithClickEvents: the tree takes the focus and the keys.
            <div
              key={key}
              id={id + key}
              role="treeitem"
              title={`${item.category}, ${item.type}`}
              aria-level={depthOf(item)}
              aria-selected={key === selectedKey}
              aria-expanded={hasChildren ? isExpanded : undefined}
              data-active={first + index === active}
              style={{ top: (first + index) * rowHeight, paddingLeft: depthOf(item) * 14 - 10 }}
              onClick={({ target, detail }) => {
                setActiveKey(key);
                if ((target as Element).closest(".caret") || detail === 2) toggle();
                else toggleSelection(key);
              }}
            >
              <NodeContent
                item={item}
                caret={hasChildren ? (isExpanded ? CaretDownIcon : CaretRightIcon) : undefined}
                mark={isWorking(item, isExpanded, action) ? "working" : markOf(item)}
                progress={nodeProgress(item, action)}
              />
            </div>
          );
        })}
      </div>
    </Scroller>
  );
}

function reveal(scroller: HTMLElement | null, position: number): void {
  if (!scroller || position < 0) return;
  const top = position * rowHeight;
  scroller.scrollTop = Math.min(top, Math.max(scroller.scrollTop, top + rowHeight - scroller.clientHeight));
}

const marks = {
  failed: <WarningCircleIcon size={14} weight="fill" color="var(--lum-palette-failed)" alt="Failed" />,
  warning: <WarningIcon size={14} color="var(--lum-palette-warn)" alt="Warning" />,
  skipped: <EqualsIcon size={14} color="var(--lum-palette-soft)" alt="Skipped" />,
  done: <CheckIcon size={14} color="var(--lum-palette-done)" alt="Done" />,
  pending: null,
};

function markOf({ status, hasWarning, skipped }: MigrationItem): keyof typeof marks {
  if (status === "ERROR") return "failed";
  if (hasWarning) return "warning";
  if (status !== "CREATED") return "pending";
  return skipped ? "skipped" : "done";
}

interface NodeContentProps {
  /** It changes in place, so only its fixed fields may be read here. */
  item: MigrationItem;
  caret?: Icon;
  mark: keyof typeof marks | "working";
  /** Percent; -1 without a transfer. */
  progress: number;
}

const NodeContent = memo(({ item, caret: Caret, mark, progress }: NodeContentProps) => (
  <>
    <span className="caret">{Caret && <Caret size={12} />}</span>
    <span className="label">
      <ObjectIcon object={{ category: item.category, mime_type: item.mimeType ?? "" }} />
      <span className="name">{nodeLabel(item)}</span>
      {mark === "working" ? (
        <CircularProgress
          size={14}
          variant={progress < 0 ? "indeterminate" : "determinate"}
          value={Math.max(progress, 0)}
          aria-label="In work"
        />
      ) : (
        marks[mark]
      )}
    </span>
  </>
));
