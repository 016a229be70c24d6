import { autoUpdate, computePosition, flip, type Placement, shift } from "@floating-ui/dom";

/**
 * Keeps a panel with a fixed position beside its anchor, at the first placement that has room.
 * @returns stops following the anchor
 */
export function keepBeside(
  anchor: Element,
  panel: HTMLElement,
  placements: readonly Placement[],
): () => void {
  const [placement, ...fallbackPlacements] = placements;
  const middleware = [
    flip({ fallbackPlacements, crossAxis: fallbackPlacements.length > 1 }),
    shift({ padding: 4 }),
  ];
  return autoUpdate(anchor, panel, async () => {
    const { x, y } = await computePosition(anchor, panel, { strategy: "fixed", placement, middleware });
    Object.assign(panel.style, { left: `${x}px`, top: `${y}px` });
  });
}
