/*
 * Builds the actions of the renditions list: one set for the toolbar and one for the rows. A `run`
 * opens a dialog or a panel, starts a download, or hands the rendition back through `view` and
 * `rename`, so that the caller keeps the state of the preview and of the edited name. The actions
 * that add, rename or delete have an `off` that asks `changeRefusal` about the object as a whole;
 * viewing, downloading and the traits have none.
 */
import {
  BracketsCurlyIcon,
  DownloadSimpleIcon,
  EyeIcon,
  FileMagnifyingGlassIcon,
  PencilSimpleIcon,
  PlusIcon,
  StampIcon,
  TrashIcon,
} from "@phosphor-icons/react";
import { type ContentObject, changeRefusal } from "#content/objects";
import { downloadAddress, fileName, type Rendition } from "#content/renditions";
import { cancelDownload, downloadObject } from "#content/transfers";
import { openPanel } from "#shell/perspective";
import type { RowAction, ToolbarAction } from "#shell/widgets";
import { onDemandDialog, openDialog } from "#shell/widgets";
import { previewKind } from "./preview-kind.ts";

/**
 * The imports sit inside functions, so loading this module doesn't load the dialogs with it.
 */
const AddRenditionDialog = onDemandDialog(() => import("./add-rendition-dialog.tsx"));
const ImportRenditionDialog = onDemandDialog(() => import("./import-rendition-dialog.tsx"));
const DeleteRenditionDialog = onDemandDialog(() => import("./delete-rendition-dialog.tsx"));
const RenditionTraitsDialog = onDemandDialog(() => import("./rendition-traits-dialog.tsx"));

/** The actions that create a rendition. */
export function newRenditionActions(object: ContentObject, primary: Rendition | undefined): ToolbarAction[] {
  // As a function, this asks for the refusal whenever `off` is called instead of once when the
  // actions are built.
  const off = () => changeRefusal(object);
  return [
    {
      id: "addRendition",
      label: "Add rendition",
      icon: PlusIcon,
      place: "toolbar",
      tone: "main",
      off,
      run: () => openDialog((onClose) => <AddRenditionDialog object={object} onClose={onClose} />),
    },
    {
      id: "importJson",
      label: "Import JSON",
      icon: BracketsCurlyIcon,
      place: "toolbar",
      off,
      // `primary` is passed on as it is, and it is undefined as long as the caller has seen no
      // primary rendition.
      run: () =>
        openDialog((onClose) => (
          <ImportRenditionDialog object={object} primary={primary} onClose={onClose} />
        )),
    },
  ];
}

interface InlineActions {
  /** Shows the content beside or below the list. */
  view(rendition: Rendition): void;
  /** Puts a field in the place of the name. */
  rename(rendition: Rendition): void;
}

/** What can be done with a rendition. */
export function renditionActions(
  object: ContentObject,
  { view, rename }: InlineActions,
): RowAction<Rendition>[] {
  const off = () => changeRefusal(object);
  return [
    {
      id: "viewBlob",
      label: "View content",
      icon: FileMagnifyingGlassIcon,
      place: "row",
      opens: true,
      // A rendition of type "application/zip" doesn't get this action, since no pattern of
      // `previewKind` matches it. Neither does a PDF in a browser without a viewer for it.
      show: ({ mime_type }) => previewKind(mime_type) !== undefined,
      run: view,
    },
    {
      id: "invokeViewer",
      label: "View",
      icon: EyeIcon,
      place: "row",
      // The panel gets the rendition along with its object, whereas the action for a version opens
      // the same panel with the object alone.
      run: (rendition) => openPanel("viewDocument", { object, rendition }),
    },
    {
      id: "downloadRendition",
      label: "Download",
      icon: DownloadSimpleIcon,
      place: "row",
      opens: true,
      // `downloadObject` also serves whole versions, so the rendition is put into the shape of an
      // object here, with its own id, size and address. The name comes from `fileName`, not
      // directly from the rendition.
      run: (rendition) =>
        downloadObject({
          id: rendition.id,
          name: fileName(rendition),
          mime_type: rendition.mime_type,
          content_size: rendition.content_size,
          download_url: downloadAddress(rendition),
        }),
      stop: cancelDownload,
    },
    {
      id: "renameRendition",
      label: "Rename",
      icon: PencilSimpleIcon,
      place: "row",
      key: "F2",
      off,
      run: rename,
    },
    {
      id: "infoRendition",
      label: "Traits",
      icon: StampIcon,
      place: "menu",
      run: (rendition) =>
        openDialog((onClose) => <RenditionTraitsDialog rendition={rendition} onClose={onClose} />),
    },
    {
      id: "deleteRendition",
      label: "Delete",
      icon: TrashIcon,
      place: "row",
      tone: "danger",
      key: "Delete",
      off,
      run: (rendition) =>
        openDialog((onClose) => (
          <DeleteRenditionDialog object={object} rendition={rendition} onClose={onClose} />
        )),
    },
  ];
}
