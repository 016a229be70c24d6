/*
 * Checks the chart layout as plain numbers, without a canvas, and the warnings of
 * `validateChartData`. Most cases share a plot of 360 by 180 pixels, so that positions can be
 * worked out by hand. Coordinates are rounded and joined into strings, which keeps the tables
 * short and hides floating-point noise.
 */
import { expect, test, vi } from "vitest";
import { type ChartOptions, validateChartData } from "./chart-model.ts";
import {
  categoryPosition,
  gridLines,
  layOutBars,
  layOutLine,
  layOutRadar,
  layOutScatter,
  layOutSlices,
  lineHeadroom,
  valueAxis,
} from "./geometry.ts";

/** The plot runs from (40, 40) to (400, 220). */
const size = { width: 440, height: 260 };
const pointsOf = (...values: number[]) => values.map((value) => ({ label: "a", value }));
const seriesOf = (...lists: number[][]) => lists.map((values) => ({ name: "", data: pointsOf(...values) }));
const rounded = (...values: number[]) => values.map(Math.round).join(" ");

test("the grid runs from the largest value to 0, and a line keeps a tenth of headroom", () => {
  const axis = { min: 0, max: 20 };
  expect(gridLines(axis, size).map(({ value }) => value)).toEqual([20, 16, 12, 8, 4, 0]);
  // With the headroom, 20 lies 180 / 1.1 = 164 pixels above the bottom at 220, so at 56. The grid
  // line for 20 has to land there too when it gets the same headroom.
  const line = layOutLine([10, 20, 15], axis, size).map(({ x, y }) => rounded(x, y));
  expect(line).toEqual(["40 138", "220 56", "400 97"]);
  expect(gridLines(axis, size, lineHeadroom)[0]?.from.y).toBeCloseTo(56, 0);
  expect(gridLines({ min: 0, max: 3 }, size).map(({ value }) => value)).toEqual([3, 2.4, 1.8, 1.2, 0.6, 0]);
  // One value can't be spread along the categories, and an axis from 0 to 0 has no scale, so both
  // give no points.
  expect([layOutLine([5], axis, size), layOutLine([0, 0], { min: 0, max: 0 }, size)]).toEqual([[], []]);
});

// Two categories make bands of 180. A bar takes 180 / 1.5 = 120 of that, and a group 180 / 1.2 =
// 150, or 75 for each of two series. The second series lacks its second point, which counts as 0
// and gives a bar without length.
test.each<[Partial<ChartOptions>, string[]]>([
  [{}, ["70 130 120 90", "250 40 120 180"]],
  [{ orientation: "horizontal" }, ["40 55 180 60", "40 145 360 60"]],
  [{ mode: "stacked" }, ["70 160 120 60", "70 40 120 120", "250 100 120 120", "250 100 120 0"]],
  [{ mode: "grouped" }, ["55 130 75 90", "130 40 75 180", "235 40 75 180", "310 220 75 0"]],
])("bars with %j", (options, expected) => {
  const bars = layOutBars(seriesOf([10, 20], [20]), { ...size, ...options });
  expect(bars.map(({ x, y, width, height }) => rounded(x, y, width, height))).toEqual(expected);
});

// The axis from -20 to 10 puts 0 at y 100, where both bars meet. Stacked, it runs from -30 to 10
// with 0 at y 85: negative values pile up downwards from there without shortening the positive
// stack.
test.each<[Partial<ChartOptions>, string[]]>([
  [{}, ["70 100 120 120", "250 40 120 60"]],
  [{ orientation: "horizontal" }, ["40 55 240 60", "280 145 120 60"]],
  [{ mode: "stacked" }, ["70 85 120 90", "70 175 120 45", "250 40 120 45", "250 85 120 23"]],
])("bars on both sides of 0 with %j", (options, expected) => {
  const bars = layOutBars(seriesOf([-20, 10], options.mode ? [-10, -5] : []), { ...size, ...options });
  expect(bars.map(({ x, y, width, height }) => rounded(x, y, width, height))).toEqual(expected);
});

test("an axis with negative values begins at the smallest and has a line at 0", () => {
  // Steps of 6 would give a line at -2. As the one nearest to 0, it moves there, to y 100.
  const axis = valueAxis(seriesOf([-20, 10]), size);
  expect(gridLines(axis, size).map(({ value, from }) => [value, Math.round(from.y)])).toEqual([
    [10, 40],
    [4, 76],
    [0, 100],
    [-8, 148],
    [-14, 184],
    [-20, 220],
  ]);
  // With negative values the upper end stays at 0 instead of being raised to 1.
  expect(valueAxis(seriesOf([-10, -5]), size)).toEqual({ min: -10, max: 0 });
  const [points] = layOutScatter(
    [
      {
        name: "",
        data: [
          { x: -1, y: -2 },
          { x: 1, y: 2 },
        ],
      },
    ],
    size,
  );
  expect(points?.map(({ x, y }) => rounded(x, y))).toEqual(["40 220", "400 40"]);
});

test("a horizontal chart has its labels where its bars are", () => {
  const options = { ...size, orientation: "horizontal" } as const;
  expect(gridLines({ min: 0, max: 20 }, options)[0]).toMatchObject({ value: 20, from: { x: 400, y: 220 } });
  // The second of two bands has its middle at 40 + 180 * 0.75 = 175, the same as the horizontal
  // bar from 145 to 205 above.
  expect(categoryPosition(1, 2, "bar", options)).toEqual({ x: 40, y: 175 });
});

test("pies and radars start at 12 o'clock, or at 6 when horizontal; only positive values get a slice", () => {
  // 0 and -5 are dropped, so 30 of 40 takes 270 degrees and 10 takes 90.
  const degrees = (options: ChartOptions) =>
    layOutSlices(pointsOf(30, 0, -5, 10), options).slices.map(({ start, end }) =>
      rounded((start * 180) / Math.PI, (end * 180) / Math.PI),
    );
  expect(degrees(size)).toEqual(["-90 180", "180 270"]);
  expect(degrees({ ...size, orientation: "horizontal" })).toEqual(["90 360", "360 450"]);
  // The radius is 180 / 3 = 60 around (220, 130): 2 reaches the ring, 1 goes halfway, and 0 stays
  // at the center.
  const [corners] = layOutRadar(seriesOf([2, 1, 2, 0]), size).polygons;
  expect(corners?.map(({ x, y }) => rounded(x, y))).toEqual(["220 70", "250 130", "220 190", "220 130"]);
});

test("scattered points follow their axes, also where a coordinate is 0", () => {
  // The first point is 0 in x, y and r, and must not be mistaken for one without coordinates. The
  // largest r gets a radius of 180 / 20 = 9.
  const data = [0, 1, 4].map((x) => ({ x, y: 2 * x, r: x }));
  const place = (options: ChartOptions) =>
    layOutScatter([{ name: "", data }], options)[0]?.map(({ x, y, radius }) => rounded(x, y, radius));
  expect(place(size)).toEqual(["40 220 0", "130 175 2", "400 40 9"]);
  expect(place({ ...size, orientation: "horizontal" })).toEqual(["40 40 0", "130 85 2", "400 220 9"]);
});

test.each<[unknown, string | undefined]>([
  [[{ label: "0", x: 1, y: 1 }], undefined],
  [[], "Data must be a non-empty array"],
  [seriesOf([1], [], []), "Each series must have a non-empty data array"],
  [[null], "Must be an object"],
  [[{ label: "", value: 1 }], "Missing or invalid label"],
  [[{ label: "a", value: 1, x: "1" }], "valid x and y values"],
  [[{ label: "a", x: 1, y: 1, r: Number.NaN }], "valid radius (r) value"],
  [[{ label: "a" }], "Missing or invalid value"],
])("validating %j warns of %s", (data, warning) => {
  // `using` restores the console when the case ends, so that its calls don't count in the next
  // one.
  using warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  expect(validateChartData(data)).toBe(!warning);
  // Expects exactly one warning, or none for valid data.
  expect(warn.mock.calls).toEqual(warning ? [[expect.stringContaining(warning)]] : []);
});
