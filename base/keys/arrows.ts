import type { Point } from "#base/matrix";

/** One step in the direction of each arrow key. y grows downward. */
export const arrowSteps: Readonly<Record<string, Point>> = {
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
};

/**
 * The key of an event, with the left and right arrows exchanged where the text runs from right to left: "ArrowRight"
 * always leads to what follows.
 */
export function inlineKey({ key, target }: Pick<KeyboardEvent, "key" | "target">): string {
  const opposite = { ArrowLeft: "ArrowRight", ArrowRight: "ArrowLeft" }[key];
  return opposite && (target as Element).matches(":dir(rtl)") ? opposite : key;
}

/** The step of an arrow key in a list that may run down or across: 1 or -1. Undefined for other keys. */
export function listStep(key: string): number | undefined {
  const step = arrowSteps[key];
  return step && step.x + step.y;
}
