import { XIcon } from "@phosphor-icons/react";
import { type ReactNode, useEffect, useId, useRef } from "react";

export type DialogSize = "small" | "medium" | "large";

interface Props {
  readonly title: string;
  readonly size?: DialogSize | undefined;
  /** The verb of the main button; a dialog that only shows something has none. */
  readonly action?: string;
  readonly isActionOff?: boolean;
  readonly children: ReactNode;
  onAction?(): void;
  onClose(): void;
}

/** Stands over the whole page. A press beside it doesn't close it, and the focus goes back to where it was. */
export function Dialog({ title, size = "medium", action, isActionOff, children, onAction, onClose }: Props) {
  const dialog = useRef<HTMLDialogElement>(null);
  const titleId = useId();
  useEffect(() => {
    const element = dialog.current;
    element?.showModal();
    // Only a closed dialog gives the focus back.
    return () => element?.close();
  }, []);
  return (
    <dialog
      ref={dialog}
      className={`modal-content ${size}`}
      aria-labelledby={titleId}
      onCancel={(event) => {
        event.preventDefault();
        onClose();
      }}
      onKeyDown={(event) => {
        if (action && !isActionOff && event.key === "Enter" && (event.ctrlKey || event.metaKey)) onAction?.();
      }}
    >
      <header className="modal-header">
        <h2 id={titleId}>{title}</h2>
        <button type="button" className="closeModel" aria-label="Close" onClick={onClose}>
          <XIcon size={16} />
        </button>
      </header>
      <div className="modal-body">{children}</div>
      <footer className="modal-footer">
        <button type="button" className="btn btn-secondary" onClick={onClose}>
          {action ? "Cancel" : "Close"}
        </button>
        {action && (
          <button type="button" className="btn btn-primary" disabled={isActionOff} onClick={onAction}>
            {action}
          </button>
        )}
      </footer>
    </dialog>
  );
}
