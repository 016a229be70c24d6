import {
  type KeyboardEvent,
  type ReactNode,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { classNames } from "#base/class-names";
import { keysOf } from "#base/keys";
import { trapTab } from "#base/layers";
import { Icon } from "../icons/icon.tsx";
import { Confirmation } from "./confirmation.tsx";

export interface DialogStyle {
  readonly size?: "small" | "medium" | "large" | undefined;
  /** Added to `.modal-dialog`, for hosts' stylesheets. */
  readonly className?: string | undefined;
  readonly titleClassName?: string | undefined;
}

interface Props extends DialogStyle {
  readonly title: string;
  /** The label of the primary button. Without it, the dialog only has "Close". */
  readonly action?: string | undefined;
  readonly isActionDisabled?: boolean;
  /** Replaces "Cancel" or "Close" on the button that closes the dialog. */
  readonly closeLabel?: string | undefined;
  readonly children: ReactNode;
  /** If true, Escape and the browser ask for confirmation before they close the dialog. */
  isDirty?(): boolean;
  onAction?(): void;
  /** Adds the "Back" button of a wizard. */
  readonly onBack?: (() => void) | undefined;
  onClose(): void;
}

const sizeClasses = { small: "modal-sm", medium: undefined, large: "modal-wide" };

/** The first match in the body gets the initial focus. In a radio group that is the chosen option. */
const focusable =
  ":is(input, select, textarea, button):not(:disabled, .info-tip *, .radio-options:has(:checked) :not(:checked)), [tabindex='0']";

/**
 * A modal dialog with a static backdrop. It traps the focus, and restores it on closing. It closes by itself when the
 * page goes to another route or hides the dialog, which would block the page unseen.
 */
export function Dialog(props: Props) {
  const { title, size = "medium", action, isActionDisabled, isDirty, children, onAction, onClose } = props;
  const dialog = useRef<HTMLDialogElement>(null);
  const body = useRef<HTMLDivElement>(null);
  const [isConfirming, setConfirming] = useState(false);
  const titleId = useId();
  useLayoutEffect(() => {
    const element = dialog.current;
    element?.showModal();
    body.current?.querySelector<HTMLElement>(focusable)?.focus();
    const observer = body.current && keepFocusInside(body.current);
    return () => {
      observer?.disconnect();
      // The browser restores the focus only if the dialog closes while it is still connected.
      element?.close();
    };
  }, []);
  const close = useEffectEvent(onClose);
  const holdWindow = useEffectEvent((event: BeforeUnloadEvent) => {
    if (isDirty?.()) event.preventDefault();
  });
  useEffect(() => {
    const element = dialog.current;
    if (!element) return;
    const listeners = new AbortController();
    const { signal } = listeners;
    addEventListener("hashchange", () => close(), { signal });
    addEventListener("beforeunload", (event) => holdWindow(event), { signal });
    // The browser can close a dialog without asking.
    element.addEventListener("close", () => close(), { signal });
    const observer = new IntersectionObserver(() => element.checkVisibility() || close());
    observer.observe(element);
    return () => {
      listeners.abort();
      observer.disconnect();
    };
  }, []);
  const requestClose = () => (isDirty?.() ? setConfirming(true) : onClose());
  const handleKey = (event: KeyboardEvent<HTMLElement>) => {
    if (event.key === "Tab") return trapTab(event.currentTarget, event.nativeEvent);
    if (event.key === "Escape") requestClose();
    else if (!["mod+Enter", "mod+S"].includes(keysOf(event))) return;
    else if (action && !isActionDisabled) onAction?.();
    // The host page may bind the same keys.
    event.preventDefault();
    event.stopPropagation();
  };
  return (
    <dialog
      ref={dialog}
      className="modal"
      aria-labelledby={titleId}
      onCancel={(event) => {
        // A file input's `cancel` event bubbles.
        if (event.target !== event.currentTarget) return;
        event.preventDefault();
        requestClose();
      }}
      onKeyDown={handleKey}
    >
      <div className="modal-backdrop" onPointerDown={(event) => event.preventDefault()} />
      <div className={classNames("modal-dialog", sizeClasses[size], props.className)}>
        <div className="modal-content">
          <header className="modal-header">
            <h2 id={titleId} className={classNames("modal-header-title", props.titleClassName)}>
              {title}
            </h2>
            <button type="button" className="closeModel" aria-label="Close" onClick={onClose}>
              <Icon name="close" />
            </button>
          </header>
          <div ref={body} className="modal-body" tabIndex={-1}>
            {children}
          </div>
          <footer className="modal-footer">
            {isConfirming ? (
              <Confirmation
                text="Your changes aren't saved."
                confirmLabel="Discard"
                cancelLabel="Keep editing"
                onConfirm={onClose}
                onCancel={() => setConfirming(false)}
              />
            ) : (
              <>
                <button type="button" className="btn btn-secondary cancel-btn" onClick={onClose}>
                  {props.closeLabel ?? (action ? "Cancel" : "Close")}
                </button>
                {props.onBack && (
                  <button type="button" className="btn btn-secondary back-btn" onClick={props.onBack}>
                    Back
                  </button>
                )}
                {action && (
                  <button
                    type="button"
                    className="btn btn-primary"
                    disabled={isActionDisabled}
                    onClick={onAction}
                  >
                    {action}
                  </button>
                )}
              </>
            )}
          </footer>
        </div>
      </div>
    </dialog>
  );
}

/** When the focused control is removed or disabled, focuses `body`, so that keys still go to the dialog. */
function keepFocusInside(body: HTMLElement): MutationObserver {
  const observer = new MutationObserver(() => {
    if (document.activeElement === document.body || body.querySelector(":focus:disabled")) {
      body.focus({ preventScroll: true });
    }
  });
  observer.observe(body, { subtree: true, childList: true, attributeFilter: ["disabled"] });
  return observer;
}
