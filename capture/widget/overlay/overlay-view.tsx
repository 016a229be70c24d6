/*
 * Draws the overlay's state over the page image and turns the DOM events on that surface into
 * calls on the picking objects. Pointer and wheel events become records with a window and an image
 * position for `pointer`; a change in the overlay's store then renders this view again. Rectangles
 * go the other way: those announced in image coordinates are converted to the window for
 * `onFieldPositionChange`. The popups stand beside the surface, not in it, so events in them don't
 * bubble to its handlers.
 */
import { createElement, memo, type PointerEvent, useEffect, useLayoutEffect, useRef } from "react";
import { useStore } from "zustand";
import type { Rectangle } from "../api/input.ts";
import { _getDisplayRect, _getNaturalXYCoordinates, percentOfImage, type Size } from "../page/coordinates.ts";
import type { OverlayHighlight } from "./highlights.ts";
import type { KeyboardPicking } from "./keyboard-picking.ts";
import type { ZROCROverlayComponent } from "./ocr-overlay.ts";
import type { PointerPicking, PointerRecord } from "./pointer-picking.ts";
import { HighlightTooltip, OverlayContextMenu } from "./popups.tsx";

export interface Picking {
  overlay: ZROCROverlayComponent;
  pointer: PointerPicking;
  keyboard: KeyboardPicking;
}

export interface OverlayViewProps {
  elemId: string;
  picking: Picking;
  naturalImageDimensions: Size;
  /** With a rectangle of the window that should be scrolled into view. */
  onFieldPositionChange(rectangle: Rectangle): void;
  resetUIFocus(): void;
}

/** Covers the page image exactly. */
export function OverlayView(props: OverlayViewProps) {
  const { elemId, picking, naturalImageDimensions: natural, onFieldPositionChange, resetUIFocus } = props;
  const { overlay, pointer } = picking;
  const state = useStore(overlay.store);
  const { highlights, candidateHighlights, rubberBand, tooltip, contextMenu, rowBorder, columnBorder } =
    state;
  const surface = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    const unsubscribe = overlay.fieldPositionChange.subscribe((rectangle) => {
      if (surface.current)
        onFieldPositionChange(_getDisplayRect(rectangle, surface.current.getBoundingClientRect(), natural));
    });
    // The overlay's constructor announces its first selection before this view can subscribe, so
    // it is announced once more here, after the subscription. A new `natural` or callback from the
    // parent runs the effect again and brings the selection back into view.
    overlay.revealSelection();
    return unsubscribe;
  }, [overlay, natural, onFieldPositionChange]);

  // React's wheel listeners are passive, so they couldn't keep the page from scrolling.
  useEffect(() => {
    // Kept for the cleanup, when the ref may already be null.
    const element = surface.current;
    const onWheel = (event: WheelEvent) => {
      if (!element || !pointer.onMouseWheel(toRecord(event, element, natural), event.deltaY)) return;
      event.preventDefault();
      event.stopPropagation();
    };
    element?.addEventListener("wheel", onWheel, { passive: false });
    return () => element?.removeEventListener("wheel", onWheel);
  }, [pointer, natural]);

  const forward = (type: PointerRecord["type"]) => (event: PointerEvent<HTMLElement>) => {
    // A move without a change of buttons has the button -1, so a test for anything but 0 would
    // drop it. Further fingers of a touch aren't primary and are ignored.
    if (event.button > 0 || !event.isPrimary) return;
    // The capture keeps moves and the release coming when a drag leaves the surface. An event
    // dispatched by a script has no active pointer, and `setPointerCapture` would throw for its
    // id.
    if (type === "mousedown" && event.nativeEvent.isTrusted)
      event.currentTarget.setPointerCapture(event.pointerId);
    pointer.processMouseEvents({ type, ...toRecord(event, event.currentTarget, natural) });
  };
  // In window coordinates. The tooltip's own rectangle goes first, then the selected value or
  // empty cell.
  const getFallbackPoint = () => {
    const imageBox = surface.current?.getBoundingClientRect() ?? new DOMRect();
    const anchor = tooltip?.ocrRect ?? overlay.selectedArea;
    if (!anchor) {
      // With nothing to stand under, the popup goes into the corner of the surrounding zoom
      // container, or of the image if there is no such ancestor.
      const view =
        surface.current?.closest(".zr-pageview-zoom-container")?.getBoundingClientRect() ?? imageBox;
      return { x: view.left + gap, y: view.top + gap };
    }
    const { left, top, height } = _getDisplayRect(anchor, imageBox, natural);
    // A box shown at left 100 and top 40 with a height of 20 gives the point 100, 68.
    return { x: left, y: top + height + gap };
  };
  const popup = { overlay, getFallbackPoint, resetUIFocus };
  // Needs only the image's natural size, so nothing has to be measured to draw a box.
  const box = (className: string, rectangle: Rectangle) => (
    <div className={className} style={percentOfImage(rectangle, natural)} />
  );
  const boxId = `${elemId}-ocr-overlay-highlight`;

  // As separate arguments the children need no keys, and an absent popup leaves its place empty.
  return createElement(
    "zr-ocr-overlay",
    null,
    // biome-ignore lint/a11y/noStaticElementInteractions: the page view around it takes the keyboard.
    <div
      ref={surface}
      id={`${elemId}-overlay-context-menu`}
      className={overlay.selected?.canPick ? "zr-overlay-surface zr-picking" : "zr-overlay-surface"}
      onPointerDown={forward("mousedown")}
      onPointerMove={forward("mousemove")}
      onPointerUp={forward("mouseup")}
      onPointerLeave={forward("mouseleave")}
      onPointerCancel={forward("mouseleave")}
      // The editor would lose the focus, and with it what was typed.
      onMouseDown={(event) => state.editMode && event.preventDefault()}
      onContextMenu={(event) => {
        if (overlay.showContextMenu({ x: event.clientX, y: event.clientY })) return;
        event.preventDefault();
        event.stopPropagation();
      }}
    >
      <Highlights {...{ boxId, natural, highlights }} firstIndex={0} />
      <Highlights {...{ boxId, natural }} highlights={candidateHighlights} firstIndex={highlights.length} />
      {rubberBand && box("zr-rubber-band", rubberBand)}
      {columnBorder &&
        box("zr-column-band", {
          ...natural,
          top: 0,
          left: columnBorder[0],
          width: columnBorder[1] - columnBorder[0],
        })}
      {rowBorder &&
        box("zr-row-band", { ...natural, left: 0, top: rowBorder[0], height: rowBorder[1] - rowBorder[0] })}
    </div>,
    tooltip && !contextMenu && <HighlightTooltip {...popup} tooltip={tooltip} editMode={state.editMode} />,
    contextMenu && <OverlayContextMenu {...popup} {...contextMenu} elemId={`${elemId}-ocr-overlay`} />,
  );
}

/** Between a box and what pops up under it. */
const gap = 8;

/**
 * The surface is measured anew for each event, since scrolling or zooming may have moved it since
 * the last one.
 */
const toRecord = (event: MouseEvent | PointerEvent, surface: Element, natural: Size) => ({
  pointer: { x: event.clientX, y: event.clientY },
  point: _getNaturalXYCoordinates(event, surface.getBoundingClientRect(), natural),
  shiftKey: event.shiftKey,
  altKey: event.altKey,
});

/**
 * `memo` compares these by identity. It works because a preview replaces `candidateHighlights` but
 * leaves the `highlights` array in the store as it is.
 */
interface HighlightsProps {
  boxId: string;
  natural: Size;
  highlights: readonly OverlayHighlight[];
  /**
   * Keeps the ids of the two lists apart: after three page boxes, the first candidate's id ends in
   * 3.
   */
  firstIndex: number;
}

/** Memoized, so that a move of the pointer doesn't render the page's other boxes again. */
const Highlights = memo(({ boxId, natural, highlights, firstIndex }: HighlightsProps) => (
  <div>
    {highlights.map(({ ocrRect, colorCode, businessEntityType, businessEntityIndex }, index) => {
      const id = `${boxId}-${firstIndex + index}`;
      return (
        <div
          key={id}
          id={id}
          className={`zr-highlight zr-highlight-${colorCode}`}
          style={percentOfImage(ocrRect, natural)}
          {...{ entitytype: businessEntityType, entityindex: businessEntityIndex }}
        />
      );
    })}
  </div>
));
