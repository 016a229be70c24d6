/*
 * Frames a side panel with a title and a close button. It keeps no open state of its own: both the
 * button and the shortcut dispatch `openPanel` with null, and the store decides what shows.
 */
import { XIcon as CloseButton } from "@phosphor-icons/react";
import { type ReactNode, useRef } from "react";
import { app, openPanel, selectVisibleModals, ui } from "#viewer/store";
import { ActionButton } from "./buttons.tsx";
import { useIntl, useViewerStore } from "./context.ts";
import { useFocusReturn, useShortcuts } from "./hooks.ts";
import { useShadowRoot } from "./shadow-root.tsx";

/** Pixels. */
export const panelWidths = { minimum: 150, initial: 274, maximum: 400 };

/** The frame of a panel that the side toolbar opens. */
export function SidebarPanel({ title, children }: { title: string; children: ReactNode }) {
  const intl = useIntl();
  const { dispatch, getState } = useViewerStore();
  const close = () => dispatch(openPanel({ panel: null }));
  // Reads the state when the key is pressed, so the panel needn't render again whenever a menu, a
  // modal or the pointer mode changes.
  const isBusy = () => {
    const state = getState();
    return (
      app.select(state).isMenuOpen ||
      selectVisibleModals(state).length > 0 ||
      ui.select(state).pointerMode !== "select"
    );
  };
  const { shadowRoot } = useShadowRoot();
  const panel = useRef<HTMLElement>(null);
  useFocusReturn(panel);
  // Escape is first for the menu, a dialog or a tool.
  useShortcuts({
    // Closes only if nobody has handled the key, the focus is inside the viewer and nothing else
    // is open. With a pointer mode other than "select", for example, the chain ends in false and
    // the panel stays.
    closeModal: (_, event) =>
      !event.defaultPrevented && Boolean(shadowRoot?.activeElement) && !isBusy() && close(),
  });
  return (
    <section ref={panel} className="sidebar-panel" aria-label={title} data-testid={`${title}-sidebar-panel`}>
      <div className="sidebar-header">
        <span className="sidebar-header-title">{title}</span>
        <ActionButton
          icon={<CloseButton />}
          tooltip={intl.formatMessage("SidebarPanel.tooltip")}
          arialabel={intl.formatMessage("SidebarPanel.ariaLabel")}
          onClick={close}
        />
      </div>
      {children}
    </section>
  );
}
