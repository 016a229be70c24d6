/*
 * Checks the grid layout functions by comparing pictures as strings: `parse` turns a text picture
 * into placements, the function under test rearranges them, and `draw` turns the result back into
 * a picture. Small tables pin down single rules of displacing, dropping, wrapping and searching. A
 * seeded random run then feeds each result into the next gesture and checks only what has to hold
 * after any of them: the same ids, nothing outside the grid and no overlap.
 */
import { expect, test } from "vitest";
import {
  arrange,
  countRows,
  type GridLayout,
  getBounds,
  getGridReferenceOnFirstFreePosition,
  getResizeGridShadow,
  isInsideGrid,
  keepControlWithinBoundariesOfParent,
  overlaps,
  type Placement,
  placeBlock,
  rearrangeControls,
  resizeIntoFreeSpace,
  shift,
} from "./index.ts";

/** Reads a picture such as "aab/..b": rows between slashes, a letter for each covered cell. */
function parse(picture: string): GridLayout {
  const rows = picture.split("/");
  // The `End` fields hold spans and not end lines, so a single cell has 1 in both. The two cells
  // of `a` in "aab" merge below into column 1 with a span of 2.
  const cells = rows.flatMap((row, y) =>
    [...row].map((id, x) => ({
      id,
      gridRowStart: y + 1,
      gridColumnStart: x + 1,
      gridRowEnd: 1,
      gridColumnEnd: 1,
    })),
  );
  // Ids come in the order in which the picture first shows them, row by row. Tests that take
  // placements by index rely on it.
  const ids = [...new Set(picture.replace(/[./]/g, ""))];
  const placements = ids.map((id) => ({ id, ...getBounds(cells.filter((cell) => cell.id === id)) }));
  return { columns: rows[0]?.length ?? 0, placements };
}

/** A cell that two controls cover shows as "!". */
function draw(placements: readonly Placement[], columns: number): string {
  const cell = (gridRowStart: number, gridColumnStart: number) => {
    const found = placements.filter((control) =>
      overlaps(control, { gridRowStart, gridColumnStart, gridRowEnd: 1, gridColumnEnd: 1 }),
    );
    // No expected picture contains "!", so an overlap fails the comparison.
    return found.length > 1 ? "!" : (found[0]?.id ?? ".");
  };
  return Array.from({ length: countRows(placements) }, (_, y) =>
    Array.from({ length: columns }, (_, x) => cell(y + 1, x + 1)).join(""),
  ).join("/");
}

test.each([
  ["a free area moves nothing", "xa/..", "../x.", ".a/x."],
  ["a new control pushes the occupant below", "ab/cd", "x.", "xb/ad/c."],
  ["a push down widens its band", "aa./.bb/..c/d..", "x..", "x../aa./.bb/..c/d.."],
  ["a tall occupant ends up wholly below", "a/a/b", "./x", "./x/a/a/b"],
  ["moving down swaps with the control below", "a/x/b/c", "././x", "a/b/x/c"],
  ["moving up swaps with the control above", "a/x/b", "x", "x/a/b"],
  ["moving down lifts the whole band", "x/a/b", "././x", "a/b/x"],
  ["without room above, the band goes down", "a/x/b/c", "./././x", "a/./b/x/c"],
  ["a control that the shadow hasn't passed goes down", "x/a/a", "./x", "./x/a/a"],
  ["moving right slides controls left", "xab.", "..x.", "abx."],
  ["moving left slides controls right", ".abx", ".x..", ".xab"],
  ["without room at the side, controls go down", "axbc", "...x", "a.bx/...c"],
  ["a selection passes controls between its own", "xay/...", ".../x.y", ".a./x.y"],
])("%s", (_name, before, target, after) => {
  const layout = parse(before);
  const targets = parse(target).placements;
  // Letters that `before` has too are a move, and bring their old bounds as `previous`. A letter
  // that only the target has is a new control, without `previous`: for "ab/cd" and "x.", a goes
  // down to row 2 and c to row 3, while b and d stay.
  const moved = layout.placements.filter(({ id }) => target.includes(id));
  const previous = moved.length > 0 ? getBounds(moved) : undefined;
  expect(draw(arrange(layout, { targets, previous }), layout.columns)).toBe(after);
});

test("a resize by pointer displaces, and one by keyboard stops at an obstacle", () => {
  const layout = parse("xa../y...");
  const [wideX, wideY] = parse("xx../yy..").placements as [Placement, Placement];
  const gesture = { targets: [wideX], previous: layout.placements[0], resize: true };
  expect(draw(arrange(layout, gesture), 4)).toBe("xx../.a../y...");
  // Here `a` blocks x, which stays one column wide, while y grows to two in the same call.
  expect(draw(resizeIntoFreeSpace(layout, [wideX, wideY]), 4)).toBe("xa../yy..");
});

test.each([
  ["keeps its arrangement", "a.b", 4, "..../.a.b"],
  ["moves left to end on the last column", "abb", 3, ".../abb"],
  ["wraps in a narrower grid", "abcc/d...", 2, "../ab/d./cc"],
  ["gets no wider than the grid", "aaa", 2, "../aa"],
])("a dropped block %s", (_name, block, columns, after) => {
  // The block is aimed at column 2, but "abb" needs all three columns and so starts at column 1.
  const placed = placeBlock(parse(block).placements, { gridRowStart: 2, gridColumnStart: 2 }, columns);
  expect(draw(placed, columns)).toBe(after);
});

test.each([
  ["a.../.b..", 2, "a./.b"],
  ["abcd/eeee", 3, "abc/d../eee"],
  ["abc/ab.", 2, "ab/ab/c."],
])("%s in %i columns", (before, columns, after) => {
  // Only `columns` is replaced, so placements may stick out of the narrower grid. With "abcd/eeee"
  // in 3 columns, d wraps to a row of its own and e shrinks to three cells.
  expect(draw(rearrangeControls({ ...parse(before), columns }), columns)).toBe(after);
});

test("the search for a free place goes right, then down", () => {
  const start = { gridRowStart: 1, gridColumnStart: 4, gridRowEnd: 1, gridColumnEnd: 2 };
  // The grid has 4 columns, so two cells don't fit at column 4. In row 2, b takes column 1, which
  // leaves columns 2 and 3. The free pair in row 1 lies before the start and isn't taken.
  expect(getGridReferenceOnFirstFreePosition(parse("..a./b..."), start)).toEqual(shift(start, 1, -2));
});

test.each([1, 2, 3, 4, 5])("300 random gestures leave no overlap and lose nothing (seed %i)", (seed) => {
  let state = seed;
  const random = (count: number) => {
    // The product stays below 2^53 and is exact, so a seed replays the same gestures. A seed of 0
    // would stay 0.
    state = (state * 48271) % 2147483647;
    return 1 + (state % count);
  };
  let layout: GridLayout = { columns: 6, placements: [] };
  const ids = new Set<string>();
  for (let step = 0; step < 300; step++) {
    let { columns, placements } = layout;
    const cell = { gridRowStart: random(8), gridColumnStart: random(columns) };
    const size = { gridRowEnd: random(3), gridColumnEnd: random(3) };
    // The index can equal the length, which yields nothing, so none to three controls are picked.
    // The set drops repeats.
    const picked = [...new Set([1, 2, 3].flatMap(() => placements[random(placements.length + 1) - 1] ?? []))];
    const [first] = picked;
    const kind = first ? random(8) : 1;
    if (!first || kind <= 2) {
      // Kind 1 adds one new control, kind 2 copies the picked ones under new ids.
      const added = (kind === 1 ? [{ ...cell, ...size }] : picked).map((area, n) => ({
        ...area,
        id: `${step}-${n}`,
      }));
      for (const { id } of added) ids.add(id);
      placements = arrange(layout, { targets: placeBlock(added, cell, columns) });
    } else if (kind <= 4) {
      const moved = kind === 3 ? picked : [first];
      placements = arrange(layout, { targets: placeBlock(moved, cell, columns), previous: getBounds(moved) });
    } else if (kind === 5) {
      // The random span may reach past the last column, so the control is fitted into the grid
      // before `arrange` gets it.
      const targets = [keepControlWithinBoundariesOfParent({ ...first, ...size }, columns)];
      placements = arrange(layout, { targets, previous: first, resize: true });
    } else if (kind === 6) {
      placements = resizeIntoFreeSpace(
        layout,
        picked.map((control) => ({ ...control, ...size })),
      );
    } else if (kind === 7) {
      for (const { id } of picked) ids.delete(id);
      placements = placements.filter(({ id }) => ids.has(id));
    } else {
      columns = 2 + random(5);
      placements = rearrangeControls({ columns, placements });
    }
    layout = { columns, placements };
    // Comparing sorted lists catches a duplicated control as well as a lost one.
    expect(placements.map(({ id }) => id).sort()).toEqual([...ids].sort());
    const misplaced = placements.filter(
      (a) => !isInsideGrid(a, columns) || placements.some((b) => a !== b && overlaps(a, b)),
    );
    expect(misplaced, `step ${step}`).toEqual([]);
  }
});

test("the shadow of a resize takes the rows of a control that starts above it", () => {
  const reference = { gridRowStart: 2, gridColumnStart: 1, gridRowEnd: 1, gridColumnEnd: 2 };
  expect(getResizeGridShadow(parse(".a/.a/.a").placements, reference)).toEqual({
    ...reference,
    gridRowStart: 1,
    gridRowEnd: 3,
  });
});
