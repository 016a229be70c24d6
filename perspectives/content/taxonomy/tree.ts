export interface TaxonomyNode {
  /** Its path, or the id of its folder. */
  id: string;
  name: string;
  children: TaxonomyNode[];
}

/** The tree of paths such as "/a/b/c". Nodes are in the order in which they were first met. */
export function buildTree(paths: Iterable<string>): TaxonomyNode[] {
  const roots: TaxonomyNode[] = [];
  for (const path of paths) {
    const parts = path.split("/");
    let siblings = roots;
    for (let level = 1; parts[level]; level++) {
      const name = parts[level] as string;
      const known = siblings.find((node) => node.name === name);
      const node = known ?? { id: parts.slice(0, level + 1).join("/"), name, children: [] };
      if (!known) siblings.push(node);
      siblings = node.children;
    }
  }
  return roots;
}

/** The path of a node, and those among `paths` that lie below it. */
export const pathsFrom = (id: string, paths: readonly string[]): string[] => [
  ...new Set([id, ...paths.filter((path) => path.startsWith(`${id}/`))]),
];

export interface VisibleNode {
  node: TaxonomyNode;
  /** From 1. */
  level: number;
}

/** The nodes that show, from top to bottom. */
export const visibleNodes = (
  nodes: readonly TaxonomyNode[],
  open: ReadonlySet<string>,
  level = 1,
): VisibleNode[] =>
  nodes.flatMap((node) => [
    { node, level },
    ...(open.has(node.id) ? visibleNodes(node.children, open, level + 1) : []),
  ]);
