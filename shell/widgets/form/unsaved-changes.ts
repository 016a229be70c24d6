import { useEffect, useId } from "react";
import { create } from "zustand";

interface Unsaved {
  /** Forms that hold changes. */
  forms: readonly string[];
  /** What happens once they are gone. */
  waiting: (() => void) | null;
}

const useUnsaved = create<Unsaved>(() => ({ forms: [], waiting: null }));

/**
 * Does what would take a form off the screen: at once, or after the developer agreed to lose the changes in it.
 * Whatever leads away from a screen goes through here.
 */
export function leaveForms(action: () => void): void {
  if (useUnsaved.getState().forms.length === 0) action();
  else useUnsaved.setState({ waiting: action });
}

const release = (form: string): void =>
  useUnsaved.setState(({ forms }) => ({ forms: forms.filter((one) => one !== form) }));

interface Question {
  asked: boolean;
  answer(discard: boolean): void;
}

/** Holds back `leaveForms` and the closing of the window while a form has changes. */
export function useUnsavedChanges(hasChanges: boolean, discard: () => void): Question {
  const form = useId();
  const asked = useUnsaved(({ forms, waiting }) => waiting !== null && forms[0] === form);
  useEffect(() => {
    if (!hasChanges) return;
    const ending = new AbortController();
    window.addEventListener("beforeunload", (event) => event.preventDefault(), ending);
    useUnsaved.setState(({ forms }) => ({ forms: [...forms, form] }));
    return () => {
      ending.abort();
      release(form);
    };
  }, [hasChanges, form]);
  return {
    asked,
    answer(agreed) {
      const { waiting } = useUnsaved.getState();
      useUnsaved.setState({ waiting: null });
      if (!agreed || !waiting) return;
      discard();
      release(form);
      leaveForms(waiting);
    },
  };
}
