import { type Group, isGroup } from "./groups.ts";
import type { SearchFilter } from "./search-config.ts";

/** A condition in the list of all, with its word and the brackets that it stands in. */
export interface Line {
  filter: SearchFilter;
  group: Group;
  position: number;
  /** Where the word before the condition stands; none before the first. */
  word: { group: Group; position: number } | null;
  /** The brackets around it, from the outside: whether each opens or closes here. */
  brackets: readonly { opens: boolean; closes: boolean }[];
}

/** The conditions of a group and of those in it, one under the other. */
export const linesOf = (group: Group, before: Line["word"] = null): Line[] =>
  group.parts.flatMap((part, position): Line[] => {
    const word = position === 0 ? before : { group, position };
    if (!isGroup(part)) return [{ filter: part, group, position, word, brackets: [] }];
    const inner = linesOf(part, word);
    return inner.map((line, place) => ({
      ...line,
      brackets: [{ opens: place === 0, closes: place === inner.length - 1 }, ...line.brackets],
    }));
  });
