import type { ConnectionRuleJson } from "./format.ts";

/**
 * Whether the places of two shapes allow an edge between them. Each place is the shape, then its containers from
 * the inside out.
 */
export function reachesAllowed<Shape>(
  { within, across }: Pick<ConnectionRuleJson, "within" | "across">,
  source: Shape[],
  target: Shape[],
  hasRole: (shape: Shape, role: string) => boolean,
): boolean {
  const nearest = (place: Shape[], role: string) => place.find((shape) => hasRole(shape, role));
  if (within && nearest(source.slice(1), within) !== nearest(target.slice(1), within)) return false;
  return !across || nearest(source, across) !== nearest(target, across);
}
