import { expect, test } from "vitest";
import { layoutColumns } from "./column-layout.ts";

const cells = [
  { id: "name" },
  { id: "type", secondary: true },
  { id: "size", numeric: true },
  { id: "updated", date: true },
  { id: "user", secondary: true },
];

const shownAt = (width: number) => layoutColumns(cells, width).map(({ cell }) => cell.id);

test("a narrow list loses its secondary columns first, then the last ones, never the name", () => {
  expect(shownAt(1054)).toEqual(["name", "type", "size", "updated", "user"]);
  expect(shownAt(610)).toEqual(["name", "type", "size", "updated"]);
  expect(shownAt(600)).toEqual(["name", "size", "updated"]);
  expect(shownAt(400)).toEqual(["name", "size"]);
  expect(shownAt(120)).toEqual(["name"]);
  const kept = layoutColumns(cells, 400, true);
  expect(kept.map(({ cell }) => cell.id)).toEqual(shownAt(1054));
  expect(kept.reduce((sum, { width }) => sum + width, 0)).toBe(720);
});

test("columns fill the width, and a bounded one leaves the rest to the others", () => {
  const columns = layoutColumns([{ id: "name" }, { id: "mime", maxWidth: 100 }, { id: "label" }], 1000);
  expect(columns.map(({ width }) => width)).toEqual([600, 100, 300]);
  const named = layoutColumns([{ id: "name" }, { id: "instance", isName: true }, { id: "user" }], 1000);
  expect(named.map(({ width }) => width)).toEqual([400, 400, 200]);
});
