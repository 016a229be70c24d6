import type { Edit, Node } from "#diagram/shapes";

const key = "diagram-showcaption";

/** Models may hold the value as text. */
export const showsCaption = (lane: Node): boolean => `${lane.property(key)}` !== "false";

/** A lane without a name that has its pool to itself doesn't show, so that the pool looks undivided. */
export function showCaptions(edit: Edit, lanes: readonly Node[]): void {
  for (const lane of lanes) {
    const shows = lanes.length > 1 || `${lane.property("diagram-name") ?? ""}`.trim() !== "";
    if (showsCaption(lane) !== shows) edit.setProperty(lane, key, shows);
  }
}
