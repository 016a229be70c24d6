import { useState } from "react";
import { Dialog, TextInput } from "#modelers/kit";

interface Props {
  /** The title of the property that the feedback is about; may be empty. */
  readonly subject: string;
  onSend(feedback: string): void;
  onClose(): void;
}

/** Asks for a free text. The opener decides where it is sent. */
export function FeedbackPopup({ subject, onSend, onClose }: Props) {
  const [feedback, setFeedback] = useState("");
  const isEmpty = feedback.trim() === "";
  return (
    <Dialog
      title={subject ? `Send feedback on ${subject}` : "Send feedback"}
      size="small"
      action="Send"
      isActionDisabled={isEmpty}
      isDirty={() => !isEmpty}
      onAction={() => {
        onClose();
        onSend(feedback);
      }}
      onClose={onClose}
    >
      <TextInput label="Feedback" lines={15} value={feedback} onChange={setFeedback} />
    </Dialog>
  );
}
