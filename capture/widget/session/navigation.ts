/*
 * Turns a request to move among pages or documents into a zero-based index, where steps past
 * either end stay put without an error and a target other than the four named ones needs an index
 * in range.
 */
import type { WidgetError } from "../api/errors.ts";
import type { NavigationTarget } from "../api/host.ts";
import { invalidParameter, missingParameter } from "./messages.ts";

export interface NavigationRequest {
  target: NavigationTarget;
  index?: number | string | null;
}

/** Resolves a request over `count` pages or documents. With an error, `index` is the current one. */
export function _retrieveIndex(
  count: number,
  current: number,
  { target, index }: NavigationRequest,
): { index: number; error?: WidgetError } {
  if (!target) return { index: current, error: missingParameter("target") };
  if (target === "Previous") return { index: current > 0 ? current - 1 : current };
  if (target === "Next") return { index: current < count - 1 ? current + 1 : current };
  if (target === "First") return { index: 0 };
  if (target === "Last") return { index: count - 1 };
  if (index === undefined || index === null) return { index: current, error: missingParameter("index") };
  // Text is cut to its leading integer, so "2.7" gives 2, but the number 2.7 fails the integer
  // check below, as does NaN.
  const number = typeof index === "number" ? index : Number.parseInt(index, 10);
  const isInRange = Number.isInteger(number) && number >= 0 && number < count;
  return isInRange ? { index: number } : { index: current, error: invalidParameter("index", index) };
}
