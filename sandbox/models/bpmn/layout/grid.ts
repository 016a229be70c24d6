/** An item's position in the layout grid. */
export interface Cell {
  column: number;
  /** Within its band. */
  row: number;
}

type Links = readonly (readonly [number, number])[];

/**
 * Assigns columns and rows: successors go to the right, and the first successor stays in the same row.
 * Unconnected groups are stacked.
 *
 * @param bands the lane of each step, counted from the top
 * @param links which step leads to which
 */
export function arrangeSteps(bands: readonly number[], links: Links): Cell[] {
  const next = bands.map((): number[] => []);
  for (const [from, to] of links) if (from !== to) next[from]?.push(to);
  const { order, forward } = findOrder(next);
  const columns = bands.map(() => 0);
  const before = bands.map((): number[] => []);
  for (const from of order) {
    for (const to of forward[from] ?? []) {
      columns[to] = Math.max(columns[to] ?? 0, (columns[from] ?? 0) + 1);
      before[to]?.push(from);
    }
  }

  const cells = columns.map((column): Cell => ({ column, row: 0 }));
  const rows = new Rows();
  for (const group of findGroups(order, links)) {
    const firstRows = bands.map((band) => rows.count(band));
    for (const index of group.sort((a, b) => (columns[a] ?? 0) - (columns[b] ?? 0))) {
      const [cell, band = 0] = [cells[index], bands[index]];
      const leader = before[index]?.find((other) => bands[other] === band);
      if (cell)
        rows.take(band, cell, leader === undefined ? (firstRows[index] ?? 0) : (cells[leader]?.row ?? 0));
    }
  }
  return cells;
}

/** Puts notes and data above or below the step that they belong to, whichever side of its lane is nearer. */
export function arrangeNotes(
  steps: readonly Cell[],
  bands: readonly number[],
  hosts: readonly number[],
): Cell[] {
  const counts = new Map<number, number>();
  for (const [index, { row }] of steps.entries()) {
    const band = bands[index] ?? 0;
    counts.set(band, Math.max(counts.get(band) ?? 0, row + 1));
  }
  const rows = new Rows();
  return hosts.map((host) => {
    const { column, row } = steps[host] ?? { column: 0, row: 0 };
    const band = bands[host] ?? 0;
    const count = counts.get(band) ?? 0;
    const cell = { column, row: row < count / 2 ? -1 : count };
    while (!rows.isFree(band, cell)) cell.column++;
    rows.take(band, cell, cell.row);
    return cell;
  });
}

/** Which cells are taken in each band. */
class Rows {
  readonly #taken = new Set<string>();
  readonly #counts = new Map<number, number>();

  count(band: number): number {
    return this.#counts.get(band) ?? 0;
  }

  isFree(band: number, { column, row }: Cell): boolean {
    return !this.#taken.has(`${band} ${column} ${row}`);
  }

  /** The preferred row, or the next free one below it in the column. */
  take(band: number, cell: Cell, row: number): void {
    cell.row = row;
    while (!this.isFree(band, cell)) cell.row++;
    this.#taken.add(`${band} ${cell.column} ${cell.row}`);
    this.#counts.set(band, Math.max(this.count(band), cell.row + 1));
  }
}

/** The connected components, each in the given order. */
function findGroups(order: readonly number[], links: Links): number[][] {
  const groupOf = new Map(order.map((index) => [index, [index]]));
  for (const [from, to] of links) {
    const [a, b] = [groupOf.get(from), groupOf.get(to)];
    if (!a || !b || a === b) continue;
    const [large, small] = a.length < b.length ? [b, a] : [a, b];
    for (const index of small) groupOf.set(index, large);
    large.push(...small);
  }
  const places = new Map(order.map((index, place) => [index, place]));
  const groups = [...new Set(groupOf.values())];
  return groups.map((group) => group.sort((a, b) => (places.get(a) ?? 0) - (places.get(b) ?? 0)));
}

/** A topological order, and the links that lead forward in it. */
function findOrder(next: readonly (readonly number[])[]) {
  const isEntered = next.map(() => false);
  const isOpen = next.map(() => false);
  const forward = next.map((): number[] => []);
  const order: number[] = [];
  const hasEntry = new Set(next.flat());
  // Starts and successors are visited last to first, because the post-order is reversed at the end.
  const starts = [...next.keys()].sort(
    (a, b) => Number(hasEntry.has(a)) - Number(hasEntry.has(b)) || (hasEntry.has(a) ? a - b : b - a),
  );
  for (const start of starts) {
    if (isEntered[start]) continue;
    // Iterative, because recursion would overflow the stack on a long chain.
    const path = [{ at: start, done: 0 }];
    isEntered[start] = true;
    isOpen[start] = true;
    for (let step = path.at(-1); step; step = path.at(-1)) {
      const to = next[step.at]?.at(-1 - step.done++);
      if (to === undefined) {
        isOpen[step.at] = false;
        order.push(step.at);
        path.pop();
      } else if (!isOpen[to]) {
        forward[step.at]?.push(to);
        if (isEntered[to]) continue;
        isEntered[to] = true;
        isOpen[to] = true;
        path.push({ at: to, done: 0 });
      }
    }
  }
  return { order: order.reverse(), forward };
}
