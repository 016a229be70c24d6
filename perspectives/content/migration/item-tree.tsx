import { CircularProgress, styled } from "@mui/material";
import {
  CheckIcon,
  CircleNotchIcon,
  EqualsIcon,
  WarningCircleIcon,
  WarningIcon,
} from "@phosphor-icons/react";
import { memo } from "react";
import { ObjectIcon } from "#content/objects";
import { TreeView } from "#shell/widgets";
import type { MigrationItem } from "./engine/index.ts";
import { useMigration } from "./migration-store.ts";
import { depthOf, flattenTree, isWorking, keysAboveFailures, nodeLabel, nodeProgress } from "./tree-rows.ts";
import { showCalls, toggleExpansion, useView } from "./view-store.ts";

const Pane = styled("div")(({ theme: { vars } }) => ({
  display: "flex",
  flexDirection: "column",
  flex: "none",
  width: "clamp(240px, 28%, 400px)",
  borderRight: `1px solid ${vars.palette.line}`,
  "& > p": { margin: 12, color: vars.palette.soft },
}));

/** The items as a tree, with the state of each. */
export function ItemTree() {
  const { migration, status, isRunning } = useMigration();
  const { selectedKey, expandedKeys, isFollowing } = useView();
  const { items, state } = migration;
  const current = isRunning ? state.objectsArray[state.currentId] : undefined;
  const action = current && { ...status, indent: current.indent };
  const aboveFailures = keysAboveFailures(state.objectsArray);
  const rows = flattenTree(items, (key) => expandedKeys.has(key)).map((item) => ({
    item,
    id: item.indent,
    name: nodeLabel(item),
    level: depthOf(item),
    expanded: items.hasChildren(item.indent) ? expandedKeys.has(item.indent) : undefined,
  }));
  return (
    <Pane>
      {rows.length === 0 && <p>The tree appears when a run starts.</p>}
      <TreeView
        label="file system navigator"
        rows={rows}
        selected={selectedKey}
        revealed={isFollowing ? (current?.indent ?? "") : selectedKey}
        onSelect={showCalls}
        onToggle={toggleExpansion}
        title={({ name, item }) => `${name}\n${item.category}, ${item.type}`}
        icon={({ item }) => <ItemIcon category={item.category} mimeType={item.mimeType} />}
        mark={({ item, expanded = false }) => {
          if (isWorking(item, expanded, action)) return workMark(nodeProgress(item, action));
          return aboveFailures.has(item.indent) && item.status !== "ERROR"
            ? marks.failedInside
            : markOf(item);
        }}
      />
    </Pane>
  );
}

const ItemIcon = memo(({ category, mimeType = "" }: Pick<MigrationItem, "category" | "mimeType">) => (
  <ObjectIcon object={{ category, mime_type: mimeType }} />
));

const marks = {
  // It stands still: a spinner would have the page paint sixty frames a second for as long as the run lasts.
  working: <CircleNotchIcon size={14} weight="bold" color="var(--lum-palette-here)" alt="In work" />,
  failed: <WarningCircleIcon size={14} weight="fill" color="var(--lum-palette-failed)" alt="Failed" />,
  failedInside: <WarningCircleIcon size={14} color="var(--lum-palette-failed)" alt="Contains failures" />,
  warning: <WarningIcon size={14} color="var(--lum-palette-warn)" alt="Warning" />,
  skipped: <EqualsIcon size={14} color="var(--lum-palette-soft)" alt="Skipped" />,
  done: <CheckIcon size={14} color="var(--lum-palette-done)" alt="Done" />,
};

/** `progress` is in percent; -1 without a transfer. */
const workMark = (progress: number) =>
  progress < 0 ? (
    marks.working
  ) : (
    <CircularProgress size={14} variant="determinate" value={progress} aria-label="In work" />
  );

function markOf({ status, hasWarning, skipped }: MigrationItem) {
  if (status === "ERROR") return marks.failed;
  if (hasWarning) return marks.warning;
  if (status !== "CREATED") return null;
  return skipped ? marks.skipped : marks.done;
}
