import type { Join, SearchFilter } from "./search-config.ts";

/** Conditions in brackets. One word joins all parts of a group, so that nobody has to know which binds tighter. */
export interface Group {
  join: Join;
  parts: readonly Part[];
}

export type Part = SearchFilter | Group;

export const isGroup = (part: Part): part is Group => "parts" in part;

const count = (text: string, sign: string): number => text.split(sign).length - 1;

/** The groups that the brackets of a search mean. Where words are mixed without brackets, "and" binds tighter. */
export function readGroups(filters: readonly SearchFilter[]): Group {
  // Each open bracket has its alternatives, which "or" parts, each with the parts that "and" joins.
  const open: Part[][][] = [[]];
  const add = (part: Part) => open.at(-1)?.at(-1)?.push(part);
  const close = () => add(joined(open.pop() ?? []));
  for (const filter of filters) {
    const level = open.at(-1);
    if (level?.length === 0 || filter.joinOp === "or") level?.push([]);
    for (let more = count(filter.brackets, "("); more > 0; more--) open.push([[]]);
    add(filter);
    for (let more = count(filter.brackets, ")"); more > 0 && open.length > 1; more--) close();
  }
  while (open.length > 1) close();
  return asRoot(joined(open[0] ?? []));
}

const joined = (alternatives: Part[][]): Part =>
  oneOf({ join: "or", parts: alternatives.map((parts) => oneOf({ join: "and", parts })) });

/** A group of one needs no brackets. */
const oneOf = (group: Group): Part => (group.parts.length === 1 && group.parts[0]) || group;

const asRoot = (part: Part): Group => {
  if (!isGroup(part)) return { join: "and", parts: [part] };
  return part.parts.length === 0 ? { join: "and", parts: [] } : part;
};

/** The conditions in order, with their words and brackets. */
export const writeGroups = ({ join, parts }: Group, before: Join = "and"): SearchFilter[] =>
  parts.flatMap((part, position) => {
    const joinOp = position === 0 ? before : join;
    if (!isGroup(part)) return [{ ...part, joinOp, brackets: "" }];
    const inner = writeGroups(part, joinOp);
    return inner.map((filter, place) => {
      if (place === 0) return { ...filter, brackets: `(${filter.brackets}` };
      return place === inner.length - 1 ? { ...filter, brackets: `${filter.brackets})` } : filter;
    });
  });

/** The groups with other parts in the place of one; without any it is gone. */
export function replacePart(root: Group, part: Part, next: readonly Part[]): Group {
  const within = (group: Group): Part =>
    oneOf({
      ...group,
      parts: group.parts.flatMap((one) => {
        if (one === part) return next;
        if (!isGroup(one)) return [one];
        const kept = within(one);
        // What is left alone inside of brackets joins the parts around them.
        return isGroup(kept) && (kept.parts.length === 0 || kept.join !== one.join) ? kept.parts : [kept];
      }),
    });
  return asRoot(part === root ? oneOf({ ...root, parts: next }) : within(root));
}

/** A further condition narrows the search, whatever word joins those before it. */
export const narrow = (root: Group, part: Part): Group =>
  root.join === "and" || root.parts.length < 2
    ? { join: "and", parts: [...root.parts, part] }
    : { join: "and", parts: [root, part] };

/** The parts of a group with those of inner groups that the same word joins. */
const merged = (group: Group): Group => ({
  ...group,
  parts: group.parts.flatMap((part) => (isGroup(part) && part.join === group.join ? part.parts : [part])),
});

const otherWord = { and: "or", or: "and" } as const;

/** Changes the one word before a part. Where others stand beside it, the two parts that it joins get brackets. */
export function changeWord(root: Group, group: Group, position: number): Group {
  const join = otherWord[group.join];
  if (group.parts.length > 2) {
    const pair = merged({ join, parts: group.parts.slice(position - 1, position + 1) });
    return replacePart(root, group, [{ ...group, parts: group.parts.toSpliced(position - 1, 2, pair) }]);
  }
  const changed = merged({ ...group, join });
  const around = groupAround(root, group);
  return replacePart(root, group, around?.join === join ? changed.parts : [changed]);
}

/** Puts a part in brackets with the one before it. */
export function addBrackets(root: Group, group: Group, position: number): Group {
  const [before, part] = group.parts.slice(position - 1, position + 1);
  if (!before || !part) return root;
  const parts = isGroup(before) && before.join === group.join ? [...before.parts, part] : [before, part];
  const pair = { join: group.join, parts };
  return replacePart(root, group, [{ ...group, parts: group.parts.toSpliced(position - 1, 2, pair) }]);
}

/** Joins a part with one that is there already, in brackets where another word stands around it. */
export function joinAfter(root: Group, before: Part, part: Part, join: Join): Group {
  const around = groupAround(root, before) ?? root;
  if (around.join === join) return replacePart(root, before, [before, part]);
  return replacePart(root, before, [{ join, parts: [before, part] }]);
}

function groupAround(group: Group, part: Part): Group | undefined {
  if (group.parts.includes(part)) return group;
  for (const one of group.parts) {
    const found = isGroup(one) ? groupAround(one, part) : undefined;
    if (found) return found;
  }
  return undefined;
}
