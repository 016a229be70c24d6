/*
 * Shows the page thumbnails of a document's publication, or its state and a Publish button while
 * there are none. The publication is loaded by object id, and publishing puts the created one into
 * that same load, which redraws the section without another read.
 */
import { LinearProgress, styled } from "@mui/material";
import type { ContentObject } from "#content/objects";
import { createPublication, findThumbnails, isPublishing, usePublication } from "#content/publications";
import type { Rendition } from "#content/renditions";
import { BusyButton, LoadStatus, useBusyKeys } from "#shell/widgets";
import { PageStrip } from "./page-strip.tsx";

const Section = styled("section")(({ theme }) => ({
  "& h3": { ...theme.typography.h3, margin: "14px 0 4px" },
  "& .state": { display: "flex", alignItems: "center", gap: 12, color: theme.vars.palette.soft },
  "& .MuiLinearProgress-root": { flex: 1, height: 2 },
}));

interface DocumentPagesProps {
  object: ContentObject;
  /** The document itself; none while its renditions aren't there. */
  primary: Rendition | undefined;
  /** Number of the page that is shown large, from 0. */
  shown: number | undefined;
  onShow(page: number, url: string): void;
}

/** The page thumbnails of a document, or the button that publishes it. */
export function DocumentPages({ object, primary, shown, onShow }: DocumentPagesProps) {
  const load = usePublication(object.id);
  const publication = load.data;
  const busy = useBusyKeys();
  // Undefined means not read yet, whereas null means read and not published. Null must pass this
  // check, because it leads to the Publish button.
  if (publication === undefined || load.status === "failed") return <LoadStatus load={load} name="pages" />;
  const publish = (document: Rendition) =>
    busy.during("publish", async () => {
      // The name and content come from the primary rendition, not from the object. The busy key
      // blocks the button until the call ends.
      const { name, blob_id, source } = document;
      const created = await createPublication({ object, name, content: { blob_id, source } }, "on-demand");
      // Without a created publication the old state stays, and the button with it.
      if (created) load.set(created);
    });
  const { urls, message } = publication ? findThumbnails(publication) : { urls: [], message: "" };
  // While publishing runs, a progress bar takes the place of the button, so it can't be started
  // twice from here.
  const isRunning = publication !== null && isPublishing(publication);
  return (
    <Section className="pages">
      <h3>Pages</h3>
      {urls.length > 0 && (
        <PageStrip urls={urls} shown={shown} onShow={(page) => onShow(page, urls[page] ?? "")} />
      )}
      {urls.length === 0 && (
        <div className="state" role="status">
          {publication === null ? "Not published for viewing yet." : message}
          {isRunning && <LinearProgress aria-label="Publishing" />}
          {!isRunning && primary && (
            <BusyButton busy={busy.has("publish")} onClick={() => publish(primary)}>
              Publish
            </BusyButton>
          )}
        </div>
      )}
    </Section>
  );
}
