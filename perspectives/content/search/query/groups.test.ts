/*
 * Checks how conditions with words and brackets are read into nested groups, changed there and
 * written back. The cases are short texts: filters turns one into conditions, readGroups makes the
 * tree, a change returns a new tree, and write makes it text again for the comparison. Parts are
 * found by identity and not by name, so a change has to look up its parts in the very root that it
 * is given.
 */
import { expect, test } from "vitest";
import {
  addBrackets,
  changeWord,
  type Group,
  isGroup,
  joinAfter,
  narrow,
  type Part,
  readGroups,
  replacePart,
  writeGroups,
} from "./groups.ts";
import type { SearchFilter } from "./search-config.ts";

/**
 * The cast is enough because the group functions read only the word and the brackets, and look for
 * "parts" to tell a group from a condition.
 */
const filter = (attributeName: string, joinOp: "and" | "or" = "and", brackets = "") =>
  ({ attributeName, joinOp, brackets }) as SearchFilter;

/** "(a or b) and c" as the filters of a search. */
const filters = (text: string): SearchFilter[] =>
  [...text.matchAll(/(?:(and|or) )?(\(*)(\w)(\)*)/g)].map(([, word, opening = "", name = "", closing = ""]) =>
    filter(name, word === "or" ? "or" : "and", opening + closing),
  );

/**
 * The word of the first condition is dropped, since nothing stands before it. A condition has
 * either opening or closing brackets here, never both, because a group of one is written without
 * any.
 */
const write = (group: Group): string =>
  writeGroups(group)
    .map(({ attributeName, joinOp, brackets }, position) => {
      const word = position > 0 ? `${joinOp} ` : "";
      return word + (brackets.startsWith("(") ? brackets + attributeName : attributeName + brackets);
    })
    .join(" ");

const leaves = ({ parts }: Group): SearchFilter[] =>
  parts.flatMap((part) => (isGroup(part) ? leaves(part) : [part]));

const find = (group: Group, name: string): SearchFilter =>
  leaves(group).find(({ attributeName }) => attributeName === name) as SearchFilter;

/** The group that a condition, or the brackets which begin with it, stand in, and where. */
function placeOf(group: Group, name: string): [Group, number] {
  // A group counts as standing where its first condition stands, so in "a and (b or c)" the name
  // "b" gives position 1 of the outer group: the word before the bracket. At position 0 no word
  // comes before, and the search goes on inside. The very first condition of a search has no such
  // place, and asking for it throws.
  const position = group.parts.findIndex(
    (part) => (isGroup(part) ? leaves(part)[0] : part) === find(group, name),
  );
  if (position > 0) return [group, position];
  const inner = group.parts.find(
    (part): part is Group => isGroup(part) && leaves(part).includes(find(group, name)),
  );
  return placeOf(inner as Group, name);
}

// Brackets that never close are closed at the end, and a surplus closing one is ignored: "a or b)
// and c" is read as if it had none, so "and" binds first.
test.each([
  ["a", "a"],
  ["a and (b or c)", "a and (b or c)"],
  ["((a or b) and c) or d", "((a or b) and c) or d"],
  ["a or b and c", "a or (b and c)"],
  ["(a and b) and c", "(a and b) and c"],
  ["(a or b", "a or b"],
  ["a or b) and c", "a or (b and c)"],
])("%s is read as %s", (text, expected) => {
  expect(write(readGroups(filters(text)))).toBe(expected);
});

// Taking "c" out of "((a or b) and c) or d" leaves "(a or b)" alone in its brackets, so its parts
// move up into the outer "or". Changing a word among three or more parts brackets only the two
// beside it; with just two parts the whole group changes its word.
test.each<[string, (root: Group) => Group, string]>([
  ["(a or b) and c", (root) => replacePart(root, find(root, "b"), []), "a and c"],
  ["(a or b or c) and d", (root) => replacePart(root, find(root, "a"), []), "(b or c) and d"],
  ["((a or b) and c) or d", (root) => replacePart(root, find(root, "c"), []), "a or b or d"],
  ["a", (root) => replacePart(root, find(root, "a"), []), ""],
  ["a and b", (root) => narrow(root, filter("c")), "a and b and c"],
  ["a or b", (root) => narrow(root, filter("c")), "(a or b) and c"],
  ["a and b", (root) => changeWord(root, ...placeOf(root, "b")), "a or b"],
  ["a and b and c", (root) => changeWord(root, ...placeOf(root, "b")), "(a or b) and c"],
  ["(a or b) and c and d", (root) => changeWord(root, ...placeOf(root, "c")), "(a or b or c) and d"],
  ["(a or b) and c", (root) => changeWord(root, ...placeOf(root, "c")), "a or b or c"],
  ["(a or b) and c", (root) => changeWord(root, ...placeOf(root, "b")), "a and b and c"],
  ["a and b and c", (root) => addBrackets(root, ...placeOf(root, "b")), "(a and b) and c"],
  ["(a and b) and c", (root) => changeWord(root, ...placeOf(root, "c")), "(a and b) or c"],
  ["a and b", (root) => joinAfter(root, find(root, "a"), filter("c"), "or"), "(a or c) and b"],
  ["(a or b) and c", (root) => joinAfter(root, find(root, "a"), filter("d"), "or"), "(a or d or b) and c"],
])("%s, changed", (text, change, expected) => {
  expect(write(change(readGroups(filters(text))))).toBe(expected);
});

test("brackets that are taken away leave their conditions to the group around them", () => {
  const root = readGroups(filters("(a or b) and c"));
  const [inner] = root.parts as [Part & Group];
  // The old "or" of the second condition doesn't survive, as writeGroups takes each word from the
  // group that the condition now stands in.
  expect(write(replacePart(root, inner, inner.parts))).toBe("a and b and c");
});
