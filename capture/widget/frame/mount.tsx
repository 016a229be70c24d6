import { createRoot } from "react-dom/client";
import { ShortcutService, serviceInjector, useKeyMap } from "#capture/library";
import type { PageInput } from "../api/input.ts";
import { loadBatch } from "../session/load-batch.ts";
import { type PageViewType, ZRPageViewerComponent } from "../viewer/page-viewer.ts";
import { PageViewerView } from "../viewer/page-viewer-view.tsx";

/**
 * Shows pages in `parent` for preview and image editing, apart from any widget. It ends with the pages' image
 * URLs after the user saved, with an empty list after they deleted the pages, and otherwise with nothing.
 */
export function openPageViewer(
  parent: Element,
  pages: PageInput[],
  type: Extract<PageViewType, "View" | "Scan" | "Edit"> = "View",
): Promise<string[] | undefined> {
  const [node] = loadBatch([{ uimData: {}, docType: { name: "", fields: [] }, pages }], "Pixel").documents;
  const remaining = () => [...(node?.children ?? [])];
  const viewer = new ZRPageViewerComponent({ pages: remaining(), type });
  if (!pages.length) return Promise.resolve(undefined).finally(() => viewer.destroy());
  const opener = document.activeElement;
  const root = createRoot(parent);
  root.render(<StandaloneViewer viewer={viewer} />);
  return new Promise<string[] | undefined>((resolve) => {
    viewer.save.subscribe(() => resolve(remaining().map(({ file }) => file?.url ?? "")));
    viewer.close.subscribe(() => resolve(remaining().length ? undefined : []));
  }).finally(() => {
    root.unmount();
    viewer.destroy();
    if (opener instanceof HTMLElement) opener.focus();
  });
}

function StandaloneViewer({ viewer }: { viewer: ZRPageViewerComponent }) {
  const keyMap = useKeyMap({
    keymap: "Modal",
    localmap: serviceInjector.get(ShortcutService).getShortCuts(),
  });
  return (
    <div ref={keyMap} className="zr-widget">
      <PageViewerView elemId="zr-pageviewer" viewer={viewer} />
    </div>
  );
}
