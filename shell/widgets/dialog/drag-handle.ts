import type { PointerEvent } from "react";

/** Props for the title bar by which a dialog is dragged. The point that was grabbed stays in the window. */
export const dragHandle = {
  style: { cursor: "move", touchAction: "none", userSelect: "none" } as const,
  onPointerDown({
    currentTarget: bar,
    target,
    pointerId,
    button,
    clientX,
    clientY,
  }: PointerEvent<HTMLElement>) {
    const dialog = bar.closest<HTMLElement>("[role=dialog]");
    if (!dialog || button !== 0 || (target as Element).closest("button")) return;
    const [left = 0, top = 0] = dialog.style.translate.split(" ").map((part) => Number.parseFloat(part) || 0);
    const within = (position: number, size: number) => Math.min(Math.max(position, 0), size);
    bar.setPointerCapture(pointerId);
    bar.onpointermove = ({ x, y }) => {
      dialog.style.translate = `${left + within(x, innerWidth) - clientX}px ${top + within(y, innerHeight) - clientY}px`;
    };
    bar.onlostpointercapture = () => {
      bar.onpointermove = null;
    };
  },
};
