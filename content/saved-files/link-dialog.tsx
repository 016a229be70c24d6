import { copyText } from "#shell/context";
import { DialogFrame, TextInput } from "#shell/widgets";

interface LinkDialogProps {
  title: string;
  /** The query of the app's address. */
  query: Record<string, string>;
  onClose(): void;
}

/** Shows the address that opens a saved file, to copy it. */
export function LinkDialog({ title, query, onClose }: LinkDialogProps) {
  const link = `${window.location.origin}?${new URLSearchParams(query)}`;
  return (
    <DialogFrame
      open
      title={title}
      onClose={onClose}
      main={{ label: "Copy link", run: (dialog) => dialog.closeIf(copyText(link)) }}
    >
      <TextInput aria-label="Link" value={link} onChange={() => {}} readOnly code />
    </DialogFrame>
  );
}
