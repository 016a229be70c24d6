import { type ReactNode, useEffect } from "react";
import { create } from "zustand";
import { ConfirmationDialog } from "./confirmation-dialog.tsx";
import type { DialogWidth } from "./dialog-frame.tsx";

interface Question {
  /** The action and its object. */
  title: string;
  /** The verb of the title. */
  verb: string;
  width?: DialogWidth;
  /** See `DialogFrame`. */
  danger?: boolean;
  content: ReactNode;
}

interface AskedQuestion extends Question {
  answer(isConfirmed: boolean): void;
}

const useQuestion = create<{ question: AskedQuestion | null }>(() => ({ question: null }));

const answer = (isConfirmed: boolean): void => {
  const { question } = useQuestion.getState();
  useQuestion.setState({ question: null });
  question?.answer(isConfirmed);
};

/** Asks in the midst of an action, also over the dialog that started it. Leaving the perspective declines. */
export const askToConfirm = (question: Question): Promise<boolean> =>
  new Promise((resolve) => {
    answer(false);
    useQuestion.setState({ question: { ...question, answer: resolve } });
  });

/** Renders the open question. */
export function OpenQuestion() {
  const { question } = useQuestion();
  useEffect(() => () => answer(false), []);
  return (
    question && (
      <ConfirmationDialog
        dialogOpen
        title={question.title}
        buttonCaption={question.verb}
        inMaxWidth={question.width}
        danger={question.danger}
        onDialogClose={answer}
      >
        {question.content}
      </ConfirmationDialog>
    )
  );
}
