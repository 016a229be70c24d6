/*
 * Checks merging, safe member access, equality and shape tests through the combined FormsUtils
 * export. The merge table gives each case a target, a source, options and the expected result, and
 * one shared body also proves that the inputs stay unchanged. The later tests cover reserved
 * names, excluded members and the borders between null, arrays and objects.
 */
import { expect, test } from "vitest";
import * as FormsUtils from "./forms-utils.ts";

const { getNestedProperty, isEqualArrays, isEqualObjects, isValidArrayOf, mergeObjects } = FormsUtils;
/**
 * An element without a path never matches, which is why the merged list in the keyed case holds v:
 * 0 twice.
 */
const byPath = { mergeArrays: [{ property: "refs", uniqueKeys: ["path"] }] };

test.each<[string, object, object, FormsUtils.MergeOptions, object]>([
  [
    "deeply, source first",
    { a: 1, b: { c: 1, d: 2 } },
    { b: { c: 3 }, e: 4 },
    {},
    { b: { c: 3, d: 2 }, e: 4, a: 1 },
  ],
  [
    "arrays and objects over each other",
    { a: [1], b: { c: 1 } },
    { a: { x: 1 }, b: [2] },
    {},
    { a: { x: 1 }, b: [2] },
  ],
  ["united lists", { r: ["a", "b"] }, { r: ["b", "c"] }, { mergeArrays: ["r"] }, { r: ["a", "b", "c"] }],
  [
    "null and scalars into lists",
    { r: [1], s: 1 },
    { r: null, s: [2] },
    { mergeArrays: ["r", "s"] },
    { r: [1], s: [1, 2] },
  ],
  [
    "elements by their keys",
    { refs: [{ path: "x", v: 1 }, { v: 0 }] },
    { refs: [{ path: "x", v: 2 }, { v: 0 }] },
    byPath,
    { refs: [{ path: "x", v: 2 }, { v: 0 }, { v: 0 }] },
  ],
  [
    "without excluded members",
    { title: 1 },
    { title: 2, p: { title: 2, x: 2 } },
    { excludeRootKeys: ["title"], excludeKeys: ["x"] },
    { p: { title: 2 }, title: 1 },
  ],
])("merges %s", (_, target, source, options, merged) => {
  const before = JSON.stringify([target, source]);
  // Compared as JSON text because member order counts: the source's members must come first, which
  // toEqual would not notice.
  expect(JSON.stringify(mergeObjects(target, source, options))).toBe(JSON.stringify(merged));
  expect(JSON.stringify([target, source])).toBe(before);
});

test("reserved names are neither merged nor read", () => {
  // JSON.parse creates __proto__ as an own member, while an object literal would set the prototype
  // instead.
  const merged = mergeObjects({ constructor: 1 }, JSON.parse('{"__proto__":{"admin":true},"toString":1}'));
  expect(Object.keys(merged)).toEqual([]);
  expect("admin" in merged).toBe(false);
  expect(getNestedProperty({ a: {} }, "a.constructor")).toBeUndefined();
  expect(getNestedProperty({ a: [{ b: null }] }, "a.0.b")).toBeNull();
});

test("equality ignores member order and excluded values, but counts excluded members", () => {
  const options = { excludeKeys: ["$id"] };
  expect(
    isEqualObjects({ $id: "a", x: [{ y: 1 }] }, { x: [{ y: 1 }], $id: "b", z: undefined }, options),
  ).toBe(true);
  // The values of $id may differ, but its presence on one side only makes the objects unequal.
  expect(isEqualObjects({ $id: "a", x: 1 }, { x: 1 }, options)).toBe(false);
  expect([
    isEqualArrays(undefined, undefined),
    isEqualArrays(null, null),
    isEqualArrays([1, 2], [2, 1]),
  ]).toEqual([true, false, false]);
});

test("shape tests tell null and arrays from objects", () => {
  // The empty list passes, as it has no element of the wrong shape.
  expect([[null], [[]], [{}], []].map((list) => isValidArrayOf(list, "object"))).toEqual([
    false,
    false,
    true,
    true,
  ]);
  expect(["null", "", "{a:1}", 1].map(FormsUtils.isValidStringifiedJson)).toEqual([
    true,
    false,
    false,
    false,
  ]);
});
