import {
  type ReactNode,
  useContext,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useState,
} from "react";
import { ConfirmationDialog } from "../dialog/confirmation-dialog.tsx";
import { guardWindow } from "../window-guard.ts";
import { addEditor, cancelLeave, EditorGroupContext, releaseEditor, useIsAsked } from "./unsaved-work.ts";

interface GuardProps<HasChanges> {
  hasChanges: HasChanges;
  onDiscard(): void;
  /** Says what would be lost. */
  children: ReactNode;
}

/**
 * Put it into an editor: while there are changes, every way of leaving the screen asks first. It waits for a save that runs
 * in `whileSaving`, as it does in `refuseEntries`.
 */
export function UnsavedGuard({ hasChanges, onDiscard, children }: GuardProps<boolean>) {
  const { id, group, isAsked } = useEditor();
  // At once, so that a save that has just ended leaves nothing to ask about.
  useLayoutEffect(() => (hasChanges ? addEditor(id, group) : undefined), [hasChanges, id, group]);
  useEffect(() => (hasChanges ? guardWindow() : undefined), [hasChanges]);
  const discard = () => {
    onDiscard();
    releaseEditor(id);
  };
  return (
    <DiscardDialog open={isAsked && hasChanges} onDiscard={discard}>
      {children}
    </DiscardDialog>
  );
}

/**
 * For an editor that tells of its changes only when asked, such as one in a foreign frame. Leaving waits for the answer.
 * The closing of the window can't wait, so the editor must guard that itself.
 */
export function AsyncUnsavedGuard({ hasChanges, onDiscard, children }: GuardProps<() => Promise<boolean>>) {
  const { id, group, isAsked } = useEditor();
  const [isAsking, setIsAsking] = useState(false);
  const [passes, setPasses] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the editor may stay on the screen after `pass` has removed it.
  useEffect(() => addEditor(id, group), [id, group, passes]);
  const pass = () => {
    setPasses((count) => count + 1);
    releaseEditor(id);
  };
  const check = useEffectEvent(async (signal: AbortSignal) => {
    const isChanged = await hasChanges();
    if (signal.aborted) return;
    if (isChanged) setIsAsking(true);
    else pass();
  });
  useEffect(() => {
    if (!isAsked) return;
    const end = new AbortController();
    void check(end.signal);
    return () => {
      end.abort();
      setIsAsking(false);
    };
  }, [isAsked]);
  const discard = () => {
    onDiscard();
    pass();
  };
  return (
    <DiscardDialog open={isAsking} onDiscard={discard}>
      {children}
    </DiscardDialog>
  );
}

function useEditor() {
  const id = useId();
  return { id, group: useContext(EditorGroupContext), isAsked: useIsAsked(id) };
}

const DiscardDialog = ({
  open,
  onDiscard,
  children,
}: {
  open: boolean;
  onDiscard(): void;
  children: ReactNode;
}) => (
  <ConfirmationDialog
    danger
    dialogOpen={open}
    onDialogClose={(isConfirmed) => (isConfirmed ? onDiscard() : cancelLeave())}
    title="Discard changes"
    buttonCaption="Discard"
  >
    {children}
  </ConfirmationDialog>
);
