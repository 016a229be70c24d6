import { useEffect, useRef } from "react";
import { useStore } from "zustand";
import { Icon } from "#modelers/kit";
import { useModeler } from "./modeler-context.ts";

/** Shows the newest toast in the top layer. */
export function ToastArea() {
  const toast = useStore(useModeler().toastService.toasts, (toasts) => toasts.at(-1));
  const element = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Reopening puts the popover above a dialog that was opened in the meantime.
    element.current?.hidePopover();
    if (toast) element.current?.showPopover();
  }, [toast]);
  return (
    <div
      ref={element}
      id="validation-alert"
      className="toaster modeler-error-alert"
      popover="manual"
      role="alert"
    >
      <Icon name="notification_error_message" className="error-message-icon error-message-email-icon" />
      <span id="messageInfo" className="msg-info error-message-email">
        {toast?.msg}
      </span>
    </div>
  );
}
