/*
 * Shows a dialog with a sortable table of files, from which one is chosen by its row action or by
 * selecting it and pressing "Open". The typed name becomes the list's scope after a pause, and the
 * list's `load` turns the scope into a filter of the query. Both ways of choosing end in `select`.
 */
import { Box } from "@mui/material";
import { CheckIcon, FilesIcon } from "@phosphor-icons/react";
import { useEffect, useState } from "react";
import { cmsCondition } from "#content/cms";
import {
  type ContentObject,
  everyVersion,
  joinFilters,
  readCmsPage,
  readContentObject,
} from "#content/objects";
import { DialogFrame, DialogList, type HeadCell, ListTable, TextInput, useList } from "#shell/widgets";

const headCells: HeadCell<ContentObject>[] = [
  { id: "name", label: "Name", sorting: true },
  { id: "mime_type", label: "Media type", code: true, secondary: true, maxWidth: 180 },
  { id: "version_no", label: "Version" },
  { id: "update_time", label: "Updated", date: true, sorting: true },
];

/** Milliseconds without a key after which a typed name is looked for. */
const typingPause = 300;

interface DocumentPickerProps {
  /** Lists earlier versions too, so that two can be compared. */
  withVersions?: boolean;
  onSelect(object: ContentObject): unknown;
  onClose(): void;
}

/** The files of all folders, the last changed first. */
export function DocumentPicker({ withVersions = false, onSelect, onClose }: DocumentPickerProps) {
  // The scope is the name to look for, and it starts empty, which adds no name condition. The
  // remaining query values are passed on to the service unchanged.
  const list = useList<ContentObject, string>({
    scope: "",
    sort: "update_time",
    order: "desc",
    load: ({ scope: name, ...query }) =>
      readCmsPage(
        "/cms/instances/file/cms_file",
        {
          ...query,
          filter: joinFilters(
            name && cmsCondition("all(name)", "like", name),
            withVersions ? everyVersion : "",
          ),
        },
        readContentObject,
      ),
  });
  const [name, setName] = useState("");
  // Each key clears the timer of the one before: "a" and then "ab" within 300 ms cause one query,
  // for "ab". Text that only differs from the current scope by outer blanks causes none, and
  // neither does the first render. Closing the dialog clears a waiting timer as well.
  useEffect(() => {
    const scope = name.trim();
    if (scope === list.state().scope) return;
    const timer = setTimeout(() => list.change({ scope }), typingPause);
    return () => clearTimeout(timer);
  }, [list, name]);
  const selected = list.useState((state) => state.selectedRow);
  // Closes first, so that whatever `onSelect` opens or focuses comes after the request to close.
  // Its result is ignored, so a promise isn't awaited.
  function select(object: ContentObject) {
    onClose();
    onSelect(object);
  }
  return (
    <DialogFrame
      open
      title="Open document"
      width="large"
      hasEntries={false}
      onClose={onClose}
      main={{ label: "Open", run: () => (selected ? select(selected) : undefined), disabled: !selected }}
    >
      <DialogList>
        <ListTable
          list={list}
          headCells={headCells}
          actions={[
            { id: "selectAction", label: "Select", icon: CheckIcon, place: "row", opens: true, run: select },
          ]}
          toolbar={
            <Box sx={{ width: 280 }}>
              <TextInput
                dense
                autoFocus
                aria-label="Name contains"
                placeholder="Name contains"
                value={name}
                onChange={setName}
              />
            </Box>
          }
          icon={FilesIcon}
          names={{ one: "document", many: "documents" }}
        />
      </DialogList>
    </DialogFrame>
  );
}
