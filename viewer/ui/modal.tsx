import { type ReactNode, useEffect, useRef } from "react";
import { createPortal } from "react-dom";
import { tabStops, trapTab } from "#base/layers";
import { closeModalVisible } from "#viewer/store";
import { useDispatch } from "./context.ts";
import { useShortcuts } from "./hooks.ts";
import { useShadowRoot } from "./shadow-root.tsx";

/** Covers the whole window. */
function Overlay({ container, children }: { container: Element | DocumentFragment; children: ReactNode }) {
  return createPortal(
    <div className="qv-ny-overlay" data-testid="source-overlay">
      {children}
    </div>,
    container,
  );
}

interface ShadowModalProps {
  title: string;
  children: ReactNode;
  /** The buttons at the foot, the main one last. */
  actions?: ReactNode;
}

/**
 * A dialog for a modal of the `modals` slice. It keeps the focus and gives it back when it closes. Enter in a text field
 * presses the main button.
 */
export function ShadowModal({ title, children, actions }: ShadowModalProps) {
  const dispatch = useDispatch();
  const { shadowRoot } = useShadowRoot();
  const box = useRef<HTMLDivElement>(null);
  useShortcuts({ closeModal: () => dispatch(closeModalVisible()) });
  useEffect(() => {
    const opener = shadowRoot?.activeElement;
    (tabStops(box.current ?? undefined)[0] ?? box.current)?.focus();
    return () => void (opener instanceof HTMLElement && opener.focus());
  }, [shadowRoot]);
  if (!shadowRoot) return null;
  return (
    <Overlay container={shadowRoot}>
      <div
        ref={box}
        className="shadow-modal"
        role="dialog"
        aria-modal
        aria-label={title}
        tabIndex={-1}
        onKeyDown={(event) => {
          trapTab(event.currentTarget, event.nativeEvent);
          if (event.key !== "Enter" || !(event.target as Element).matches("input[type=text]")) return;
          // The button that gets the focus back isn't pressed, too.
          event.preventDefault();
          event.currentTarget.querySelector<HTMLElement>(".shadow-modal-actions > :last-child")?.click();
        }}
      >
        <h2>{title}</h2>
        <div className="shadow-modal-body">{children}</div>
        {actions && <div className="shadow-modal-actions">{actions}</div>}
      </div>
    </Overlay>
  );
}
