import { LinearProgress, styled } from "@mui/material";
import { type ReactNode, useEffect, useRef, useState } from "react";
import { useStore } from "zustand";
import { defineImageWidget, type ImageWidget } from "#capture/widget";
import { useAppContext } from "#shell/context";
import { FieldPanel } from "./field-panel.tsx";
import type { ValidationSession } from "./validation-session.ts";

/** The part of the widget that takes the keys for picking. */
const pageSelector = "[role=application]";

const View = styled("div")(({ theme }) => ({
  position: "relative",
  display: "flex",
  flex: 1,
  minWidth: 0,
  minHeight: 0,
  borderTop: `1px solid ${theme.vars.palette.line}`,
  "& > pxw-image-widget": { flex: 1, minWidth: 0, height: "auto" },
  "&[data-open=false] > pxw-image-widget": { visibility: "hidden" },
  "& > .placeholder": {
    position: "absolute",
    inset: 0,
    display: "grid",
    gridTemplateColumns: "minmax(0, 560px)",
    placeContent: "center",
    gap: 8,
    padding: 16,
  },
  "& > .MuiLinearProgress-root": { position: "absolute", inset: "0 0 auto", height: 2 },
}));

interface ValidationViewProps {
  session: ValidationSession;
  /** The fields of the document type can be added, renamed and removed. */
  isTypeEditable?: boolean;
  /** Shown while no document is open. */
  children: ReactNode;
}

/** The image widget, and beside it the values of its document. */
export function ValidationView({ session, isTypeEditable = false, children }: ValidationViewProps) {
  const widget = useRef<ImageWidget>(null);
  const events = useAppContext(({ config }) => config.capture.widget_events);
  const record = useStore(session.store, (state) => state.record);
  const [isLoading, setLoading] = useState(true);
  useEffect(() => {
    const listening = new AbortController();
    // A typed value goes to the widget before a press there can start to draw a box.
    widget.current?.addEventListener("pointermove", session.flush, { signal: listening.signal });
    for (const { name, enabled } of events)
      if (enabled) widget.current?.addEventListener(name, session.handleEvent, { signal: listening.signal });
    return () => listening.abort();
  }, [session, events]);
  useEffect(() => {
    if (widget.current) session.attach(widget.current, defineImageWidget()).then(() => setLoading(false));
  }, [session]);
  const focusPage = () => widget.current?.querySelector<HTMLElement>(pageSelector)?.focus();
  return (
    <View data-open={record !== undefined}>
      {isLoading && <LinearProgress aria-label="Loading the image widget" />}
      <pxw-image-widget ref={widget} />
      {record ? (
        <FieldPanel
          // Another document begins at the top.
          key={record.fileArr[0]?.value}
          session={session}
          record={record}
          isTypeEditable={isTypeEditable}
          onPick={focusPage}
        />
      ) : (
        <div className="placeholder">{children}</div>
      )}
    </View>
  );
}
