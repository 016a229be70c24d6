/*
 * Lays out a panel whose width can be changed by dragging a grip or with the arrow keys. The width
 * belongs to the parent: both ways compute a new one, clamp it and hand it to `setWidth`, and the
 * next render shows it.
 */
import { styled } from "@mui/material";
import { type KeyboardEvent, type PointerEvent, type ReactNode, useRef } from "react";

const [minWidth, maxWidth] = [260, 640];
const keyStep = 20;

const Row = styled("div")(({ theme }) => ({
  display: "flex",
  flex: "none",
  borderLeft: `1px solid ${theme.vars.palette.line}`,
  background: theme.vars.palette.sunken,
  "& > .grip": {
    display: "flex",
    alignItems: "center",
    padding: 2,
    cursor: "ew-resize",
    touchAction: "none",
    outlineOffset: -2,
    fill: theme.vars.palette.here,
  },
  "& > .content": { display: "flex", minHeight: 0 },
}));

interface ResizablePanelProps {
  inWidth: number;
  setWidth(width: number): void;
  children: ReactNode;
}

/** A panel at the right edge, which a grip at its left makes wider or narrower. */
export function ResizablePanel({ inWidth, setWidth, children }: ResizablePanelProps) {
  /** Where the panel's right edge is for the pointer. */
  const edge = useRef(0);
  // Both ways of resizing pass through here, so the width stays between 260 and 640; a drag that
  // asks for 700 gives 640.
  const resize = (width: number) => setWidth(Math.min(maxWidth, Math.max(minWidth, width)));
  const press = (event: PointerEvent) => {
    event.preventDefault();
    // Without the capture, the moves would stop reaching the narrow grip as soon as the pointer
    // leaves it.
    event.currentTarget.setPointerCapture(event.pointerId);
    // Pressed at 1000 with a width of 300, the edge is 1300; a move to 950 then gives 350.
    edge.current = event.clientX + inWidth;
  };
  const move = ({ currentTarget, pointerId, clientX }: PointerEvent) => {
    // Moves also arrive while the pointer merely hovers. The capture marks a drag, and the browser
    // ends it when the pointer is released.
    if (currentTarget.hasPointerCapture(pointerId)) resize(edge.current - clientX);
  };
  const pressKey = ({ key }: KeyboardEvent) => {
    // The grip is on the left, so moving it left widens the panel.
    if (key === "ArrowLeft") resize(inWidth + keyStep);
    if (key === "ArrowRight") resize(inWidth - keyStep);
  };
  return (
    <Row>
      {/* biome-ignore lint/a11y/useSemanticElements: a rule can't hold the dots */}
      <div
        className="grip"
        role="separator"
        tabIndex={0}
        aria-label="Width of the panel"
        aria-orientation="vertical"
        aria-valuenow={inWidth}
        aria-valuemin={minWidth}
        aria-valuemax={maxWidth}
        onPointerDown={press}
        onPointerMove={move}
        onKeyDown={pressKey}
      >
        <svg width={4} height={20} viewBox="0 0 4 16" aria-hidden="true">
          {[2, 8, 14].map((y) => (
            <circle key={y} cx={2} cy={y} r={2} />
          ))}
        </svg>
      </div>
      <div className="content" style={{ width: inWidth }}>
        {children}
      </div>
    </Row>
  );
}
