/*
 * Lets the user choose two documents and shows their differences in an embedded viewer. Each side
 * is a slot: the picker sets its object, `useProvider` turns that into publication data, and
 * `completeOf` yields the publication that the viewer gets. `CompareViewer` starts a comparison
 * when the viewer and both publications are there, and again when one of them, a markup id or the
 * mode changes.
 */
import { Button, styled } from "@mui/material";
import { ColumnsIcon, ImageIcon, TextAlignLeftIcon } from "@phosphor-icons/react";
import { useEffect, useState } from "react";
import type { ContentObject } from "#content/objects";
import type { Publication } from "#content/publications";
import { ModeSwitch, openDialog } from "#shell/widgets";
import { compareLayout } from "../layouts/presets.ts";
import {
  completeOf,
  type Provided,
  PublicationChoices,
  PublicationStatusLine,
  useProvider,
} from "../publication/publication-status.tsx";
import { Column, useViewer, ViewerArea } from "../script/viewer-area.tsx";
import { DocumentPicker } from "./document-picker.tsx";

/**
 * The zero minimum lets both columns shrink below the width of their text, so long document names
 * are cut with an ellipsis. The mode switch spans both columns in a row of its own.
 */
const Head = styled("div")({
  display: "grid",
  gridTemplateColumns: "repeat(2, minmax(0, 1fr))",
  alignItems: "start",
  gap: "4px 16px",
  padding: "8px 12px",
  "& section": { display: "grid", gap: 6 },
  "& .document": { display: "flex", alignItems: "center", gap: 8, minWidth: 0 },
  "& .document button": { flex: "none" },
  "& .document span": { overflow: "hidden", textOverflow: "ellipsis", whiteSpace: "nowrap", fontWeight: 600 },
  "& .mode": { gridColumn: "1 / -1", justifySelf: "center" },
});

interface Slot {
  provided: Provided | undefined;
  setObject(object: ContentObject): void;
}

/**
 * Each call has its own object and provider, so choosing a document on one side leaves the other
 * as it is.
 */
function useSlot(): Slot {
  const [object, setObject] = useState<ContentObject>();
  return { provided: useProvider(object, { loadFirstPub: true }), setObject };
}

/** Two documents of the library and their differences. */
export default function DocumentCompare() {
  const [first, second] = [useSlot(), useSlot()];
  const [textCompare, setTextCompare] = useState(true);
  return (
    <Column tabIndex={-1}>
      <Head>
        <SlotPicker label="First document" {...first} />
        <SlotPicker label="Second document" {...second} />
        <div className="mode">
          <ModeSwitch
            value={textCompare}
            setValue={setTextCompare}
            iconLeft={ImageIcon}
            iconRight={TextAlignLeftIcon}
            textLeft="Graphical compare"
            textRight="Textual compare"
          />
        </div>
      </Head>
      <CompareViewer
        first={completeOf(first.provided)}
        second={completeOf(second.provided)}
        firstMarkupId={first.provided?.markupId}
        secondMarkupId={second.provided?.markupId}
        textCompare={textCompare}
      />
    </Column>
  );
}

/**
 * The name and version come from `provided`, not from the picker's answer, so they show once the
 * provider has something for the chosen object.
 */
function SlotPicker({ label, provided, setObject }: Slot & { label: string }) {
  return (
    <section aria-label={label}>
      <div className="document">
        <Button
          onClick={() =>
            openDialog((onClose) => <DocumentPicker withVersions onSelect={setObject} onClose={onClose} />)
          }
        >
          {label}
        </Button>
        {provided && (
          <span>
            {provided.docObject.name} ({provided.docObject.version_no})
          </span>
        )}
      </div>
      {provided && <PublicationStatusLine provided={provided} />}
      {provided && <PublicationChoices provided={provided} />}
    </section>
  );
}

interface CompareViewerProps {
  first: Publication | undefined;
  second: Publication | undefined;
  firstMarkupId: string | undefined;
  secondMarkupId: string | undefined;
  textCompare: boolean;
}

/**
 * The viewer is loaded on mount, without its search addresses, while the user may still be
 * choosing documents.
 */
function CompareViewer({ first, second, firstMarkupId, secondMarkupId, textCompare }: CompareViewerProps) {
  const hosted = useViewer(false);
  const { viewer } = hosted;
  // This effect stands before the comparing one because effects run in order: a new viewer, such
  // as after a retry, is told its layout before it is asked to compare.
  useEffect(() => {
    void viewer?.invokeViewerApi("setLayout", compareLayout);
  }, [viewer]);
  useEffect(() => {
    if (!viewer || !first || !second) return;
    // Guards the wait for `enableMarkups`. If the mode is switched from text to graphical during
    // it, the cleanup drops the text comparison and only the graphical one is sent. A comparison
    // that was already sent isn't cancelled here.
    let isCurrent = true;
    const mode = textCompare ? "text" : "graphical";
    // Same order as the two records in the call. An entry is undefined if its side has no markup
    // id.
    const markupIds = [firstMarkupId, secondMarkupId];
    // The markups hold the redactions.
    void viewer.invokeViewerApi("enableMarkups").then(() => {
      if (isCurrent) void viewer.invokeViewerApi("compare", first.record, second.record, mode, markupIds);
    });
    return () => {
      isCurrent = false;
    };
  }, [viewer, first, second, firstMarkupId, secondMarkupId, textCompare]);
  const hint = (
    <>
      <ColumnsIcon size={32} />
      Choose two documents to see their differences.
    </>
  );
  // The hint covers the viewer as long as either publication is undefined, even while the script
  // loads. With both there, `cover` is false and `ViewerArea` falls back to its own loading sign.
  // A load problem takes precedence over the hint.
  return <ViewerArea hosted={hosted} cover={!(first && second) && hint} />;
}
