/*
 * Pins down how paths become nested nodes and which paths count as lying below a node.
 */
import { expect, test } from "vitest";
import { buildTree, pathsFrom, type TaxonomyNode } from "./tree.ts";

/**
 * Writes a tree as ids with their children in brackets, so a whole tree compares as one string.
 */
const outline = (nodes: TaxonomyNode[]): string =>
  nodes.map(({ id, children }) => (children.length > 0 ? `${id}(${outline(children)})` : id)).join(" ");

test.each([
  [["/a/b/c", "/a/d", "/e", "/a/b"], "/a(/a/b(/a/b/c) /a/d) /e"],
  [["a/b/c"], "a/b(a/b/c)"],
  [["", "/", "a", "/a/"], "/a"],
])("the paths %j give the tree %s", (paths, expected) => {
  expect(outline(buildTree(paths))).toBe(expected);
});

test("a path that merely begins like a node's doesn't lie below it", () => {
  expect(pathsFrom("/a", ["/a", "/ab", "/a/b", "/a/b/c", "/e/a/b"])).toEqual(["/a", "/a/b", "/a/b/c"]);
});
