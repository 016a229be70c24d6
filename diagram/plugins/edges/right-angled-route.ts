import type { Point } from "#diagram/core";
import { findDetour } from "./detour.ts";
import { isClear } from "./line-clearance.ts";
import { type RouteEnd, weightOfSides } from "./route-end.ts";
import { findStraightWays } from "./straight-way.ts";
import { nothingAround, type Surroundings } from "./surroundings.ts";

/** Room that routes keep from the source, and from the target with its arrow head. */
const room = { source: 5, target: 20 };

/**
 * The line of an edge that runs level and upright, from aim to aim, with few corners and by the sides that it likes
 * most. It goes around what is in its way. Nothing if the shapes are too close.
 */
export function routeAtRightAngles(
  source: RouteEnd,
  target: RouteEnd,
  around: Surroundings = nothingAround,
): readonly Point[] | undefined {
  const isGood = (line: readonly Point[]) => weightOfSides(source, target, line) > 0 && isClear(line, around);
  const straight = findStraightWays(source, target).find(({ line }) => isGood(line));
  if (straight?.isNatural) return straight.line;
  const usual = usualRoutes(source, target);
  return (
    mostLiked(source, target, usual.filter(isGood)) ??
    straight?.line ??
    findDetour(source, target, around) ??
    mostLiked(source, target, usual)
  );
}

/** Of equal routes the last one is the calmest. */
function mostLiked(source: RouteEnd, target: RouteEnd, routes: readonly (readonly Point[])[]) {
  const weights = routes.map((line) => weightOfSides(source, target, line));
  return routes[weights.lastIndexOf(Math.max(...weights))];
}

/** Straight if that can be; else with one corner, or with two halfway between the shapes. */
function usualRoutes(source: RouteEnd, target: RouteEnd): readonly (readonly Point[])[] {
  const [p, q] = [source.aim, target.aim];
  if (source.bounds.equals(target.bounds)) return [];
  if (Math.abs(p.x - q.x) < 1 || Math.abs(p.y - q.y) < 1) return [[p, q]];
  const [a, b] = [source.bounds.center, target.bounds.center];
  const x = gapMiddle(source, target, "left", "right");
  const y = gapMiddle(source, target, "top", "bottom");
  const [nearSource, nearTarget] = [source.bounds.widen(room.source), target.bounds.widen(room.target)];
  const hasRoom = (first: Point, last = first) => !nearSource.contains(first) && !nearTarget.contains(last);
  const routes: readonly (readonly Point[] | false)[] = [
    hasRoom({ x: b.x, y: a.y }) && [{ x: q.x, y: p.y }],
    hasRoom({ x: a.x, y: b.y }) && [{ x: p.x, y: q.y }],
    hasRoom({ x, y: a.y }, { x, y: b.y }) && [
      { x, y: p.y },
      { x, y: q.y },
    ],
    hasRoom({ x: a.x, y }, { x: b.x, y }) && [
      { x: p.x, y },
      { x: q.x, y },
    ],
  ];
  return routes.filter((corners) => corners !== false).map((corners) => [p, ...corners, q]);
}

function gapMiddle(
  { bounds: a }: RouteEnd,
  { bounds: b }: RouteEnd,
  start: "left" | "top",
  end: "right" | "bottom",
): number {
  const isAhead = a[start] + a[end] < b[start] + b[end];
  return isAhead ? (a[end] + b[start]) / 2 : (b[end] + a[start]) / 2;
}
