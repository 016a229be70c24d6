import {
  autoUpdate,
  computePosition,
  flip,
  hide,
  type OffsetOptions,
  offset,
  type Placement,
  shift,
  size,
} from "@floating-ui/dom";

export type { OffsetOptions as Gap, Placement };

interface Options {
  /** Pixels between the anchor and the panel. */
  gap?: OffsetOptions;
  onPlaced?(placement: Placement): void;
}

/**
 * Keeps a panel with a fixed position beside its anchor, at the first placement that has room. While the anchor is
 * scrolled out of sight, a panel without the focus is hidden. The panel's styles can use two lengths: `--anchor-width`,
 * and `--room`, the height that is free.
 * @returns stops following the anchor
 */
export function keepBeside(
  anchor: Element,
  panel: HTMLElement,
  [placement, ...fallbackPlacements]: readonly Placement[],
  { gap = 0, onPlaced }: Options = {},
): () => void {
  const margin = { padding: 4 };
  const middleware = [
    offset(gap),
    flip({ fallbackPlacements, crossAxis: fallbackPlacements.length > 1 }),
    shift(margin),
    size({
      ...margin,
      apply({ availableHeight, rects }) {
        panel.style.setProperty("--anchor-width", `${rects.reference.width}px`);
        panel.style.setProperty("--room", `${availableHeight}px`);
      },
    }),
    hide(),
  ];
  let isOver = false;
  const stop = autoUpdate(anchor, panel, async () => {
    const place = await computePosition(anchor, panel, { strategy: "fixed", placement, middleware });
    if (isOver) return;
    const isHidden = place.middlewareData.hide?.referenceHidden && !panel.matches(":focus-within");
    const visibility = isHidden ? "hidden" : "";
    Object.assign(panel.style, { left: `${place.x}px`, top: `${place.y}px`, visibility });
    onPlaced?.(place.placement);
  });
  return () => {
    isOver = true;
    stop();
  };
}
