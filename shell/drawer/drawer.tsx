import { styled, useMediaQuery } from "@mui/material";
import { type KeyboardEvent, type PointerEvent, Suspense, useEffect, useRef } from "react";
import { getFocusedElement } from "#base/layers";
import { tokens } from "#shell/theme";
import { onDemand } from "#shell/widgets";
import { CallList } from "./call-list.tsx";
import { closeLast, minScreenHeight, resizeDrawer, useDrawer } from "./drawer-store.ts";
import { focusCallList, focusDetail } from "./focus.ts";
import { Strip } from "./strip.tsx";

// The first screen shows only the strip, so these load on first use.
const CallDetail = onDemand(async () => ({ default: (await import("./call-detail.tsx")).CallDetail }));
const ExportPanel = onDemand(async () => ({ default: (await import("./export-panel.tsx")).ExportPanel }));
const ScriptDetail = onDemand(async () => ({ default: (await import("./script-detail.tsx")).ScriptDetail }));
const SettingsPanel = onDemand(async () => ({
  default: (await import("./settings-panel.tsx")).SettingsPanel,
}));

const Panel = styled("section")(({ theme }) => ({
  position: "relative",
  display: "flex",
  flexDirection: "column",
  flex: "none",
  minHeight: 0,
  borderRadius: tokens.radius.panel,
  overflow: "hidden",
  background: theme.vars.palette.sunken,
  "&[data-size=half]": { maxHeight: `calc(100vh - ${minScreenHeight}px)` },
  "&[data-size=full]": { flex: 1 },
  "@media print": { "&:not([data-size=half], [data-size=full])": { display: "none" } },
  // The details show the same to the eye.
  "& .spoken": {
    position: "absolute",
    width: 1,
    height: 1,
    margin: 0,
    overflow: "hidden",
    clipPath: "inset(50%)",
  },
  "& .open": { display: "flex", flex: 1, minHeight: 0 },
  "& .open:has(.side) [role=listbox]": { flexBasis: "36%" },
  "& .nothing": { flex: 1, background: theme.vars.palette.surface },
  "& .side": {
    flex: `0 0 ${tokens.width.sidePanel}px`,
    overflow: "auto",
    borderLeft: `1px solid ${theme.vars.palette.line}`,
    background: theme.vars.palette.surface,
  },
  "& .edge": { position: "absolute", top: 0, left: 0, right: 0, height: 5, cursor: "ns-resize", zIndex: 1 },
  "& .edge:focus-visible": { outline: "none", background: theme.vars.palette.here },
}));

/** Every service call of the app, below the screen that made it. */
export function ApiDrawer() {
  const { size, height, selected, panels, outcome } = useDrawer();
  const isNarrow = useMediaQuery(`(width < ${tokens.narrowBelow}px)`);
  const drawer = useRef<HTMLElement>(null);
  const isOpen = size !== "strip";
  useFocusWhileOpen(drawer, isOpen);

  const defaultHeight = isNarrow ? tokens.drawer.narrow : tokens.drawer.open;
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === "Escape" && !event.defaultPrevented && closeLast()) event.preventDefault();
  };

  return (
    <Panel
      ref={drawer}
      data-size={size}
      data-region="drawer"
      aria-label="API Drawer"
      onKeyDown={onKeyDown}
      style={size === "half" ? { height: height ?? defaultHeight } : undefined}
    >
      {size === "half" && <Edge height={height ?? defaultHeight} />}
      <Strip />
      <p className="spoken" role="status">
        {outcome}
      </p>
      {isOpen && (
        <div className="open">
          <CallList onOpen={focusDetail} />
          <Suspense fallback={<div className="nothing" />}>
            {!selected && <div className="nothing" />}
            {selected &&
              (selected.isJSApi ? <ScriptDetail record={selected} /> : <CallDetail record={selected} />)}
          </Suspense>
          {panels.length > 0 && (
            <div className="side">
              {panels.map((panel) => (
                <Suspense key={panel}>{panel === "settings" ? <SettingsPanel /> : <ExportPanel />}</Suspense>
              ))}
            </div>
          )}
        </div>
      )}
    </Panel>
  );
}

/** The upper edge, which is dragged to resize the drawer. */
function Edge({ height }: { height: number }) {
  const onPointerMove = (event: PointerEvent<HTMLDivElement>) => {
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
    const bottom = event.currentTarget.parentElement?.getBoundingClientRect().bottom ?? 0;
    resizeDrawer(bottom - event.clientY);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const step = { ArrowUp: 24, ArrowDown: -24 }[event.key];
    if (!step) return;
    event.preventDefault();
    resizeDrawer(height + step);
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule can't be moved
    <div
      className="edge"
      role="separator"
      aria-orientation="horizontal"
      aria-label="Height of the API Drawer"
      aria-valuenow={height}
      tabIndex={0}
      onPointerDown={(event) => event.currentTarget.setPointerCapture(event.pointerId)}
      onPointerMove={onPointerMove}
      onKeyDown={onKeyDown}
      onDoubleClick={() => resizeDrawer(null)}
    />
  );
}

/** The drawer takes the focus when it opens, and gives it back when it closes. */
function useFocusWhileOpen(drawer: React.RefObject<HTMLElement | null>, isOpen: boolean): void {
  useEffect(() => {
    if (!isOpen) return;
    const before = getFocusedElement();
    focusCallList();
    return () => {
      const isInside =
        document.activeElement === document.body || drawer.current?.contains(document.activeElement);
      if (isInside) before?.focus();
    };
  }, [drawer, isOpen]);
}
