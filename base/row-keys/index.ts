/**
 * Gives each row of an edited list a key of its own, for rows that have no id. A row that is still the same value keeps
 * its key wherever it moves, and so does an edited one: rows that differ are edited if there are as many as before.
 * Lists must be replaced, not changed in place. Each list on screen needs its own instance.
 */
export class RowKeys<Row> {
  #rows: readonly Row[] = [];
  #keys: readonly number[] = [];
  #last = 0;

  /** The keys of the list's present rows, in their order. */
  of(rows: readonly Row[]): readonly number[] {
    const before = this.#rows;
    const shorter = Math.min(before.length, rows.length);
    // Equal texts can't be told apart by their value, so rows outside the change keep their keys by place.
    let start = 0;
    while (start < shorter && Object.is(before[start], rows[start])) start++;
    let end = 0;
    while (end < shorter - start && Object.is(before.at(-1 - end), rows.at(-1 - end))) end++;

    const keysByRow = new Map<Row, number[]>();
    const free = new Set<number>();
    before.slice(start, before.length - end).forEach((row, index) => {
      const key = this.#keys[start + index] as number;
      free.add(key);
      keysByRow.set(row, [...(keysByRow.get(row) ?? []), key]);
    });
    const kept = rows.slice(start, rows.length - end).map((row) => {
      const key = keysByRow.get(row)?.shift();
      if (key !== undefined) free.delete(key);
      return key;
    });
    const isEdit = free.size === kept.filter((key) => key === undefined).length;
    const editedKeys = isEdit ? [...free] : [];
    const changed = kept.map((key) => key ?? editedKeys.shift() ?? ++this.#last);
    this.#keys = [...this.#keys.slice(0, start), ...changed, ...this.#keys.slice(this.#keys.length - end)];
    this.#rows = rows;
    return this.#keys;
  }

  /** Told before the list without this row comes, it takes the right key away also among rows that are equal. */
  remove(index: number): void {
    this.#rows = this.#rows.toSpliced(index, 1);
    this.#keys = this.#keys.toSpliced(index, 1);
  }
}
