import { Fragment, type ReactNode, useLayoutEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import type { Rect } from "#viewer/services";
import { useShortcuts } from "./hooks.ts";
import { useShadowRoot } from "./shadow-root.tsx";

interface TooltipProps {
  children: ReactNode;
  tooltip: ReactNode;
  /** Such as "Ctrl + F". */
  shortcut?: string;
}

const gap = 5;

/** Shows a tooltip below its child on hover and on keyboard focus. */
export function Tooltip({ children, tooltip, shortcut }: TooltipProps) {
  const { shadowRoot } = useShadowRoot();
  const [anchor, setAnchor] = useState<Element>();
  const hide = () => setAnchor(undefined);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only observes the events of the control inside
    <span
      className="qv-ny-tooltip-anchor"
      onMouseEnter={({ currentTarget }) => setAnchor(currentTarget)}
      onFocus={({ currentTarget, target }) => target.matches(":focus-visible") && setAnchor(currentTarget)}
      onMouseLeave={hide}
      onBlur={hide}
      onClickCapture={hide}
    >
      {children}
      {anchor &&
        shadowRoot &&
        createPortal(
          <Bubble anchor={anchor} container={shadowRoot.host} onCancel={hide}>
            {tooltip}
            {shortcut && <Shortcut keys={shortcut} />}
          </Bubble>,
          shadowRoot,
        )}
    </span>
  );
}

/** The middle of the tooltip's top edge, from the container's corner. */
function tooltipPosition(anchor: Rect, container: Rect): { top: number; left: number } {
  const left = anchor.left - container.left;
  return {
    top: anchor.top - container.top + anchor.height + gap,
    left: left < gap ? anchor.width + gap : left + anchor.width / 2,
  };
}

function Bubble(props: { anchor: Element; container: Element; onCancel(): void; children: ReactNode }) {
  const bubble = useRef<HTMLDivElement>(null);
  useShortcuts({ cancel: props.onCancel });
  useLayoutEffect(() => {
    if (!bubble.current) return;
    const container = props.container.getBoundingClientRect();
    const { top, left } = tooltipPosition(props.anchor.getBoundingClientRect(), container);
    const half = bubble.current.offsetWidth / 2;
    bubble.current.style.top = `${top}px`;
    bubble.current.style.left = `${Math.max(half, Math.min(left, container.width - half - gap))}px`;
  });
  return (
    <div ref={bubble} role="tooltip" className="qv-ny-tooltip">
      {props.children}
    </div>
  );
}

function Shortcut({ keys }: { keys: string }) {
  const pieces = keys.trim() === "+" ? ["+"] : keys.split("+").map((piece) => piece.trim());
  return (
    <span className="qv-ny-tooltip-shortcut">
      {pieces.map((piece, position) => (
        <Fragment key={piece}>
          {position > 0 && " + "}
          <b>{piece}</b>
        </Fragment>
      ))}
    </span>
  );
}
