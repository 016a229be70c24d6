/*
 * Wraps a control in a span that watches hover, focus and clicks, and shows a bubble beside it
 * through a portal into the shadow root. The bubble exists only while an anchor is set, and so do
 * its shortcut and its placement.
 */
import { Fragment, type ReactNode, useLayoutEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { keepBeside } from "#base/layers";
import { useShortcuts } from "./hooks.ts";
import { useShadowRoot } from "./shadow-root.tsx";

interface TooltipProps {
  children: ReactNode;
  tooltip: ReactNode;
  /** Such as "Ctrl + F". */
  shortcut?: string;
}

/** Shows a tooltip below its child on hover and on keyboard focus. */
export function Tooltip({ children, tooltip, shortcut }: TooltipProps) {
  const { shadowRoot } = useShadowRoot();
  // Both the element to place the bubble at and the sign that it is open.
  const [anchor, setAnchor] = useState<Element>();
  const hide = () => setAnchor(undefined);
  // Focus from a mouse click usually isn't `:focus-visible`, so it opens nothing. The click is
  // caught in the capture phase, which hides the bubble even if the control stops the event.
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
          <Bubble anchor={anchor} onCancel={hide}>
            {tooltip}
            {shortcut && <Shortcut keys={shortcut} />}
          </Bubble>,
          shadowRoot,
        )}
    </span>
  );
}

function Bubble(props: { anchor: Element; onCancel(): void; children: ReactNode }) {
  const { anchor } = props;
  const bubble = useRef<HTMLDivElement>(null);
  useShortcuts({ cancel: props.onCancel });
  // A layout effect places the bubble before the browser paints, so it doesn't flash elsewhere
  // first.
  useLayoutEffect(
    () => (bubble.current ? keepBeside(anchor, bubble.current, ["bottom", "top"], { gap: 5 }) : undefined),
    [anchor],
  );
  return (
    <div ref={bubble} role="tooltip" className="qv-ny-tooltip">
      {props.children}
    </div>
  );
}

function Shortcut({ keys }: { keys: string }) {
  // "Ctrl + F" gives "Ctrl" and "F", each in bold with a plus between. A lone "+" would split into
  // two empty pieces, so it is kept whole.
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
