export interface Range {
  start: number;
  /** The last byte that belongs to it. */
  end: number;
}

/** Reads a Range header of one range. Undefined asks for the whole file, null can't be satisfied. */
export function readRange(header: string | undefined, size: number): Range | null | undefined {
  const [, first = "", last = ""] = /^bytes=(\d*)-(\d*)$/.exec(header ?? "") ?? [];
  if (!first && !last) return undefined;
  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1;
  return start > end ? null : { start, end };
}
