/*
 * Draws an object or list as rows of one fixed height. The open state lives in an immutable
 * `Branch`: clicks, keys and searches ask the outline functions for a new one, which replaces
 * `root`. On render the visible range picks rows out of that branch, and padding above and below
 * stands in for the rest. `current` is a row number in the same numbering; keys act on that row,
 * and a marker element at its height is what gets scrolled into view. A `found` path from the
 * parent first opens its ancestors, then becomes the current row.
 */
import { Popover, styled } from "@mui/material";
import { CaretDownIcon, CaretRightIcon, CheckIcon, CopyIcon } from "@phosphor-icons/react";
import {
  type ClipboardEvent,
  type KeyboardEvent,
  type MouseEvent,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { keysOf } from "#base/keys";
import { copyText } from "#shell/context";
import { tokens } from "#shell/theme";
import { RowText } from "./json-row-text.tsx";
import {
  type Branch,
  foldBranch,
  openAll,
  openBranch,
  type Path,
  type Row,
  reveal,
  rowOf,
  rowsBetween,
  showMore,
  unfold,
} from "./outline.ts";
import { useVisibleRows } from "./visible-rows.ts";

/**
 * Padding, marker position and visible range are all row numbers multiplied by this height. A row
 * that wrapped or grew taller would shift everything below it, hence the fixed `height` and
 * `whiteSpace: "pre"` on `.row`.
 */
const rowHeight = tokens.type.code.line;
const indent = 16;
/**
 * Limits what opens below the root, not the root itself: a list of 9,000 numbers starts with 9,002
 * rows, brackets included.
 */
const rowsAtFirst = 200;
/**
 * A budget that may be overshot: a branch begun while some of it is left still takes all its own
 * rows, but then nothing further opens.
 */
const rowsOfOpenAll = 100_000;

/**
 * `position: relative` makes the tree the origin for `.place`. An absolute `top` counts from the
 * padding edge, so the growing top padding doesn't shift the marker.
 */
const Tree = styled("div")(({ theme }) => ({
  position: "relative",
  fontFamily: tokens.font.code,
  fontSize: tokens.type.code.size,
  lineHeight: `${rowHeight}px`,
  color: theme.vars.palette.ink,
  outline: "none",
  userSelect: "text",
  // The viewer prints the whole value in its place.
  "@media print": { display: "none" },
  "& .row": { display: "flex", height: rowHeight, paddingRight: 8, whiteSpace: "pre" },
  "& .row:hover": { background: theme.vars.palette.hover },
  "&:focus-visible .row[data-current=true]": { background: theme.vars.palette.hereSoft },
  "& .row[data-found=true]": { background: theme.vars.palette.hereSoft },
  // Shows in forced colors, which drop the backgrounds.
  "&:focus-visible .row[data-current=true], & .row[data-found=true]": {
    outline: "1px solid transparent",
    outlineOffset: -1,
  },
  "& .caret": { flex: "none", width: 14, padding: "4px 0", color: theme.vars.palette.ink, cursor: "pointer" },
  "& .caret svg": { display: "block" },
  "& .value": { minWidth: 64, overflow: "hidden", textOverflow: "ellipsis" },
  "& .container": { cursor: "pointer" },
  "& .mark": { color: theme.vars.palette.faint },
  "& .string": { color: theme.vars.palette.done },
  "& .number": { color: theme.vars.palette.here },
  "& .boolean": { color: theme.vars.palette.script },
  "& .null": { color: theme.vars.palette.faint },
  "& .size": {
    color: theme.vars.palette.faint,
    fontFamily: tokens.font.text,
    fontSize: tokens.type.group.size,
  },
  "& .copy": {
    flex: "none",
    alignSelf: "center",
    display: "flex",
    marginLeft: 8,
    padding: 2,
    border: 0,
    background: "none",
    color: theme.vars.palette.soft,
    cursor: "pointer",
    visibility: "hidden",
  },
  "& .row:hover .copy, & .row[data-copied=true] .copy": { visibility: "visible" },
  "& .more": {
    padding: 0,
    border: 0,
    background: "none",
    font: "inherit",
    color: theme.vars.palette.here,
    cursor: "pointer",
  },
  "& .place": { position: "absolute", height: rowHeight, width: 1, pointerEvents: "none" },
}));

/**
 * Keeps the line breaks of the string but wraps long lines, and breaks even a text without spaces,
 * so that it scrolls downwards only.
 */
const WholeText = styled("pre")(({ theme }) => ({
  margin: 0,
  padding: "12px 16px",
  maxWidth: 720,
  maxHeight: 400,
  overflow: "auto",
  whiteSpace: "pre-wrap",
  overflowWrap: "anywhere",
  color: theme.vars.palette.ink,
}));

/** A node as a developer wants to paste it: texts as they are, everything else as JSON. */
const copiedNode = (value: unknown): string =>
  typeof value === "string" ? value : JSON.stringify(value, null, 2);

/**
 * Compares by content, since a searched path and the path of a row are different arrays. Without
 * an `other` the lengths differ and the result is false; an empty path equals only that of the
 * root.
 */
const samePath = (one: Path, other: Path | undefined) =>
  one.length === other?.length && one.every((position, index) => position === other[index]);

/** The row that a key leads to from the current one; undefined for a key that leads nowhere. */
function targetOf(key: string, row: Row, root: Branch, current: number): number | undefined {
  // Half a window in rows: 800px with rows of 20px would give 20. The result may lie outside the
  // tree, as the caller clamps it.
  const page = Math.floor(window.innerHeight / rowHeight / 2);
  // Closing and "more" rows carry the path of the branch that they belong to, not one of their
  // own, so the way out of them leads to that very path.
  const isInside = row.kind === "close" || row.kind === "more";
  switch (key) {
    case "ArrowDown":
      return current + 1;
    case "ArrowUp":
      return current - 1;
    case "PageDown":
      return current + page;
    case "PageUp":
      return current - page;
    case "Home":
      return 0;
    case "End":
      return root.rows - 1;
    // A folded row yields undefined, which makes the key handler open it. On an open row the next
    // row is its first child, because empty containers never open.
    case "ArrowRight":
      return row.kind === "open" ? current + 1 : undefined;
    // From a value at [2, 1] this leads to the row of [2]. An open branch below the root yields
    // undefined and gets folded by the caller; the root can't fold, so it stays at row 0.
    case "ArrowLeft":
      // An open branch folds first.
      if (row.kind === "open" && row.path.length > 0) return undefined;
      return rowOf(root, isInside ? row.path : row.path.slice(0, -1));
    default:
      return undefined;
  }
}

/** They open or fold the current row; "*" opens all that it holds. */
const foldingKeys = ["ArrowRight", "ArrowLeft", "Enter", " ", "*"];

interface JsonTreeProps {
  /**
   * Compared by identity: a new object with equal content starts a new outline and loses what was
   * opened.
   */
  value: object;
  allowCopy: boolean;
  /** Longer strings are cut. */
  maxWidth: number;
  showSize: boolean;
  /** A node to bring into view. */
  found?: Path;
}

/** An object or list as a collapsible tree. Only visible rows are rendered. */
export function JsonTree({ value, allowCopy, maxWidth, showSize, found }: JsonTreeProps) {
  const id = useId();
  const tree = useRef<HTMLDivElement>(null);
  // Sits at the height of the current row even when that row is outside the drawn range, so there
  // is an element to scroll to.
  const place = useRef<HTMLSpanElement>(null);
  const [root, setRoot] = useState(() => unfold(value, rowsAtFirst));
  const [current, setCurrent] = useState(0);
  const [copied, setCopied] = useState<Path>();
  const [whole, setWhole] = useState<{ text: string; anchor: Element }>();
  const [sought, setSought] = useState<Path>();

  // Setting state while rendering makes React render again before it draws the children, so rows
  // of the old value don't appear. The condition is what ends the repetition.
  if (root.value !== value) {
    setRoot(unfold(value, rowsAtFirst));
    setCurrent(0);
  }
  // Compared by identity, so another array with the same positions counts as a new search and
  // scrolls again. When the search ends, the opened branches and the current row stay as they are.
  if (found !== sought) {
    setSought(found);
    if (found) {
      // `root` keeps its old value during this pass, so the row must be counted in `opened`:
      // `rowOf` needs the ancestors of the node to be open.
      const opened = reveal(root, found);
      setRoot(opened);
      setCurrent(rowOf(opened, found));
    }
  }

  // Only a move by key or by search scrolls; a click is where the pointer is already.
  const moved = useRef(false);
  // Runs once the marker has its new `top` but before the browser paints. It depends on `sought`
  // alone, so opening branches or moving by key later doesn't pull the view back.
  useLayoutEffect(() => {
    if (sought) place.current?.scrollIntoView({ block: "center" });
  }, [sought]);
  // Has no dependency list on purpose: the flag is used up after each render, so a render caused
  // by scrolling won't jump back to the current row. "nearest" leaves the view alone if the row is
  // already in it.
  useLayoutEffect(() => {
    if (moved.current) place.current?.scrollIntoView({ block: "nearest" });
    moved.current = false;
  });

  const { first, last } = useVisibleRows(tree, rowHeight, root.rows);
  const rows = rowsBetween(root, first, last);

  const copy = async (row: Row) => {
    if (!(await copyText(copiedNode(row.value)))) return;
    setCopied(row.path);
    setTimeout(() => setCopied(undefined), 1500);
  };

  // "more" is tested first, so it shows further children even when everything is asked for.
  // Otherwise `everything` rebuilds the branch whether it is open or folded. A plain toggle of a
  // value or a closing bracket changes nothing.
  const toggle = (row: Row, everything: boolean) => {
    if (row.kind === "more") setRoot(showMore(root, row.path));
    else if (everything) setRoot(openAll(root, row.path, rowsOfOpenAll));
    else if (row.kind === "folded") setRoot(openBranch(root, row.path));
    else if (row.kind === "open") setRoot(foldBranch(root, row.path));
  };

  const onRowClick = (event: MouseEvent, row: Row, at: number) => {
    // Comes before the check for a selection, so that a drag also makes this the row from which
    // the keys go on.
    setCurrent(at);
    const text = event.currentTarget.querySelector(".string");
    // A string counts as cut if its box is too narrow or if it exceeds `maxWidth`: at 150, one of
    // 151 characters does. Rows without a string give null and go on to `toggle`.
    const cut = text && (text.scrollWidth > text.clientWidth || String(row.value).length > maxWidth);
    // A drag over the text selects it, and then the click that ends the drag must change nothing.
    if (!window.getSelection()?.isCollapsed) return;
    if (cut) setWhole({ text: String(row.value), anchor: text });
    else toggle(row, event.altKey);
  };

  const onKeyDown = (event: KeyboardEvent) => {
    // Taken from the outline and not from `rows`, because the current row may have been scrolled
    // out of the drawn range.
    const row = rowsBetween(root, current, current + 1)[0];
    if (!row) return;
    if (keysOf(event) === "mod+C") {
      // With text selected the browser's own copying goes ahead, and its copy event reaches
      // `onCopy`.
      if (!allowCopy || !window.getSelection()?.isCollapsed) return;
      void copy(row);
    } else if (keysOf(event) === "mod+A") window.getSelection()?.selectAllChildren(event.currentTarget);
    else {
      // Leaves shortcuts to the browser. Shift isn't among them, since many keyboards need it to
      // type "*".
      if (event.ctrlKey || event.metaKey || event.altKey) return;
      const target = targetOf(event.key, row, root, current);
      if (target !== undefined) {
        moved.current = true;
        // At row 20 of 30, a page of 20 leads to 40, which becomes 29, the closing bracket of the
        // root.
        setCurrent(Math.min(Math.max(target, 0), root.rows - 1));
      } else if (foldingKeys.includes(event.key)) toggle(row, event.key === "*");
      else return;
    }
    // Reached only by keys that were handled. Otherwise arrows and space would also scroll the
    // container, and handlers further out would see the key.
    event.preventDefault();
    event.stopPropagation();
  };

  /** Once all is marked, also the rows count that aren't rendered. */
  const onCopy = (event: ClipboardEvent) => {
    const selection = window.getSelection();
    // A drag over rows begins after this first element.
    const isWhole =
      selection?.rangeCount && place.current && selection.getRangeAt(0).intersectsNode(place.current);
    if (!allowCopy || !isWhole) return;
    // The browser uses this data only if the default is prevented; otherwise it would copy just
    // the selected rows that are drawn.
    event.clipboardData.setData("text/plain", copiedNode(value));
    event.preventDefault();
  };

  return (
    <Tree
      ref={tree}
      role="tree"
      aria-label="JSON"
      tabIndex={0}
      aria-activedescendant={`${id}${current}`}
      onKeyDown={onKeyDown}
      onCopy={onCopy}
      style={{ paddingTop: first * rowHeight, paddingBottom: (root.rows - last) * rowHeight }}
    >
      <span ref={place} className="place" style={{ top: current * rowHeight }} />
      {rows.map((row, index) => (
        // biome-ignore lint/a11y/useKeyWithClickEvents: the tree handles the keys for its current row
        // biome-ignore lint/a11y/useFocusableInteractive: the focus stays on the tree
        <div
          key={`${row.path.join()}${row.kind === "close" || row.kind === "more" ? row.kind : ""}`}
          id={`${id}${first + index}`}
          className="row"
          role="treeitem"
          aria-level={row.path.length + 1}
          aria-expanded={row.kind === "open" || (row.kind === "folded" ? false : undefined)}
          data-current={first + index === current}
          data-found={samePath(row.path, found) && row.kind !== "close"}
          data-copied={row.path === copied}
          style={{ paddingLeft: (row.path.length + (row.kind === "more" ? 1 : 0)) * indent }}
          onClick={(event) => onRowClick(event, row, first + index)}
        >
          <span className="caret">
            {row.kind === "open" && <CaretDownIcon size={11} weight="fill" />}
            {row.kind === "folded" && <CaretRightIcon size={11} weight="fill" />}
          </span>
          <RowText row={row} maxWidth={maxWidth} showSize={showSize} />
          {allowCopy && row.kind !== "close" && row.kind !== "more" && (
            <button
              type="button"
              className="copy"
              tabIndex={-1}
              title="Copy"
              aria-label={row.key ? `Copy ${row.key}` : "Copy"}
              onClick={(event) => {
                // Otherwise the click would reach the row as well, and copying a branch would also
                // fold or open it.
                event.stopPropagation();
                void copy(row);
              }}
            >
              {row.path === copied ? <CheckIcon size={13} /> : <CopyIcon size={13} />}
            </button>
          )}
        </div>
      ))}
      <Popover
        open={whole !== undefined}
        anchorEl={whole?.anchor}
        anchorOrigin={{ vertical: "bottom", horizontal: "left" }}
        onClose={() => setWhole(undefined)}
        sx={{ "@media print": { display: "none" } }}
      >
        <WholeText>{whole?.text}</WholeText>
      </Popover>
    </Tree>
  );
}
