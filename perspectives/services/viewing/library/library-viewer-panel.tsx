/*
 * Shows a library object in the viewer by one of two ways. Usually `useProvider` looks for its
 * publication, which is added to the viewer once it is complete; until then a cover shows the
 * progress and the choices. A rendition that is neither primary nor a viewer rendition skips the
 * provider and is loaded from its own file. Exports come back as events of the viewer, and
 * `useExports` passes them on together with the `owner` that is put together here.
 */
import { Box, Button, CircularProgress } from "@mui/material";
import { useEffect, useMemo, useState } from "react";
import type { ContentObject } from "#content/objects";
import type { ViewerPanelProps } from "#content/panels";
import { readPublication } from "#content/publications";
import { downloadAddress, type Rendition } from "#content/renditions";
import { downloadObject } from "#content/transfers";
import { useAppContext } from "#shell/context";
import { OpenedBar, Tag } from "#shell/widgets";
import { ExportDialog } from "../exports/export-dialog.tsx";
import { exportActions } from "../exports/export-names.ts";
import { type ExportOwner, handleExportResult } from "../exports/export-results.ts";
import { layoutPresets, libraryLayout } from "../layouts/presets.ts";
import { PublicationDeleteDialog } from "../publication/publication-delete-dialog.tsx";
import {
  completeOf,
  MessageLine,
  PublicationChoices,
  PublicationStatusLine,
  useProvider,
} from "../publication/publication-status.tsx";
import { isPrimary, isViewerRendition } from "../publication/viewer-data.ts";
import type { Viewer } from "../script/viewer.ts";
import { Column, useViewer, ViewerArea } from "../script/viewer-area.tsx";

type Props = ViewerPanelProps & { onClose(): void };

/** A document of the library in the viewer. A rendition that is a file of its own is rendered from that file. */
export default function LibraryViewerPanel({
  object,
  rendition: given,
  inMarkupId,
  inSearchTerm,
  disableExport,
  disableDeletePublication,
  onClose,
}: Props) {
  // A primary rendition counts as none: the panel then looks for the publication of the object and
  // shows no tag for the rendition.
  const rendition = given && !isPrimary(given) ? given : undefined;
  // Set only for a rendition with a file of its own. `useProvider` then gets no object and looks
  // nothing up, while a viewer rendition is handed to it to be read.
  const file = rendition && !isViewerRendition(rendition) ? rendition : undefined;
  const provided = useProvider(file ? undefined : object, { rendition, inMarkupId });
  const publication = completeOf(provided);
  // With `||` an empty id from the provider gives way to `inMarkupId`, and an empty one of those
  // to null. `addFile` relies on that null, since its `??` would keep an empty string.
  const markupId = provided?.markupId || inMarkupId || null;
  const hosted = useViewer(true);
  const { viewer } = hosted;
  const tenantGeneration = useAppContext((appCtx) => appCtx.cssVersion);
  // The provider knows best. Without it a file tells by itself, as one with a `source` is "v3" and
  // one without is "v2". The tenant's setting is the last resort.
  const cssVersion = provided?.cssVersion ?? (file ? (file.source ? "v3" : "v2") : tenantGeneration);
  const [savedVersion, onNewVersion] = useState<ContentObject>();
  // Memoized because the effect in `useExports` depends on it: a new object at each render would
  // register the listeners again each time. A newly saved version does make a new owner, so that
  // later exports are handled with it.
  const owner = useMemo(
    () => ({ docObject: object, cssVersion, savedVersion, onNewVersion }),
    [object, cssVersion, savedVersion],
  );
  const exports = useExports(viewer, owner);
  const [dialog, setDialog] = useState<"export" | "delete">();
  const closeDialog = () => setDialog(undefined);

  // The viewer is undefined at first, so the layout is set when it arrives, and again when
  // `disableExport` changes.
  useEffect(() => {
    void viewer?.invokeViewerApi("setLayout", disableExport ? layoutPresets.NoExport : libraryLayout);
  }, [viewer, disableExport]);
  // Updates of the provider's state don't load the document again, because `publication` stays the
  // same object until the provider sets another. A change of markup id or search term does: the
  // cleanup empties the viewer before the next run adds the document anew.
  useEffect(() => {
    if (!viewer || !(file || publication)) return;
    const added = file
      ? addFile(viewer, file, markupId)
      : viewer.invokeViewerApi("addPublication", publication?.record, true, markupId);
    // Waits for the document, as there is nothing to search before it is added.
    if (inSearchTerm) void added.then(() => viewer.invokeViewerApi("search", inSearchTerm));
    return () => void viewer.invokeViewerApi("clearAllPublications");
  }, [viewer, file, publication, markupId, inSearchTerm]);

  // False for a file, which has no provider and so needs no cover.
  const isWaiting = provided !== undefined && !publication;
  // While the cover is up, it shows the provider's message itself. Here that message counts only
  // once there is a complete publication, so it never appears twice.
  const hasMessage = exports.message !== "" || (publication !== undefined && provided?.message !== "");
  return (
    <Column tabIndex={-1}>
      <OpenedBar
        listName="Library"
        name={object.name}
        tags={
          <>
            {object.version_no && <Tag>Version {object.version_no}</Tag>}
            {rendition && <Tag>{rendition.name}</Tag>}
          </>
        }
        onClose={onClose}
      >
        {exports.isBusy && <CircularProgress size={16} aria-label="Saving the export" />}
        {publication && !disableExport && (
          <Button onClick={() => setDialog("export")}>Redact by script</Button>
        )}
        {provided?.publication && !disableDeletePublication && (
          <Button onClick={() => setDialog("delete")}>Delete publication</Button>
        )}
      </OpenedBar>
      {hasMessage && (
        <Box sx={{ p: "0 12px 8px" }}>
          <MessageLine message={exports.message} onClear={exports.clearMessage} />
          {provided && publication && <PublicationStatusLine provided={provided} />}
        </Box>
      )}
      <ViewerArea
        hosted={hosted}
        cover={
          isWaiting && (
            <>
              <PublicationStatusLine provided={provided} />
              <PublicationChoices provided={provided} />
              {provided.publication?.status === "Failed" && (
                <Button onClick={() => downloadObject(provided.docObject)}>Download</Button>
              )}
            </>
          )
        }
      />
      {dialog === "export" && publication && (
        <ExportDialog owner={owner} publication={publication} onClose={closeDialog} />
      )}
      {dialog === "delete" && provided?.publication && (
        <PublicationDeleteDialog
          publication={provided.publication}
          of={provided}
          outDeleteSuccess={onClose}
          onClose={closeDialog}
        />
      )}
    </Column>
  );
}

/** By default its markups are kept under its blob id, apart from those of the document. */
const addFile = (viewer: Viewer, file: Rendition, markupId: string | null) =>
  viewer.addSource(
    { sourceFile: downloadAddress(file), formatHint: file.mime_type, filenameHint: file.name },
    markupId ?? file.blob_id,
  );

/** Downloads or saves what the viewer exports. */
function useExports(viewer: Viewer | undefined, owner: ExportOwner) {
  const [message, setMessage] = useState("");
  // A count, since exports can overlap: with two running, the end of the first leaves 1 and the
  // panel stays busy. The listeners outlive the render that made them, so they change it with
  // updater functions.
  const [running, setRunning] = useState(0);
  useEffect(() => {
    for (const action of exportActions) {
      viewer?.listen(`exportSuccess-${action}`, async (record) => {
        setMessage("");
        setRunning((count) => count + 1);
        const result = await handleExportResult(readPublication(record), action, owner);
        setRunning((count) => count - 1);
        if (!result.ok) setMessage(result.reason);
      });
    }
  }, [viewer, owner]);
  return { message, isBusy: running > 0, clearMessage: () => setMessage("") };
}
