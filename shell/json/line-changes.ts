import { diffArrays } from "diff";

/** With more changed lines the diff would delay typing, so lines are paired in order. */
const maxEditLength = 500;

/** What edited lines were before, by line number: a text such as 'was 12', "new", or what was removed there. */
export function changedLines(before: readonly string[], after: readonly string[]): Map<number, string> {
  let start = 0;
  while (start < before.length && start < after.length && before[start] === after[start]) start++;
  let tail = 0;
  while (
    tail < Math.min(before.length, after.length) - start &&
    before[before.length - 1 - tail] === after[after.length - 1 - tail]
  )
    tail++;

  const changes = new Map<number, string>();
  const old = before.slice(start, before.length - tail);
  const edited = after.slice(start, after.length - tail);
  for (const { line, removed, added } of hunks(old, edited)) {
    for (const [index, text] of added.entries()) {
      const was = removed[index];
      changes.set(start + line + index, was === undefined ? "new" : `was ${withoutName(was, text)}`);
    }
    const rest = removed.slice(added.length);
    if (rest.length === 0) continue;
    const place = Math.min(start + line + added.length, after.length - 1);
    const what = rest.length === 1 ? shown(rest[0] ?? "") : `${rest.length} lines`;
    if (!changes.has(place)) changes.set(place, `removed ${what}`);
  }
  return changes;
}

/** Lines that others have replaced, at their place in the edited text. */
interface Hunk {
  line: number;
  removed: string[];
  added: string[];
}

function hunks(old: string[], edited: string[]): Hunk[] {
  const parts = diffArrays(old, edited, { maxEditLength });
  if (!parts) return [{ line: 0, removed: old, added: edited }];
  const found: Hunk[] = [];
  let line = 0;
  let removed: string[] = [];
  for (const part of parts) {
    if (part.removed) removed = part.value;
    else {
      if (part.added || removed.length > 0)
        found.push({ line, removed, added: part.added ? part.value : [] });
      removed = [];
      line += part.value.length;
    }
  }
  if (removed.length > 0) found.push({ line, removed, added: [] });
  return found;
}

const shown = (line: string) => line.trim().replace(/,$/, "");

/** The old line as a note beside the new one; a name that both have isn't repeated. */
function withoutName(was: string, text: string): string {
  const name = /^\s*"(?:[^"\\]|\\.)*"\s*:\s*/.exec(was)?.[0] ?? "";
  return shown(name.trim() && text.trimStart().startsWith(name.trim()) ? was.slice(name.length) : was);
}
