/*
 * Gives the markup panes their common parts: a container that can hold the keyboard focus, a
 * titled section, a failure message with a retry button, and a delete button that asks first. The
 * container keeps its focus bookkeeping inside a ref callback, outside React state. The delete
 * button keeps its open state in the store's modals, and the deleting itself is left to the
 * caller's handler.
 */
import { TrashIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";
import { classNames } from "#base/class-names";
import { closeModalVisible, modals, toggleModalVisible } from "#viewer/store";
import type { MessageId } from "#viewer/texts";
import { Button, IconButton, ShadowModal, useDispatch, useIntl, useSelector } from "#viewer/ui";

export function Pane({ id, className, children }: { id: string; className?: string; children: ReactNode }) {
  return (
    <div ref={catchFocus} id={id} className={classNames("qv-ny-markup-pane", className)} tabIndex={-1}>
      {children}
    </div>
  );
}

/** Takes the focus when its holder is removed or disabled, since the viewer's keys end when it falls to the page. */
function catchFocus(pane: HTMLElement | null) {
  if (!pane) return;
  // The element in the pane that last received the focus. A removed element is no longer
  // `document.activeElement`, so it has to be remembered here.
  let holder: Element | undefined;
  const remember = ({ target }: Event) => {
    holder = target as Element;
  };
  const observer = new MutationObserver(() => {
    if (!holder || (holder.isConnected && !holder.matches(":disabled"))) return;
    // If the user has already moved the focus somewhere else, it stays there.
    if (document.activeElement === document.body || holder.matches(":focus"))
      pane.focus({ preventScroll: true });
    holder = undefined;
  });
  // Unlike `focus`, `focusin` bubbles, so one listener covers the whole pane.
  pane.addEventListener("focusin", remember);
  observer.observe(pane, { subtree: true, childList: true, attributeFilter: ["disabled"] });
  // React runs this when the pane goes away. `catchFocus` keeps one identity across renders, so
  // the observer is not rebuilt on each of them.
  return () => {
    pane.removeEventListener("focusin", remember);
    observer.disconnect();
  };
}

export function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <fieldset className="qv-ny-markup-section">
      <legend>{title}</legend>
      {children}
    </fieldset>
  );
}

export function LoadFailure({ message, onRetry }: { message: MessageId; onRetry(): void }) {
  const intl = useIntl();
  return (
    <>
      <p className="qv-ny-status-reason">{intl.formatMessage(message)}</p>
      <Button primary={false} onClick={onRetry}>
        {intl.formatMessage("markups.retry")}
      </Button>
    </>
  );
}

interface DeleteButtonProps {
  /** Of what it deletes. */
  id: string;
  label: string;
  question: string;
  onDelete(): void;
}

/** Asks before it deletes. */
export function DeleteButton({ id, label, question, onDelete }: DeleteButtonProps) {
  const [intl, dispatch] = [useIntl(), useDispatch()];
  // The id in the key lets each button in a list open its own question.
  const modal = `delete-${id}`;
  const isAsking = useSelector((state) => modals.select(state)[modal]);
  const close = () => dispatch(closeModalVisible());
  function confirm() {
    // Closing comes first, so that this dispatch cannot close something that `onDelete` opens.
    close();
    onDelete();
  }
  const actions = (
    <>
      <Button primary={false} onClick={close}>
        {intl.formatMessage("markups.cancel")}
      </Button>
      <Button onClick={confirm}>{intl.formatMessage("markups.delete")}</Button>
    </>
  );
  return (
    <>
      <IconButton
        icon={<TrashIcon />}
        tooltip={label}
        onClick={() => dispatch(toggleModalVisible({ modal, force: true }))}
      />
      {isAsking && (
        <ShadowModal title={label} actions={actions}>
          <p>{question}</p>
        </ShadowModal>
      )}
    </>
  );
}
