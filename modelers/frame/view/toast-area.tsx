import { useEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { useStore } from "zustand";
import { Icon, IconButton } from "#modelers/kit";
import { useModeler, useModelerState } from "../modeler-context.ts";

/**
 * Shows the newest toast in the top layer. While a modal dialog is open, the toast is its child: everything outside is
 * inert, so it could neither be clicked nor be announced.
 */
export function ToastArea() {
  const { root, toastService } = useModeler();
  const toast = useStore(toastService.toasts, (toasts) => toasts.at(-1));
  const dialog = useModelerState((state) => state.notice ?? state.dialog);
  const [modal, setModal] = useState<Element | null>(null);
  useEffect(() => {
    const place = () =>
      setModal(toast && dialog ? ([...root.querySelectorAll("dialog[open]")].at(-1) ?? null) : null);
    place();
    // A dialog may show only once its code is loaded. It takes the focus.
    root.addEventListener("focusin", place);
    return () => root.removeEventListener("focusin", place);
  }, [root, toast, dialog]);
  const alert = <Alert text={toast?.msg} onDismiss={() => toast && toastService.removeToast(toast)} />;
  return modal ? createPortal(alert, modal) : alert;
}

function Alert({ text, onDismiss }: { readonly text: string | undefined; onDismiss(): void }) {
  const element = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (element.current?.isConnected) element.current.togglePopover(text !== undefined);
  }, [text]);
  return (
    <div
      ref={element}
      id="validation-alert"
      className="alert toaster modeler-error-alert"
      popover="manual"
      role="alert"
      // The focus stays where the user is working.
      onMouseDown={(event) => event.preventDefault()}
    >
      <Icon name="notification_error_message" className="error-message-icon error-message-email-icon" />
      <span id="messageInfo" className="msg-info error-message-email">
        {text}
      </span>
      <IconButton label="Dismiss" icon="close" onClick={onDismiss} />
    </div>
  );
}
