/** Above this many pairs of lines the diff would delay typing, so lines are paired in order. */
const maxPairs = 250_000;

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
  for (const { from, to, line, end } of hunks(old, edited)) {
    const removed = old.slice(from, to);
    const added = edited.slice(line, end);
    for (const [index, text] of added.entries()) {
      const was = removed[index];
      changes.set(start + line + index, was === undefined ? "new" : `was ${withoutName(was, text)}`);
    }
    const rest = removed.slice(added.length);
    if (rest.length === 0) continue;
    const place = Math.min(start + end, after.length - 1);
    const what = rest.length === 1 ? shown(rest[0] ?? "") : `${rest.length} lines`;
    if (!changes.has(place)) changes.set(place, `removed ${what}`);
  }
  return changes;
}

interface Hunk {
  from: number;
  to: number;
  line: number;
  end: number;
}

/** The stretches in which two lists of lines differ, by their longest common subsequence. */
function hunks(old: string[], edited: string[]): Hunk[] {
  if (old.length === 0 && edited.length === 0) return [];
  if (old.length * edited.length > maxPairs)
    return [{ from: 0, to: old.length, line: 0, end: edited.length }];
  const width = edited.length + 1;
  const common = new Uint32Array((old.length + 1) * width);
  const at = (from: number, line: number) => common[from * width + line] ?? 0;
  for (let from = old.length - 1; from >= 0; from--)
    for (let line = edited.length - 1; line >= 0; line--)
      common[from * width + line] =
        old[from] === edited[line]
          ? at(from + 1, line + 1) + 1
          : Math.max(at(from + 1, line), at(from, line + 1));

  const found: Hunk[] = [];
  let from = 0;
  let line = 0;
  while (from < old.length || line < edited.length) {
    const hunk = { from, to: from, line, end: line };
    while (from < old.length || line < edited.length) {
      if (from < old.length && line < edited.length && old[from] === edited[line]) break;
      if (line >= edited.length || (from < old.length && at(from + 1, line) >= at(from, line + 1))) from++;
      else line++;
    }
    found.push({ ...hunk, to: from, end: line });
    while (from < old.length && line < edited.length && old[from] === edited[line]) {
      from++;
      line++;
    }
  }
  return found;
}

const shown = (line: string) => line.trim().replace(/,$/, "");

/** The old line as a note beside the new one; a name that both have isn't repeated. */
function withoutName(was: string, text: string): string {
  const name = /^\s*"(?:[^"\\]|\\.)*"\s*:\s*/.exec(was)?.[0] ?? "";
  return shown(name.trim() && text.trimStart().startsWith(name.trim()) ? was.slice(name.length) : was);
}
