/*
 * Gives its children a frame whose width the user changes by dragging a splitter or with the left
 * and right arrow keys. Both ways go through resize, which handles the direction and the limits.
 * The width is local state, so it starts again from the initial value when the pane is mounted
 * anew.
 */
import { type KeyboardEvent, type PointerEvent, type ReactNode, useRef, useState } from "react";
import { isRightToLeft } from "#viewer/services";
import { panelWidths, useIntl } from "#viewer/ui";

/** Pixels for each press of an arrow key. */
const keyStep = 16;

/** A side pane whose inner edge can be dragged. */
export function ResizablePane({ side, children }: { side: "start" | "end"; children: ReactNode }) {
  const { minimum, initial, maximum } = panelWidths;
  const [width, setWidth] = useState(initial);
  // The pointer's place and the width when the drag began. It is a ref because changing it needs
  // no render.
  const dragStart = useRef({ x: 0, width });
  function resize(splitter: Element, from: number, distance: number) {
    // In left-to-right text a start pane grows when the pointer goes right and an end pane when it
    // goes left. Right-to-left text swaps the two.
    const direction = (side === "start") === isRightToLeft(splitter) ? -1 : 1;
    // During a drag the distance counts from the starting width, so a pointer that went past a
    // limit must come back to it before the width changes again.
    setWidth(Math.min(Math.max(from + distance * direction, minimum), maximum));
  }

  function onPointerDown(event: PointerEvent) {
    event.preventDefault();
    // Capture keeps the moves coming to the splitter when the pointer leaves it. The browser
    // releases it when the button goes up, which ends the drag without a handler of its own.
    event.currentTarget.setPointerCapture(event.pointerId);
    dragStart.current = { x: event.clientX, width };
  }

  function onPointerMove({ currentTarget, pointerId, clientX }: PointerEvent) {
    if (currentTarget.hasPointerCapture(pointerId))
      resize(currentTarget, dragStart.current.width, clientX - dragStart.current.x);
  }

  function onKeyDown({ currentTarget, key }: KeyboardEvent) {
    if (key === "ArrowLeft" || key === "ArrowRight")
      resize(currentTarget, width, key === "ArrowLeft" ? -keyStep : keyStep);
  }

  return (
    <div className="qv-ny-side-pane" data-side={side} style={{ width }}>
      {children}
      <hr
        className="qv-ny-splitter"
        tabIndex={0}
        aria-orientation="vertical"
        aria-label={useIntl().formatMessage("ResizablePane.ariaLabel")}
        aria-valuenow={width}
        aria-valuemin={minimum}
        aria-valuemax={maximum}
        onPointerDown={onPointerDown}
        onPointerMove={onPointerMove}
        onKeyDown={onKeyDown}
      />
    </div>
  );
}
