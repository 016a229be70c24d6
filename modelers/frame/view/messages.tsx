import { WarningCircleIcon } from "@phosphor-icons/react";
import { useEffect, useRef } from "react";
import { useModelerState } from "./modeler-context.ts";

/** The last message, above all else. Earlier ones come back if their time isn't over. */
export function Messages() {
  const message = useModelerState(({ messages }) => messages.at(-1));
  const box = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Opened anew, it stands above a dialog that was opened meanwhile.
    box.current?.hidePopover();
    if (message) box.current?.showPopover();
  }, [message]);
  return (
    <div ref={box} id="validation-alert" className="toaster" popover="manual" role="alert">
      <WarningCircleIcon size={18} className="error-message-icon" />
      <span id="messageInfo" className="msg-info">
        {message?.text}
      </span>
    </div>
  );
}
