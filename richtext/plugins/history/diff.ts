export interface DiffToken {
  type: "equal" | "add" | "remove";
  /** A tag, a run of white space, or the text between them. */
  value: string;
}

/** The most tokens that are skipped to find the place where both texts go on alike. */
const lookAhead = 3;

/** Compares two HTML texts word by word, in linear time. */
export function diffHtml(oldHtml: string, newHtml: string): DiffToken[] {
  const before = tokenize(oldHtml);
  const after = tokenize(newHtml);
  const diff: DiffToken[] = [];
  const emit = (type: DiffToken["type"], values: string[]) => {
    for (const value of values) if (value !== "") diff.push({ type, value });
  };
  let oldIndex = 0;
  let newIndex = 0;
  const measureChange = (): [removed: number, added: number] => {
    for (let count = 1; count <= lookAhead; count++) {
      if (before[oldIndex + count] === after[newIndex]) return [count, 0];
      if (after[newIndex + count] === before[oldIndex]) return [0, count];
    }
    return [1, 1];
  };
  while (oldIndex < before.length && newIndex < after.length) {
    if (before[oldIndex] === after[newIndex]) {
      emit("equal", after.slice(newIndex, ++newIndex));
      oldIndex++;
      continue;
    }
    const [removed, added] = measureChange();
    emit("remove", before.slice(oldIndex, oldIndex + removed));
    emit("add", after.slice(newIndex, newIndex + added));
    oldIndex += removed;
    newIndex += added;
  }
  emit("remove", before.slice(oldIndex));
  emit("add", after.slice(newIndex));
  return diff;
}

/**
 * The new document with added and removed words and images marked. It takes its elements from the new version only,
 * since tags of both versions wouldn't nest. The result isn't sanitized.
 */
export function renderDiff(diff: DiffToken[]): string {
  return diff.map(renderToken).join("");
}

function renderToken({ type, value }: DiffToken): string {
  if (type === "equal" || /^\s*\n\s*$/.test(value)) return value;
  if (/^<(?!img\b)/.test(value)) return type === "add" ? value : "";
  return `<span class="diff-${type}">${value}</span>`;
}

function tokenize(html: string): string[] {
  return html.split(/(\s+|<[^>]+>)/);
}
