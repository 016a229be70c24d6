import type { PageRef } from "#viewer/services";
import { pageKey } from "#viewer/services";
import type { Markup, MarkupsById } from "./markup.ts";

export type TreeNode<Item, Children extends string> = Item & { path: string } & {
  [Field in Children]: TreeNode<Item, Children>[];
};

export interface MarkupHit extends Markup {
  /** Sorts by page, then from the top of the page. */
  hitOrder: number;
  comments: Markup[];
}

/** The roots of a flat list. An item whose parent isn't in the list is dropped with its descendants. */
export function buildTree<Item extends { id: string }, Children extends string>(
  items: Item[],
  parentField: keyof Item,
  childrenField: Children,
): TreeNode<Item, Children>[] {
  const below = (parent: string | undefined, prefix: string): TreeNode<Item, Children>[] =>
    items
      .filter((item) => (item[parentField] || undefined) === parent)
      .map((item, n) => {
        const path = `${prefix}${n}`;
        return { ...item, path, [childrenField]: below(item.id, `${path}.`) } as TreeNode<Item, Children>;
      });
  return below(undefined, "");
}

/** The comments on a markup, each with its replies. A reply to a comment that is gone stands at the top. */
export function threadsOf(comments: Markup[]): TreeNode<Markup, "replies">[] {
  const ids = new Set(comments.map(({ id }) => id));
  const linked = comments
    .map((comment) => (ids.has(comment.parent ?? "") ? comment : { ...comment, parent: undefined }))
    .sort((one, other) => (one.createdTimeStamp ?? 0) - (other.createdTimeStamp ?? 0));
  return buildTree(linked, "parent", "replies");
}

/** The markups with all that can't exist without them: comments, replies, and the marks of a takeoff. */
export function withDependents(markups: Markup[], byId: MarkupsById): Markup[] {
  const found = new Map(markups.map((markup) => [markup.id, markup]));
  for (let size = 0; size < found.size; ) {
    size = found.size;
    for (const markup of Object.values(byId)) {
      const owners = [markup.root, markup.parent, markup.takeoff];
      if (!markup.deleted && owners.some((id) => id && found.has(id))) found.set(markup.id, markup);
    }
  }
  return [...found.values()];
}

/** Whether the markup's title, author, text, comment, reasons or stamp name holds the term, in any case. */
export function mentions(markup: Markup, term: string): boolean {
  const { title, author, text, comment, stampName, reasons = [], markups = [] } = markup;
  return (
    [title, author, text, comment, stampName, ...reasons]
      .join("\n")
      .toLowerCase()
      .includes(term.toLowerCase()) || markups.some((child) => mentions(child, term))
  );
}

/** Shared, so that views that compare by identity don't redraw. */
const noHits: MarkupHit[] = [];
/** More than any page is high, in page units. */
const pageStride = 1e6;

/** The markups on pages that match, or whose comments do, in reading order. */
export function markupSearchHits(
  byId: MarkupsById,
  filter: (markup: Markup) => boolean,
  pageList: PageRef[],
): MarkupHit[] {
  const live = Object.values(byId).filter(({ deleted, draftStampId }) => !deleted && !draftStampId);
  const positions = new Map(pageList.map((page, position) => [pageKey(page), position]));
  const hits = new Map<string, MarkupHit>();
  for (const match of live.filter(filter)) {
    const markup = match.type === "comment" ? byId[match.root ?? ""] : match;
    const position = markup && positions.get(pageKey({ pid: markup.pid, index: markup.index ?? -1 }));
    if (!markup || markup.deleted || position === undefined) continue;
    const top = markup.boundingBoxPoints?.[2]?.y ?? 0;
    hits.set(markup.id, { ...markup, hitOrder: (position + 1) * pageStride - top, comments: [] });
  }
  for (const markup of live)
    if (markup.type === "comment") hits.get(markup.root ?? "")?.comments.push(markup);
  return hits.size === 0 ? noHits : [...hits.values()].sort((one, other) => one.hitOrder - other.hitOrder);
}
