import { create } from "zustand";
import { ConfirmationDialog } from "#shell/widgets";

/** The newest version that the service has of a form. */
interface PresentForm {
  name: string;
  status?: string;
  updatedBy?: string;
}

interface Question extends PresentForm {
  answer(replace: boolean): void;
}

/** Files are imported one after the other, so there is never more than one. */
const useQuestion = create<{ question?: Question }>(() => ({}));

/** Asks whether an imported form is to take the place of the service's. */
export const confirmReplaceForm = (present: PresentForm): Promise<boolean> =>
  new Promise((resolve) => {
    const answer = (replace: boolean) => {
      useQuestion.setState({ question: undefined });
      resolve(replace);
    };
    useQuestion.setState({ question: { ...present, answer } });
  });

/** Shows the question over the import's own dialog, which stays open. */
export function ReplaceFormDialog() {
  const { question } = useQuestion();
  if (!question) return null;
  const { name, status = "", updatedBy, answer } = question;
  const isPublished = status.toUpperCase() === "PUBLISHED";
  return (
    <ConfirmationDialog
      dialogOpen
      danger={!isPublished}
      title={`Replace ${name}`}
      buttonCaption="Replace"
      onDialogClose={answer}
    >
      The service has a form with this name. Its newest version is {isPublished ? "published" : "a draft"}
      {updatedBy && ` and was last changed by ${updatedBy}`}.{" "}
      {isPublished
        ? "The imported form becomes a new draft of it."
        : "The imported form replaces that draft, which can't be undone."}
    </ConfirmationDialog>
  );
}
