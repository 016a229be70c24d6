import { CircularProgress, styled } from "@mui/material";
import type { Icon } from "@phosphor-icons/react";
import { useEffect, useState } from "react";
import { TreeView } from "#shell/widgets";
import { changeTaxonomy, useTaxonomy } from "./taxonomy-store.ts";
import { hasNode, idsAbove, type TaxonomyNode, visibleRows } from "./tree.ts";

const Frame = styled("div")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  flex: "none",
  maxWidth: 400,
  maxHeight: "50vh",
  "& .icon": { display: "grid", placeItems: "center", flex: "0 0 20px" },
  "& .icon > *": { gridArea: "1 / 1" },
  "& .icon > svg": { color: theme.vars.palette.soft },
}));

interface TaxonomyTreeProps {
  nodes: readonly TaxonomyNode[];
  icon: Icon;
  onSelect(id: string): void;
  /** For trees that are read level by level. */
  lazy?: {
    isRead(id: string): boolean;
    isLoading(id: string): boolean;
    /** Answers false if it failed. */
    read(id: string): Promise<boolean>;
  };
}

/** The nodes of a taxonomy of any kind. */
export function TaxonomyTree({ nodes, icon: NodeIcon, onSelect, lazy }: TaxonomyTreeProps) {
  const { selected } = useTaxonomy();
  const [open, setOpen] = useState<ReadonlySet<string>>(() => new Set(idsAbove(selected)));
  // Its paths may have been corrected, or its folder not be read yet: a list of its files would have no visible reason.
  const isGone = selected !== "" && !hasNode(nodes, selected);
  useEffect(() => {
    if (isGone) changeTaxonomy({ selected: "" });
  }, [isGone]);
  const isUnread = (id: string) => lazy !== undefined && !lazy.isRead(id);
  const toggle = async (id: string) => {
    if (open.has(id)) return setOpen(new Set([...open].filter((other) => other !== id)));
    if (lazy?.isLoading(id) || (isUnread(id) && !(await lazy?.read(id)))) return;
    setOpen((ids) => new Set([...ids, id]));
  };
  return (
    <Frame>
      <TreeView
        label="Taxonomy"
        rows={visibleRows(nodes, open, isUnread)}
        selected={selected}
        onSelect={onSelect}
        onToggle={toggle}
        icon={({ id }) => (
          <span className="icon">
            <NodeIcon size={16} />
            {lazy?.isLoading(id) && <CircularProgress size={20} aria-label="Loading" />}
          </span>
        )}
      />
    </Frame>
  );
}
