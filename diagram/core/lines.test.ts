import { expect, test } from "vitest";
import { Bounds } from "./bounds.ts";
import {
  clipLineOnRect,
  distancePointLinie,
  getInverseMatrix,
  getOrthogonalIdentityVector,
  getTranslatedPoint,
  pointIsLeftOfLine,
} from "./lines.ts";

const point = (x: number, y: number) => ({ x, y });

test.each([
  ["inside", point(2, 2), point(8, 6), { a: point(2, 2), b: point(8, 6) }],
  ["across", point(-10, 5), point(20, 5), { a: point(0, 5), b: point(10, 5) }],
  ["sloping into it", point(5, 5), point(15, 25), { a: point(5, 5), b: point(7.5, 10) }],
  ["at a corner", point(-5, 5), point(5, -5), { a: point(0, 0), b: point(0, 0) }],
  ["beside it", point(-5, -5), point(-5, 20), undefined],
  ["past a corner", point(-5, 4), point(4, -5), undefined],
])("a rectangle clips a line %s", (_, a, b, expected) => {
  expect(clipLineOnRect(a, b, new Bounds(0, 0, 10, 10))).toEqual(expected);
});

test("a point lies beside a line, at a distance", () => {
  const line = [point(0, 0), point(10, 0)] as const;
  expect(distancePointLinie(...line, point(4, 3))).toBe(3);
  expect(distancePointLinie(...line, point(14, 3))).toBe(3);
  expect(distancePointLinie(...line, point(14, 3), true)).toBeUndefined();
  expect(pointIsLeftOfLine(...line, point(4, 3))).toBe(true);
  expect(getOrthogonalIdentityVector(point(0, 0), point(0, 5))).toEqual(point(1, -0));
});

test("a matrix maps a point, and its inverse maps it back", () => {
  const matrix = { a: 2, b: 1, c: -2, d: 3, e: 10, f: 20 };
  const mapped = getTranslatedPoint(point(3, 4), matrix);
  expect(mapped).toEqual(point(8, 35));
  expect(getTranslatedPoint(mapped, getInverseMatrix(matrix))).toEqual(point(3, 4));
});
