/*
 * Runs a page viewer on its own inside a given element and turns its save and close events into
 * one promise. The pages pass through the batch loader as a single document, so the viewer works
 * on the same kind of nodes as in the widget. Once the promise settles, the view, the viewer and
 * the focus are put back in that order.
 */
import { createRoot } from "react-dom/client";
import { getFocusedElement } from "#base/layers";
import { ShortcutService, serviceInjector, useKeyMap } from "#capture/library";
import type { PageInput } from "../api/input.ts";
import { language } from "../services.ts";
import { loadBatch } from "../session/load-batch.ts";
import { type PageViewType, ZRPageViewerComponent } from "../viewer/page-viewer.ts";
import { PageViewerView } from "../viewer/page-viewer-view.tsx";
import { adoptWidgetStyles } from "./styles.ts";

export interface EditedPage {
  imageUrl: string;
  flags: string[];
}

/**
 * Shows pages in `parent` for preview and image editing, apart from any widget. It ends with the pages after the
 * user saved, with an empty list after they deleted them, and otherwise with nothing.
 * @param flags what the user can flag pages with
 */
export function openPageViewer(
  parent: Element,
  pages: PageInput[],
  type: Extract<PageViewType, "View" | "Scan" | "Edit"> = "View",
  flags: readonly string[] = [],
): Promise<EditedPage[] | undefined> {
  // A document type without name or fields is enough, because only the pages matter here. All of
  // them go into one document, so documents holds one node.
  const docType = { name: "", fields: [] };
  const { batch, documents } = loadBatch([{ uimData: {}, docType, pages }], "Pixel");
  const [node] = documents;
  batch.pageFlags = flags.map((name) => ({ name }));
  // A function, because the pages may change while the viewer is open. Each call reads the node's
  // children at that moment.
  const remaining = () => [...(node?.children ?? [])];
  const viewer = new ZRPageViewerComponent({ pages: remaining(), type });
  // Without pages nothing is rendered and the focus isn't touched, but the viewer that was already
  // created must still be destroyed.
  if (!pages.length) return Promise.resolve(undefined).finally(() => viewer.destroy());
  // Read before rendering, since the viewer may take the focus.
  const opener = getFocusedElement();
  adoptWidgetStyles(parent);
  const root = createRoot(parent);
  root.render(<StandaloneViewer viewer={viewer} />);
  // A promise settles once, so the first event decides. A close that follows a save can't replace
  // the saved pages with undefined.
  return new Promise<EditedPage[] | undefined>((resolve) => {
    viewer.save.subscribe(() =>
      resolve(remaining().map(({ file, flags }) => ({ imageUrl: file?.url ?? "", flags }))),
    );
    // Closing with pages left means no result, while closing with none left gives the empty list
    // that tells of their deletion.
    viewer.close.subscribe(() => resolve(remaining().length ? undefined : []));
  }).finally(() => {
    // The view goes before its viewer, so that no mounted component still uses a destroyed one.
    root.unmount();
    viewer.destroy();
    opener?.focus();
  });
}

function StandaloneViewer({ viewer }: { viewer: ZRPageViewerComponent }) {
  const keyMap = useKeyMap({
    keymap: "Modal",
    localmap: serviceInjector.get(ShortcutService).getShortCuts(),
  });
  return (
    <div ref={keyMap} className="zr-widget" dir={language.isRtl ? "rtl" : "ltr"}>
      <PageViewerView elemId="zr-pageviewer" viewer={viewer} />
    </div>
  );
}
