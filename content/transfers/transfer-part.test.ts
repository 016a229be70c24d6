import { expect, test } from "vitest";
import { splitFile, totalProgress } from "./transfer-part.ts";

const megabyte = 1024 * 1024;

test("cuts a file without gaps, and leaves small ones whole", () => {
  const { partSize, lastPartSize, parts } = splitFile(12 * megabyte + 7, 5);
  expect([partSize, lastPartSize]).toEqual([5 * megabyte, 2 * megabyte + 7]);
  expect(parts.map(({ id, start, end }) => [id, start, end])).toEqual([
    [0, 0, 5 * megabyte],
    [1, 5 * megabyte, 10 * megabyte],
    [2, 10 * megabyte, 12 * megabyte + 7],
  ]);
  expect(splitFile(5 * megabyte, 5)).toMatchObject({ partSize: 0, lastPartSize: 5 * megabyte, parts: [] });
  expect(splitFile(10 * megabyte, 5).parts).toHaveLength(2);
});

test("weighs the progress of parts by their size", () => {
  const { parts } = splitFile(6 * megabyte, 4);
  expect(totalProgress(parts.map((part) => ({ ...part, progress: part.id === 0 ? 100 : 0 })))).toBe(66);
});
