/*
 * Draws nested nodes as a flat list of rows that follows the ARIA tree pattern, with mouse and
 * keyboard control. The component itself keeps which nodes are open and which row last had the
 * focus; the selection belongs to the caller and comes back in as a prop. Each render works out
 * the showing rows from the nodes and the open set, and the key commands address rows by their
 * place in that list. With `lazy`, a node's children are read when it is first expanded.
 */
import { CircularProgress, styled } from "@mui/material";
import { CaretDownIcon, CaretRightIcon, type Icon } from "@phosphor-icons/react";
import { type KeyboardEvent, type MouseEvent, useState } from "react";
import { tokens } from "#shell/theme";
import { type TaxonomyNode, visibleNodes } from "./tree.ts";

const Tree = styled("div")(({ theme }) => ({
  flex: "none",
  maxWidth: 400,
  maxHeight: "50vh",
  overflow: "auto",
  "& [role=treeitem]": {
    display: "flex",
    alignItems: "center",
    gap: 6,
    height: tokens.height.control,
    borderRadius: tokens.radius.control,
    whiteSpace: "nowrap",
    cursor: "pointer",
    "&:hover": { background: theme.vars.palette.ground },
    "&[aria-selected=true]": { background: theme.vars.palette.hereSoft, fontWeight: 500 },
    "&:focus-visible": { outline: `2px solid ${theme.vars.palette.here}`, outlineOffset: -2 },
  },
  "& .toggle, & .icon": { display: "grid", placeItems: "center", flex: "none", width: 20, height: "100%" },
  "& .icon > *": { gridArea: "1 / 1" },
  "& .toggle, & .icon > svg": { color: theme.vars.palette.soft },
}));

/** Pixels by which each level is indented. */
const indent = 16;

interface TreeViewProps {
  nodes: readonly TaxonomyNode[];
  icon: Icon;
  /** Id of the selected node; "" for none. */
  selected: string;
  onSelect(id: string): void;
  /** For trees that are read level by level. */
  lazy?: {
    isRead(id: string): boolean;
    isLoading(id: string): boolean;
    /** Answers false if it failed. */
    read(id: string): Promise<boolean>;
  };
}

/** A tree with one selected node at most. Selecting that node again clears the selection. */
export function TreeView({ nodes, icon: NodeIcon, selected, onSelect, lazy }: TreeViewProps) {
  // Ids stay in the set while an ancestor is closed, so a branch that is opened again shows its
  // inner nodes as they were.
  const [open, setOpen] = useState<ReadonlySet<string>>(new Set());
  const [focused, setFocused] = useState("");
  const rows = visibleNodes(nodes, open);
  // One row is reachable with Tab, the others by arrow keys. If the row that had the focus no
  // longer shows, say because its parent was collapsed, the first row takes over; otherwise the
  // tree would drop out of the tab order.
  const tabStop = (rows.find(({ node }) => node.id === focused) ?? rows[0])?.node.id;
  const isUnread = (id: string) => lazy !== undefined && !lazy.isRead(id);
  // An unread node counts as one that can open, since its children aren't known yet. Once it was
  // read and turned out empty, its caret goes away.
  const canOpen = ({ id, children }: TaxonomyNode) => children.length > 0 || isUnread(id);
  const expand = async (id: string) => {
    // A failed read leaves the node closed and unread, so that expanding it again tries once more.
    if (isUnread(id) && !(await lazy?.read(id))) return;
    // The updater form is needed here: other nodes may have been opened or closed while the read
    // was running.
    setOpen((ids) => new Set([...ids, id]));
  };
  const collapse = (id: string) => setOpen(new Set([...open].filter((other) => other !== id)));
  const select = (id: string) => onSelect(id === selected ? "" : id);

  const click = ({ target }: MouseEvent, id: string) => {
    if (!(target as Element).closest(".toggle")) select(id);
    else if (open.has(id)) collapse(id);
    else expand(id);
  };
  const press = (event: KeyboardEvent, place: number) => {
    const { node, level } = rows[place] as (typeof rows)[number];
    // Rows are the direct children of the tree in the order of `rows`, so a place serves as an
    // index into the DOM. A place outside the list, such as -1 above the first row, finds no
    // element and the focus stays.
    const focus = (index: number) =>
      (event.currentTarget.parentElement?.children[index] as HTMLElement | undefined)?.focus();
    const isOpen = open.has(node.id) && canOpen(node);
    const commands: Record<string, () => unknown> = {
      ArrowUp: () => focus(place - 1),
      ArrowDown: () => focus(place + 1),
      Home: () => focus(0),
      End: () => focus(rows.length - 1),
      ArrowRight: () => (isOpen ? focus(place + 1) : expand(node.id)),
      // Going left from a closed node moves to its parent, the nearest row above with a lower
      // level. For levels 1, 2, 3, 3 and the last row, that is the second one. A root finds -1 and
      // stays.
      ArrowLeft: () =>
        isOpen ? collapse(node.id) : focus(rows.slice(0, place).findLastIndex((row) => row.level < level)),
      Enter: () => select(node.id),
      " ": () => select(node.id),
    };
    // Other keys, such as Tab, keep what the browser does with them.
    if (!commands[event.key]) return;
    event.preventDefault();
    commands[event.key]?.();
  };

  if (rows.length === 0) return null;
  return (
    <Tree role="tree" aria-label="Taxonomy">
      {rows.map(({ node, level }, place) => {
        const { id, name } = node;
        const Caret = open.has(id) ? CaretDownIcon : CaretRightIcon;
        return (
          <div
            key={id}
            role="treeitem"
            aria-level={level}
            aria-selected={id === selected}
            aria-expanded={canOpen(node) ? open.has(id) : undefined}
            tabIndex={id === tabStop ? 0 : -1}
            style={{ paddingLeft: (level - 1) * indent }}
            onFocus={() => setFocused(id)}
            onClick={(event) => click(event, id)}
            onKeyDown={(event) => press(event, place)}
          >
            <span className="toggle">{canOpen(node) && <Caret size={12} />}</span>
            <span className="icon">
              <NodeIcon size={16} />
              {lazy?.isLoading(id) && <CircularProgress size={20} aria-label="Loading" />}
            </span>
            {name}
          </div>
        );
      })}
    </Tree>
  );
}
