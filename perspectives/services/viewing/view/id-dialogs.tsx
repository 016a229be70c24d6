/*
 * Two small dialogs that ask for an id and hand the result to their caller. The one for
 * publications fetches the record before it closes, while the one for markups passes the typed id
 * on as it is. Both trim the id and keep "Open" disabled while it is blank.
 */
import { useState } from "react";
import { fetchPublication, type Publication } from "#content/publications";
import { CheckInput, DialogFrame, type RunningDialog, StackedField, TextInput } from "#shell/widgets";

export interface PublicationDialogProps {
  onSelectAction(publication: Publication): unknown;
  onClose(): void;
}

/** Reads the publication whose id is typed, whatever its status. */
export function PublicationIdDialog({ onSelectAction, onClose }: PublicationDialogProps) {
  const [id, setId] = useState("");
  const [error, setError] = useState<string>();
  // A failed read keeps the dialog open with the reason at the field, so the id can be corrected.
  // After a successful one, the publication is handed over through `close`. The dialog's signal
  // goes to the request, which ties it to the running action.
  async function run({ signal, stay, close }: RunningDialog) {
    const read = await fetchPublication(id.trim(), { signal, isAction: true });
    return read.ok ? close(() => onSelectAction(read.data)) : stay(() => setError(read.reason));
  }
  return (
    <DialogFrame
      open
      title="Select document"
      width="small"
      hasEntries={false}
      onClose={onClose}
      main={{ label: "Open", run, disabled: id.trim() === "" }}
    >
      <StackedField label="Publication ID" error={error}>
        {(field) => <TextInput {...field} code autoFocus value={id} onChange={setId} />}
      </StackedField>
    </DialogFrame>
  );
}

interface MarkupIdDialogProps {
  /**
   * `clearViewer` is the state of the check box, which starts out ticked.
   */
  onSelectAction(markupId: string, clearViewer: boolean): unknown;
  onClose(): void;
}

/** Asks for the source of the markups that the current document is shown with. */
export function MarkupIdDialog({ onSelectAction, onClose }: MarkupIdDialogProps) {
  const [id, setId] = useState("");
  const [clearViewer, setClearViewer] = useState(true);
  // Nothing is looked up here, so an unknown id isn't noticed in this dialog. The caller gets it
  // after the request to close.
  function run() {
    onClose();
    onSelectAction(id.trim(), clearViewer);
  }
  return (
    <DialogFrame
      open
      title="Enter markup id"
      width="small"
      hasEntries={false}
      onClose={onClose}
      main={{ label: "Open", run, disabled: id.trim() === "" }}
    >
      <StackedField label="Markup ID">
        {(field) => <TextInput {...field} code autoFocus value={id} onChange={setId} />}
      </StackedField>
      <CheckInput label="Clear viewer" value={clearViewer} onChange={setClearViewer} />
    </DialogFrame>
  );
}
