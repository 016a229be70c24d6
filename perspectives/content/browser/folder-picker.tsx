import { IconButton, Modal, styled } from "@mui/material";
import { CheckIcon, FoldersIcon, XIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { type ContentObject, rootFolderId, useContentChange } from "#content/objects";
import { tokens } from "#shell/theme";
import { type ListAction, ListTable } from "#shell/widgets";
import { createBrowser } from "./browser.ts";
import { LibraryToolbar } from "./library-toolbar.tsx";
import { objectColumns } from "./object-columns.tsx";

const Panel = styled("section")(({ theme }) => ({
  position: "absolute",
  top: tokens.height.tabs,
  width: "35%",
  minWidth: 420,
  display: "flex",
  flexDirection: "column",
  outline: "none",
  borderRadius: tokens.radius.dialog,
  background: theme.vars.palette.raised,
  boxShadow: tokens.shadow.dialog,
  overflow: "hidden",
  animation: `folder-picker ${tokens.motion.rowStrip}`,
  "@keyframes folder-picker": { from: { opacity: 0, transform: "translateY(-24px)" } },
  "&[data-side=left]": { left: 16 },
  "&[data-side=right]": { right: 16 },
  "& header": { display: "flex", alignItems: "center", padding: "10px 12px 2px 16px" },
  "& h2": { ...theme.typography.h2, flex: 1, margin: 0 },
  "& .list": { display: "flex", height: "70vh" },
}));

interface FolderPickerProps {
  /** What is picked, such as "source": it is handed back with the object. A source is picked at the right. */
  showSelect: string;
  title: string;
  /** Folders alone. */
  foldersOnly?: boolean;
  /** The folder that it opens in. */
  lastFolder: Pick<ContentObject, "id"> | null;
  setLastFolder(folder: ContentObject): void;
  selectObject(object: ContentObject, kind: string): void;
  onClose(): void;
}

/** A folder browser in a side panel, for picking an object while the form behind it stays visible. */
export function FolderPicker({
  showSelect,
  title,
  foldersOnly = false,
  lastFolder,
  setLastFolder,
  selectObject,
  onClose,
}: FolderPickerProps) {
  const [browser] = useState(() =>
    createBrowser({
      foldersOnly,
      findStart: async () => ({ folderId: lastFolder?.id ?? rootFolderId }),
      onEnter: setLastFolder,
    }),
  );
  const root = browser.useFolder((folder) => folder.root);
  const selected = browser.list.useState((state) => state.selectedRow);
  const picked = selected ?? root;
  useContentChange(browser.refresh);
  const select = (object: ContentObject) => {
    selectObject(object, showSelect);
    onClose();
  };
  const actions: ListAction<ContentObject>[] = [
    {
      id: "selectFolder",
      label: selected ? `Select ${selected.name}` : "Select this folder",
      icon: CheckIcon,
      place: "toolbar",
      show: () => picked !== null,
      run: () => picked && select(picked),
    },
    browser.openAction,
    {
      id: "selectAction",
      label: "Select",
      icon: CheckIcon,
      place: "row",
      opens: true,
      run: select,
    },
  ];
  return (
    <Modal open onClose={onClose} slotProps={{ backdrop: { invisible: true } }}>
      <Panel
        aria-label={title}
        role="dialog"
        data-side={showSelect === "source" ? "right" : "left"}
        tabIndex={-1}
      >
        <header>
          <h2>{title}</h2>
          <IconButton aria-label="Close" onClick={onClose}>
            <XIcon />
          </IconButton>
        </header>
        <div className="list">
          <ListTable
            list={browser.list}
            headCells={objectColumns}
            actions={actions}
            icon={FoldersIcon}
            names={{ one: "object", many: "objects" }}
            toolbar={<LibraryToolbar browser={browser} />}
          />
        </div>
      </Panel>
    </Modal>
  );
}
