import type { ContentObject } from "#content/objects";
import { DialogFrame, TextInput } from "#shell/widgets";
import { searchLink } from "./saved-search.ts";

/** Shows the address that opens a saved search, to copy it. */
export default function SearchLinkDialog({ file, onClose }: { file: ContentObject; onClose(): void }) {
  const link = searchLink(file);
  const copy = async () => {
    await navigator.clipboard.writeText(link);
    onClose();
  };
  return (
    <DialogFrame
      open
      title={`Link to ${file.name}`}
      onClose={onClose}
      main={{ label: "Copy link", run: copy }}
    >
      <TextInput aria-label="Link" value={link} onChange={() => {}} readOnly code />
    </DialogFrame>
  );
}
