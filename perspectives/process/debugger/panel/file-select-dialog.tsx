/*
 * Shows a dialog in which the user walks through the folders of the content library and picks a
 * file, along with the name of a variable. The open path lives in the list's scope: going up or
 * opening a folder replaces the scope, and `load` builds the request from its first entry. Nothing
 * is saved here; the picked file and the trimmed name go to the caller, and then the dialog
 * closes.
 */
import { ArrowUpIcon, CheckIcon, FolderOpenIcon, FoldersIcon } from "@phosphor-icons/react";
import { useState } from "react";
import {
  type ContentObject,
  isFile,
  objectPath,
  readCmsPage,
  readContentObject,
  rootFolderId,
} from "#content/objects";
import {
  DialogFrame,
  DialogList,
  type HeadCell,
  type ListAction,
  ListTable,
  StackedField,
  TextInput,
  useList,
} from "#shell/widgets";

const headCells: HeadCell<ContentObject>[] = [
  { id: "name", label: "Name", sorting: true },
  { id: "category", label: "Category" },
];

interface FileSelectDialogProps {
  onSelectAction(file: ContentObject, variableName: string): void;
  onClose(): void;
}

/** Picks a file of the content library, whose id becomes a variable. */
export function FileSelectDialog({ onSelectAction, onClose }: FileSelectDialogProps) {
  const [name, setName] = useState("fileId");
  // The scope is the ids of the open folder and of those around it, the innermost first.
  const list = useList<ContentObject, readonly string[]>({
    sort: "name",
    order: "asc",
    scope: [],
    // With the scope ["b", "a"] the items of b are loaded, and "Up" leaves ["a"]. An empty scope
    // falls back to the root folder through the default.
    load: ({ scope: [id = rootFolderId], ...query }) =>
      readCmsPage(
        `${objectPath({ category: "folder", type: "cms_folder", id })}/items`,
        query,
        readContentObject,
      ),
  });
  const folders = list.useState((state) => state.scope);
  const actions: ListAction<ContentObject>[] = [
    {
      id: "up",
      label: "Up",
      icon: ArrowUpIcon,
      place: "toolbar",
      off: () => (folders.length === 0 ? "This is the top folder." : undefined),
      run: () => list.replace({ scope: folders.slice(1) }),
    },
    {
      id: "open",
      label: "Open",
      icon: FolderOpenIcon,
      place: "row",
      opens: true,
      show: ({ category }) => category === "folder",
      // The new id goes in front, because `load` reads the first entry and "Up" cuts it off.
      run: ({ id }) => list.replace({ scope: [id, ...folders] }),
    },
    {
      id: "selectAction",
      label: "Select",
      icon: CheckIcon,
      place: "row",
      opens: true,
      show: isFile,
      // A name made of blanks counts as empty, since `run` passes on the trimmed one.
      off: () => (name.trim() === "" ? "Enter the name of the variable." : undefined),
      run(file) {
        onSelectAction(file, name.trim());
        onClose();
      },
    },
  ];
  return (
    <DialogFrame open title="Select file" hasEntries={false} onClose={onClose}>
      <StackedField label="Variable for the file's id">
        {(field) => <TextInput {...field} code value={name} onChange={setName} />}
      </StackedField>
      <DialogList>
        <ListTable
          list={list}
          headCells={headCells}
          actions={actions}
          icon={FoldersIcon}
          names={{ one: "object", many: "objects" }}
        />
      </DialogList>
    </DialogFrame>
  );
}
