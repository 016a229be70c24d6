import type { Point } from "#diagram/core";
import { findDetour } from "./detour.ts";
import { isClear } from "./line-clearance.ts";
import { noObstacles, type Obstacles } from "./obstacles.ts";
import { gapMiddle, getWeight, type RouteEnd } from "./route-end.ts";
import { findStraightRoutes } from "./straight-routes.ts";

/** Clearance from the source, and from the target with its arrowhead. */
const clearance = { source: 5, target: 20 };

/**
 * An orthogonal route between the reference points, with few corners, by the sides of the highest weight and around
 * obstacles. Undefined if the shapes are too close.
 */
export function routeOrthogonally(
  source: RouteEnd,
  target: RouteEnd,
  obstacles: Obstacles = noObstacles,
): readonly Point[] | undefined {
  const isGood = (line: readonly Point[]) => getWeight(source, target, line) > 0 && isClear(line, obstacles);
  const straight = findStraightRoutes(source, target).find(({ line }) => isGood(line));
  if (straight?.isPreferred) return straight.line;
  const simple = simpleRoutes(source, target);
  return (
    bestRoute(source, target, simple.filter(isGood)) ??
    straight?.line ??
    findDetour(source, target, obstacles) ??
    bestRoute(source, target, simple)
  );
}

/** The highest side weight wins; ties go to the later route. */
function bestRoute(source: RouteEnd, target: RouteEnd, routes: readonly (readonly Point[])[]) {
  const weights = routes.map((line) => getWeight(source, target, line));
  return routes[weights.lastIndexOf(Math.max(...weights))];
}

/** Straight if possible; else with one corner, or with two halfway between the shapes. */
function simpleRoutes(source: RouteEnd, target: RouteEnd): readonly (readonly Point[])[] {
  const [p, q] = [source.aim, target.aim];
  if (source.bounds.equals(target.bounds)) return [];
  if (Math.abs(p.x - q.x) < 1 || Math.abs(p.y - q.y) < 1) return [[p, q]];
  const [a, b] = [source.bounds.center, target.bounds.center];
  const x = gapMiddle(source, target, "left", "right");
  const y = gapMiddle(source, target, "top", "bottom");
  const [nearSource, nearTarget] = [
    source.bounds.widen(clearance.source),
    target.bounds.widen(clearance.target),
  ];
  const hasClearance = (first: Point, last = first) =>
    !nearSource.isIncluded(first) && !nearTarget.isIncluded(last);
  const routes: readonly (readonly Point[] | false)[] = [
    hasClearance({ x: b.x, y: a.y }) && [{ x: q.x, y: p.y }],
    hasClearance({ x: a.x, y: b.y }) && [{ x: p.x, y: q.y }],
    hasClearance({ x, y: a.y }, { x, y: b.y }) && [
      { x, y: p.y },
      { x, y: q.y },
    ],
    hasClearance({ x: a.x, y }, { x: b.x, y }) && [
      { x: p.x, y },
      { x: q.x, y },
    ],
  ];
  return routes.filter((corners) => corners !== false).map((corners) => [p, ...corners, q]);
}
