import { Box, Button, styled } from "@mui/material";
import { EyeIcon } from "@phosphor-icons/react";
import { useEffect, useState } from "react";
import { readRecord } from "#base/json";
import type { ContentObject } from "#content/objects";
import type { Publication } from "#content/publications";
import { JsonViewer } from "#shell/json";
import { tokens } from "#shell/theme";
import { Choice, confirmLeave, DialogFrame, onDemand, openDialog } from "#shell/widgets";
import type { ViewerLayout } from "#viewer";
import { layoutPresets, type PresetName } from "../layouts/presets.ts";
import type { Viewer } from "../script/viewer.ts";
import { Column, useViewer, ViewerArea } from "../script/viewer-area.tsx";
import { DocumentPicker } from "./document-picker.tsx";
import { MarkupIdDialog, PublicationIdDialog } from "./id-dialogs.tsx";
import { PublicationSelectDialog } from "./publication-select-dialog.tsx";
import { type LayoutName, ViewSession } from "./view-session.ts";

const LayoutEditor = onDemand(() => import("../editor/layout-editor.tsx"));

const layoutChoices = [...Object.keys(layoutPresets), "Custom"].map((val) => ({ val, label: val }));

const Bar = styled("div")({
  display: "flex",
  alignItems: "center",
  flexWrap: "wrap",
  gap: 8,
  flex: "none",
  minHeight: tokens.height.bar,
  padding: "0 12px",
});

/** The layout that was chosen last. It stays while other screens are open. */
let lastLayout: [name: LayoutName, custom?: ViewerLayout] = ["Full"];

function chooseLayout(session: ViewSession, ...layout: typeof lastLayout): Promise<void> {
  lastLayout = layout;
  return session.chooseLayout(...layout);
}

type Opened = ReturnType<ViewSession["store"]["getState"]> & { session: ViewSession };

function useSession(viewer: Viewer | undefined): Opened | undefined {
  const [opened, setOpened] = useState<Opened>();
  useEffect(() => {
    if (!viewer) return;
    const session = new ViewSession(viewer);
    viewer.listen("customButtonClick", (detail) =>
      openDialog((onClose) => (
        <DialogFrame open title="Viewer config" closeLabel="Close" onClose={onClose}>
          <JsonViewer jsonValue={readRecord(detail).layout} />
        </DialogFrame>
      )),
    );
    const unsubscribe = session.store.subscribe((state) => setOpened({ ...state, session }));
    void chooseLayout(session, ...lastLayout);
    return unsubscribe;
  }, [viewer]);
  return opened;
}

/** The viewer with a choice of documents and layouts. */
export default function ViewPerspectiveViewer() {
  const hosted = useViewer(true);
  const opened = useSession(hosted.viewer);
  const hint = (
    <>
      <EyeIcon size={32} />
      Select a publication, or open a document of the library.
    </>
  );
  return (
    <Column tabIndex={-1}>
      <Bar>{opened && <Controls {...opened} />}</Bar>
      <ViewerArea hosted={hosted} cover={opened && !opened.currentDocument && hint} />
    </Column>
  );
}

function Controls({ session, currentDocument, layoutName = "Full" }: Opened) {
  // A new document replaces the current one, and with it the markups that aren't saved.
  const openPublication = (publication: Publication) =>
    confirmLeave(() => session.openPublication(publication));
  const openSource = (object: ContentObject) => confirmLeave(() => session.openSourceDocument(object));
  const showMarkups = (markupId: string, clearViewer: boolean) =>
    clearViewer
      ? confirmLeave(() => session.showCurrentDocument(markupId, true))
      : session.showCurrentDocument(markupId, false);
  // The API Drawer can have given the viewer another layout than the one chosen here.
  const editLayout = () =>
    openDialog((onClose) => (
      <LayoutEditor
        layout={readRecord(window.lib_app_view_layout)}
        onApply={(edited) => chooseLayout(session, "Custom", edited)}
        onClose={onClose}
      />
    ));
  return (
    <>
      <Button
        variant="contained"
        color="primary"
        onClick={() =>
          openDialog((onClose) => (
            <PublicationSelectDialog onSelectAction={openPublication} onClose={onClose} />
          ))
        }
      >
        Select publication
      </Button>
      <Button
        onClick={() =>
          openDialog((onClose) => <PublicationIdDialog onSelectAction={openPublication} onClose={onClose} />)
        }
      >
        Publication by id
      </Button>
      <Button
        onClick={() => openDialog((onClose) => <DocumentPicker onSelect={openSource} onClose={onClose} />)}
      >
        Open document
      </Button>
      <Button
        disabled={!currentDocument?.id}
        onClick={() =>
          openDialog((onClose) => <MarkupIdDialog onSelectAction={showMarkups} onClose={onClose} />)
        }
      >
        Markup id
      </Button>
      <Box sx={{ ml: "auto", width: 150 }}>
        <Choice
          dense
          aria-label="Layout"
          choices={layoutChoices}
          value={layoutName}
          onChange={(name) => (name === "Custom" ? editLayout() : chooseLayout(session, name as PresetName))}
        />
      </Box>
      <Button onClick={editLayout}>Edit layout</Button>
    </>
  );
}
