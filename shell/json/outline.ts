import { isRecord } from "#base/json";

/** Positions of the children that lead from the root to a node. */
export type Path = readonly number[];

/** An open object or list. Collapsed ones have no node, so the cost depends on the visible rows only. */
export interface Branch {
  readonly value: object;
  /** Names of the members; null for a list. */
  readonly keys: readonly string[] | null;
  readonly length: number;
  /** Further children are hidden behind a row "… more". */
  readonly shown: number;
  /** Open children, by position. */
  readonly open: readonly { readonly position: number; readonly branch: Branch }[];
  /** Rows that the branch takes, its two brackets included. */
  readonly rows: number;
}

export interface Row {
  kind: "value" | "folded" | "open" | "close" | "more";
  path: Path;
  /** Name of the member; null for the root and for elements of a list. */
  key: string | null;
  value: unknown;
}

const childrenAtOnce = 10_000;

export const isContainer = (value: unknown): value is object => isRecord(value) || Array.isArray(value);

export const childCount = (value: object): number =>
  Array.isArray(value) ? value.length : Object.keys(value).length;

/** An empty object or list is a value like any other. */
const canOpen = (value: unknown): value is object => isContainer(value) && childCount(value) > 0;

function branch(
  value: object,
  open: Branch["open"] = [],
  shown = childrenAtOnce,
  keys: Branch["keys"] = Array.isArray(value) ? null : Object.keys(value),
): Branch {
  const length = keys ? keys.length : (value as unknown[]).length;
  const children = Math.min(length, shown);
  const extra = open.reduce((sum, child) => sum + child.branch.rows - 1, 0);
  return { value, keys, length, shown, open, rows: 2 + children + extra + (length > shown ? 1 : 0) };
}

const childAt = (parent: Branch, position: number): unknown =>
  parent.keys
    ? (parent.value as Record<string, unknown>)[parent.keys[position] ?? ""]
    : (parent.value as unknown[])[position];

const keyAt = (parent: Branch, position: number): string | null => parent.keys?.[position] ?? null;

const openAt = (parent: Branch, position: number): Branch | undefined =>
  parent.open.find((child) => child.position === position)?.branch;

function withChild(parent: Branch, position: number, child: Branch | null): Branch {
  const others = parent.open.filter((entry) => entry.position !== position);
  const after = others.findIndex((entry) => entry.position > position);
  const open = child
    ? others.toSpliced(after < 0 ? others.length : after, 0, { position, branch: child })
    : others;
  return branch(parent.value, open, parent.shown, parent.keys);
}

/**
 * Opens a value as far as `budget` rows allow, level by level. Of a list only the first element opens: it shows
 * what the others look like.
 */
export function unfold(value: object, budget: number): Branch {
  let root = branch(value);
  const waiting: Path[] = [[]];
  for (const path of waiting) {
    const parent = branchAt(root, path);
    if (!parent) continue;
    for (let position = 0; position < Math.min(parent.keys ? parent.length : 1, parent.shown); position++) {
      const child = childAt(parent, position);
      if (!canOpen(child) || root.rows + childCount(child) + 1 > budget) continue;
      root = change(root, [...path, position], () => branch(child));
      waiting.push([...path, position]);
    }
  }
  return root;
}

function branchAt(root: Branch, path: Path): Branch | undefined {
  return path.reduce<Branch | undefined>((parent, position) => parent && openAt(parent, position), root);
}

/** Replaces the branch at `path`; branches on the way there open. */
function change(parent: Branch, path: Path, replace: (present: Branch) => Branch | null): Branch {
  const [position, ...rest] = path;
  if (position === undefined) return replace(parent) ?? parent;
  const visible = position < parent.shown ? parent : more(parent, position + 1);
  const value = childAt(visible, position);
  if (!canOpen(value)) return visible;
  const present = openAt(visible, position) ?? branch(value);
  return withChild(visible, position, rest.length > 0 ? change(present, rest, replace) : replace(present));
}

const more = (parent: Branch, least: number): Branch =>
  branch(parent.value, parent.open, Math.ceil(least / childrenAtOnce) * childrenAtOnce, parent.keys);

export const openBranch = (root: Branch, path: Path): Branch => change(root, path, (present) => present);

/** The root has no parent that could show it folded, so it stays open. */
export const foldBranch = (root: Branch, path: Path): Branch => change(root, path, () => null);

export const showMore = (root: Branch, path: Path): Branch =>
  change(root, path, (present) => more(present, present.shown + 1));

/** Opens a branch with everything in it, as far as `budget` rows allow. */
export function openAll(root: Branch, path: Path, budget: number): Branch {
  let left = budget;
  const opened = (value: object): Branch => {
    const closed = branch(value);
    left -= closed.rows;
    const open = [];
    for (let position = 0; position < Math.min(closed.length, closed.shown) && left > 0; position++) {
      const child = childAt(closed, position);
      if (canOpen(child)) open.push({ position, branch: opened(child) });
    }
    return branch(value, open, closed.shown, closed.keys);
  };
  return change(root, path, (present) => opened(present.value));
}

/** Expands the ancestors of the node at `path`. */
export const reveal = (root: Branch, path: Path): Branch =>
  path.length > 1 ? openBranch(root, path.slice(0, -1)) : root;

/** The rows from `first` up to, not including, `last`. */
export function rowsBetween(root: Branch, first: number, last: number): Row[] {
  const rows: Row[] = [];
  const add = (row: Row, at: number) => at >= first && at < last && rows.push(row);

  const addBranch = (parent: Branch, path: Path, key: string | null, start: number) => {
    add({ kind: "open", path, key, value: parent.value }, start);
    let next = start + 1;
    let position = 0;
    const addValues = (end: number) => {
      const from = Math.max(position, position + first - next);
      const to = Math.min(end, position + last - next);
      for (let index = from; index < to; index++) {
        const value = childAt(parent, index);
        const kind = canOpen(value) ? "folded" : "value";
        rows.push({ kind, path: [...path, index], key: keyAt(parent, index), value });
      }
      next += end - position;
    };
    for (const child of parent.open) {
      if (next >= last) return;
      addValues(child.position);
      if (next < last && next + child.branch.rows > first)
        addBranch(child.branch, [...path, child.position], keyAt(parent, child.position), next);
      next += child.branch.rows;
      position = child.position + 1;
    }
    addValues(Math.min(parent.length, parent.shown));
    if (parent.length > parent.shown)
      add({ kind: "more", path, key: null, value: parent.length - parent.shown }, next++);
    add({ kind: "close", path, key: null, value: parent.value }, next);
  };

  addBranch(root, [], null, 0);
  return rows;
}

/** Number of the row in which the node at `path` begins; its ancestors must be open. */
export function rowOf(root: Branch, path: Path): number {
  let row = 0;
  let parent: Branch | undefined = root;
  for (const position of path) {
    if (!parent) break;
    row += 1 + position;
    for (const child of parent.open) if (child.position < position) row += child.branch.rows - 1;
    parent = openAt(parent, position);
  }
  return row;
}
