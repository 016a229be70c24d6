import type { TreeRow } from "#shell/widgets";

export interface TaxonomyNode {
  /** Its path, or the id of its folder. */
  id: string;
  name: string;
  children: TaxonomyNode[];
}

/** The tree of paths such as "/a/b/c". Nodes are in the order in which they were first met. */
export function buildTree(paths: Iterable<string>): TaxonomyNode[] {
  const roots: TaxonomyNode[] = [];
  /** By the names from the top down. */
  const known = new Map<string, TaxonomyNode>();
  for (const path of paths) {
    const parts = path.split("/");
    let siblings = roots;
    for (let level = 1; parts[level]; level++) {
      const key = parts.slice(1, level + 1).join("/");
      const node = known.get(key) ?? { id: `${parts[0]}/${key}`, name: parts[level] as string, children: [] };
      if (!known.has(key)) siblings.push(node);
      known.set(key, node);
      siblings = node.children;
    }
  }
  return roots;
}

/** The ids of the nodes above the one with a path. A folder's id has none. */
export const idsAbove = (id: string): string[] =>
  [...id.matchAll(/(?!^)\//g)].map(({ index }) => id.slice(0, index));

export const hasNode = (nodes: readonly TaxonomyNode[], id: string): boolean =>
  nodes.some((node) => node.id === id || hasNode(node.children, id));

/** The path of a node, and those among `paths` that lie below it. */
export const pathsFrom = (id: string, paths: readonly string[]): string[] => [
  ...new Set([id, ...paths.filter((path) => path.startsWith(`${id}/`))]),
];

/** The nodes that show, from top to bottom. A node that `isUnread` may still turn out to have children. */
export function visibleRows(
  nodes: readonly TaxonomyNode[],
  open: ReadonlySet<string>,
  isUnread: (id: string) => boolean,
  level = 1,
): TreeRow[] {
  return nodes.flatMap(({ id, name, children }) => [
    { id, name, level, expanded: children.length > 0 || isUnread(id) ? open.has(id) : undefined },
    ...(open.has(id) ? visibleRows(children, open, isUnread, level + 1) : []),
  ]);
}
