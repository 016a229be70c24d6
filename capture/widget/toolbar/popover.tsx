import { createElement, type ReactNode, useEffect, useLayoutEffect, useRef } from "react";
import { takeEscape } from "#base/layers";
import { log } from "../services.ts";
import { type PopoverOrientation, type PopoverPosition, placePopover } from "./popover-position.ts";

export interface PopoverProps {
  elemId: string;
  /** The id of the element that it points at. */
  anchorId: string;
  /** The id of the button that opened it, and gets the focus back. By default the anchor's. */
  openerId?: string;
  /** With any type but "None" it has a header. */
  type?: string;
  header?: string;
  fixedPos?: PopoverPosition;
  orient?: PopoverOrientation;
  closeOnEscapeClick?: boolean;
  closeOnBackdropClick?: boolean;
  onClosed(): void;
  children: ReactNode;
}

/** Open for as long as it is rendered. Its first input gets the focus. */
export function ZRPopoverComponent(props: PopoverProps) {
  const {
    elemId,
    anchorId,
    openerId = anchorId,
    type = "None",
    fixedPos,
    orient,
    closeOnEscapeClick,
    closeOnBackdropClick,
    onClosed,
  } = props;
  const frame = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    const element = frame.current;
    const _positionPopover = () => {
      const anchor = findInWidget(element, anchorId)?.getBoundingClientRect();
      const context = "ZRPopoverComponent._positionPopover";
      if (!anchor) log.error("Cannot find the anchor for positioning the popover control.", context);
      if (!anchor || !element) return;
      showAt(element, (size) => {
        const place = placePopover(
          anchor,
          size,
          { width: innerWidth, height: innerHeight },
          { fixedPos, orient },
        );
        log.trace(fixedPos ? `fixedPos = ${fixedPos}` : `pos = ${place.side ?? 0}`, context);
        element.className = `zr-floating zr-popover-fadein zr-popover-${place.side ?? 0}-${type}`;
        return place;
      });
    };
    _positionPopover();
    element?.querySelector("input")?.focus();
    addEventListener("resize", _positionPopover, true);
    return () => removeEventListener("resize", _positionPopover, true);
  }, [anchorId, fixedPos, orient, type]);

  useEffect(() => {
    const listening = new AbortController();
    const options = { signal: listening.signal, capture: true };
    const onEscape = (event: KeyboardEvent) => {
      if (!takeEscape(event)) return;
      findInWidget(frame.current, openerId)?.focus();
      onClosed();
    };
    const onClick = (event: MouseEvent) => {
      const own = [frame.current, findInWidget(frame.current, openerId)];
      if (!own.some((element) => element && event.composedPath().includes(element))) onClosed();
    };
    if (closeOnEscapeClick) document.addEventListener("keydown", onEscape, options);
    if (closeOnBackdropClick) document.addEventListener("click", onClick, options);
    return () => listening.abort();
  }, [openerId, closeOnEscapeClick, closeOnBackdropClick, onClosed]);

  return createElement(
    "zr-popover",
    null,
    <div ref={frame} id={`${elemId}-popover-button-type-${type}`} popover="manual">
      {type !== "None" && <header>{props.header}</header>}
      {props.children}
    </div>,
  );
}

/** All widgets on a page use the same ids, so only the widget around `from` is searched. */
export const findInWidget = (from: Element | null, id: string) =>
  from?.closest(".zr-widget")?.querySelector<HTMLElement>(`#${CSS.escape(id)}`);

/** Shows an element with `popover="manual"` in the top layer, where no ancestor can clip or displace it. */
export function showAt(element: HTMLElement, place: (size: DOMRect) => { left: number; top: number }): void {
  if (!element.matches(":popover-open")) element.showPopover();
  const { left, top } = place(element.getBoundingClientRect());
  // A zoomed page zooms the element's own lengths too.
  const zoom = element.currentCSSZoom || 1;
  element.style.translate = `${Math.round(left / zoom)}px ${Math.round(top / zoom)}px`;
}
