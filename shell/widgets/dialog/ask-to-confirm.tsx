import { type ReactNode, useEffect } from "react";
import { create } from "zustand";
import { newId } from "#base/id";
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
  id: string;
  answer(isConfirmed: boolean): void;
}

/** The first one shows, and the others wait for its answer. */
const useQuestions = create<{ questions: readonly AskedQuestion[] }>(() => ({ questions: [] }));

function answer(answered: readonly AskedQuestion[], isConfirmed: boolean): void {
  useQuestions.setState(({ questions }) => ({
    questions: questions.filter((question) => !answered.includes(question)),
  }));
  for (const question of answered) question.answer(isConfirmed);
}

const declineAll = () => answer(useQuestions.getState().questions, false);

/** Asks in the midst of an action, also over the dialog that started it. Leaving the perspective declines. */
export const askToConfirm = (question: Question): Promise<boolean> =>
  new Promise((resolve) => {
    const { questions } = useQuestions.getState();
    // After a double click, an action asks twice, and may run only once.
    answer(
      questions.filter(({ title }) => title === question.title),
      false,
    );
    const asked = { ...question, id: newId(), answer: resolve };
    useQuestions.setState((present) => ({ questions: [...present.questions, asked] }));
  });

/** Renders the open question. */
export function OpenQuestion() {
  const [question] = useQuestions(({ questions }) => questions);
  useEffect(() => declineAll, []);
  return (
    question && (
      <ConfirmationDialog
        key={question.id}
        dialogOpen
        title={question.title}
        buttonCaption={question.verb}
        inMaxWidth={question.width}
        danger={question.danger}
        onDialogClose={(isConfirmed) => answer([question], isConfirmed)}
      >
        {question.content}
      </ConfirmationDialog>
    )
  );
}
