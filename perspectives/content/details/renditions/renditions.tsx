/*
 * Lists the renditions of an object and shows one of them, or one page, in a preview below or
 * beside the list. Two pieces of state steer it: `renamed`, the id of the row whose name is a
 * field, and `shown`, what the preview should hold. The row actions and the pages set them. Each
 * render then looks `shown` up among the loaded rows, unless it is a page, and draws the preview
 * only if there is something to draw.
 */
import { styled } from "@mui/material";
import { StackIcon } from "@phosphor-icons/react";
import { type ReactNode, useState } from "react";
import { changeContent, ObjectName, useContentChange } from "#content/objects";
import { downloadAddress, loadRenditions, type Rendition, renditionPath } from "#content/renditions";
import { openDetailsTab } from "#perspectives/content/details";
import { expectConfirmation } from "#shell/net";
import { type HeadCell, PanelList, useList } from "#shell/widgets";
import type { DetailsTabProps } from "../details-tab.ts";
import { ContentPreview, Picture } from "./content-preview.tsx";
import { DocumentPages } from "./document-pages.tsx";
import { Preview } from "./preview.tsx";
import { previewKind } from "./preview-kind.ts";
import { RenameField } from "./rename-field.tsx";
import { newRenditionActions, renditionActions } from "./rendition-actions.tsx";

/**
 * Normally the preview has a limited height below the list. In the wide layout the two stand side
 * by side, and spare width goes to the list and the preview as 1 to 2.
 */
const Layout = styled("div")(({ theme }) => ({
  "& > .preview": { display: "grid", height: "min(420px, 50vh)", marginTop: 8 },
  "&[data-wide=true]": {
    display: "flex",
    height: "100%",
    "& > .forms": { display: "flex", flexDirection: "column", flex: "1 1 300px", minWidth: 0 },
    "& > .forms > .pages": { padding: "0 16px 12px" },
    "& > .preview": {
      flex: "2 1 440px",
      minWidth: 0,
      height: "auto",
      margin: 0,
      padding: "0 12px 12px",
      borderLeft: `1px solid ${theme.vars.palette.line}`,
    },
  },
}));

const columns = (drawName: (rendition: Rendition) => ReactNode): HeadCell<Rendition>[] => [
  { id: "name", label: "Name", sorting: true, filter: true, renderItem: drawName },
  { id: "rendition_type", label: "Type", code: true, sorting: true, filter: true },
  { id: "mime_type", label: "Mime type", sorting: true, filter: true, secondary: true },
  { id: "content_size", label: "Content size", numeric: true, sorting: true, filter: true, secondary: true },
];

/** The previewed rendition or page. */
type Shown = { id: string } | { page: number; url: string } | null;

/** The renditions of a file, with a preview. */
export default function DocumentRenditions({ object, wide }: DetailsTabProps) {
  const [renamed, setRenamed] = useState("");
  const [shown, setShown] = useState<Shown>(null);

  // Only the success is passed on: on false, `RenameField` stays open with the entered name.
  const rename = async (rendition: Rendition, name: string): Promise<boolean> =>
    (await changeContent("patch", renditionPath(object, rendition), { name }, expectConfirmation)).ok;
  // The columns are built in each render, because the name cell depends on which row is being
  // renamed.
  const headCells = columns((rendition) =>
    rendition.id === renamed ? (
      <RenameField
        name={rendition.name}
        onChange={(name) => rename(rendition, name)}
        // By the time that a name is stored, another one may be edited.
        onDiscard={() => setRenamed((present) => (present === rendition.id ? "" : present))}
      />
    ) : (
      <ObjectName object={{ category: "file", mime_type: rendition.mime_type, name: rendition.name }} />
    ),
  );
  const list = useList<Rendition>({
    rowsPerPage: 100,
    load: loadRenditions(object, headCells),
  });
  useContentChange(list.reload, object.id);

  // The row's buttons would cover the rename field.
  const rowActions = renditionActions(object, {
    view: ({ id }) => setShown({ id }),
    rename: ({ id }) => setRenamed(id),
  }).map((action) => ({
    ...action,
    // The row that is being renamed loses all its actions. Other rows keep the condition of the
    // action itself, and an action without one is shown.
    show: (row: Rendition) => row.id !== renamed && (action.show?.(row) ?? true),
  }));

  const answer = list.useState((state) => state.answer);
  // While there is no answer, or a failed one, there are no rows. A previewed rendition isn't
  // drawn then, but a page still is, since it brings its own address.
  const renditions = answer?.ok ? answer.data.rows : [];
  // Remembered, since a filter or another page may hide it.
  const [primary, setPrimary] = useState<Rendition>();
  const listedPrimary = renditions.find(({ rendition_type }) => rendition_type === "primary");
  // Setting state while rendering makes React render again at once with the new value. The
  // comparison ends this after one round, because both are then the same object. A reload that
  // brings a new object for the primary rendition replaces the remembered one.
  if (listedPrimary && listedPrimary !== primary) setPrimary(listedPrimary);
  // Pages count from 0 here, and the title adds 1, so page 0 is shown as "Page 1".
  const page = shown && "page" in shown ? shown : undefined;
  // Only the id is kept, so the preview follows the row when a reload changes its name or content.
  // If a filter hides the row, the preview goes too, and it returns with the row because `shown`
  // still has the id.
  const rendition = renditions.find(({ id }) => shown && "id" in shown && shown.id === id);
  const kind = rendition && previewKind(rendition.mime_type);

  return (
    <Layout
      data-wide={wide}
      onKeyDown={(event) => {
        // With a preview open, Escape closes just that and goes no further. Without one, the key
        // is left to the handlers outside.
        if (event.key !== "Escape" || !shown) return;
        event.stopPropagation();
        setShown(null);
      }}
    >
      <div className="forms">
        <PanelList
          wide={wide}
          list={list}
          headCells={headCells}
          actions={[...newRenditionActions(object, primary), ...rowActions]}
          names={{ one: "rendition", many: "renditions" }}
          icon={StackIcon}
        />
        <DocumentPages
          object={object}
          primary={primary}
          shown={page?.page}
          onShow={(number, url) => setShown({ page: number, url })}
        />
      </div>
      {(page || kind) && (
        <div className="preview">
          <Preview
            title={page ? `Page ${page.page + 1}` : (rendition?.name ?? "")}
            wide={wide}
            onResize={(larger) => openDetailsTab("renditions", larger)}
            onClose={() => setShown(null)}
          >
            {page && <Picture src={page.url} alt={`Page ${page.page + 1}`} />}
            {rendition && kind && (
              <ContentPreview
                key={rendition.blob_id}
                name={rendition.name}
                address={downloadAddress(rendition)}
                mimeType={rendition.mime_type}
                kind={kind}
              />
            )}
          </Preview>
        </div>
      )}
    </Layout>
  );
}
