import { Box, styled } from "@mui/material";
import {
  ArrowClockwiseIcon,
  CaretLeftIcon,
  CaretRightIcon,
  CheckIcon,
  FilesIcon,
  TrashIcon,
} from "@phosphor-icons/react";
import { useState } from "react";
import { success } from "#base/result";
import {
  fetchPublication,
  findThumbnails,
  isViewable,
  listPublications,
  type Publication,
} from "#content/publications";
import { tokens } from "#shell/theme";
import { DialogFrame, type HeadCell, ListTable, LoadStatus, useList, useLoad } from "#shell/widgets";
import { PublicationDeleteDialog } from "../publication/publication-delete-dialog.tsx";
import { PublicationStatusTag } from "../publication/publication-status.tsx";
import { RowButton } from "../rows-editor.tsx";
import type { PublicationDialogProps } from "./id-dialogs.tsx";

const headCells: HeadCell<Publication>[] = [
  { id: "source", label: "Document", renderItem: ({ source }) => source.name },
  { id: "policy", label: "Kind", renderItem: (row) => (isViewable(row) ? "View" : "Export") },
  { id: "status", label: "Status", renderItem: ({ status }) => <PublicationStatusTag status={status} /> },
  { id: "created", label: "Created", date: true },
  { id: "id", label: "ID", code: true, secondary: true, maxWidth: 112 },
];

/** The publications of the service, with the pages of the selected one. */
export function PublicationSelectDialog({ onSelectAction, onClose }: PublicationDialogProps) {
  const list = useList<Publication>({
    load: ({ page, rowsPerPage, signal }) => listPublications(page * rowsPerPage, rowsPerPage, signal),
  });
  const id = list.useState((state) => state.selectedRow?.id ?? "");
  const load = useLoad<Publication | null>(id, async (signal) =>
    id ? fetchPublication(id, { signal, isAction: true }) : success(null),
  );
  const chosen = load.data;
  const [doomed, setDoomed] = useState<Publication>();
  function run() {
    onClose();
    if (chosen) onSelectAction(chosen);
  }
  return (
    <DialogFrame
      open
      title="Select publication"
      width="large"
      onClose={onClose}
      main={{ label: "Open", run, disabled: !chosen || !isViewable(chosen) }}
    >
      <p role="status">
        {chosen
          ? `Publication status: ${chosen.status}`
          : "Select a publication below by clicking on the select action to load the full data."}
        {chosen && !isViewable(chosen) && ". This is an export, which has no pages to view."}
      </p>
      <LoadStatus load={load} name="publication" />
      <Box sx={{ display: "flex", gap: "12px", height: "min(500px, 60vh)" }}>
        <ListTable<Publication, undefined>
          list={list}
          headCells={headCells}
          actions={[
            {
              id: "selectAction",
              label: "Select",
              icon: CheckIcon,
              place: "row",
              opens: true,
              run: list.select,
            },
            {
              id: "deletePublication",
              label: "Delete",
              icon: TrashIcon,
              place: "row",
              tone: "danger",
              key: "Delete",
              run: setDoomed,
            },
          ]}
          icon={FilesIcon}
          names={{ one: "publication", many: "publications" }}
          emptyHint="View a document of the library to publish it."
        />
        <ImageNavigator
          key={id}
          thArray={chosen ? findThumbnails(chosen).urls : []}
          refreshAction={load.reload}
          refreshDisabled={!chosen}
        />
      </Box>
      {doomed && (
        <PublicationDeleteDialog
          publication={doomed}
          outDeleteSuccess={() => {
            if (doomed.id === id) list.select(null);
            list.reload();
          }}
          onClose={() => setDoomed(undefined)}
        />
      )}
    </DialogFrame>
  );
}

const Preview = styled("div")(({ theme }) => ({
  position: "relative",
  flex: "0 0 170px",
  alignSelf: "start",
  height: 240,
  marginTop: tokens.height.bar,
  border: `1px solid ${theme.vars.palette.line}`,
  borderRadius: tokens.radius.control,
  background: theme.vars.palette.sunken,
  "& img": { width: "100%", height: "100%", objectFit: "contain" },
  "& > div": {
    position: "absolute",
    bottom: 8,
    left: "50%",
    display: "flex",
    transform: "translateX(-50%)",
    border: `1px solid ${theme.vars.palette.line}`,
    borderRadius: tokens.radius.control,
    background: theme.vars.palette.raised,
  },
}));

interface ImageNavigatorProps {
  /** Addresses of the page images. */
  thArray: readonly string[];
  refreshAction(): void;
  refreshDisabled: boolean;
}

/** One page image, with buttons over its lower part. */
function ImageNavigator({ thArray, refreshAction, refreshDisabled }: ImageNavigatorProps) {
  const [curIndex, setIndex] = useState(0);
  return (
    <Preview>
      {thArray[curIndex] && <img src={thArray[curIndex]} alt={`Page ${curIndex + 1}`} />}
      <div>
        <RowButton
          label="Previous image"
          icon={CaretLeftIcon}
          disabled={curIndex === 0}
          onClick={() => setIndex(curIndex - 1)}
        />
        <RowButton
          label="Reload"
          icon={ArrowClockwiseIcon}
          disabled={refreshDisabled}
          onClick={refreshAction}
        />
        <RowButton
          label="Next image"
          icon={CaretRightIcon}
          disabled={curIndex >= thArray.length - 1}
          onClick={() => setIndex(curIndex + 1)}
        />
      </div>
    </Preview>
  );
}
