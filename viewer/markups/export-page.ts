import type { ViewerState, ViewerStore } from "#viewer/store";
import type { ExportedMarkups, PageLayerProps } from "#viewer/ui";
import { boxAround } from "./model/geometry.ts";
import type { Markup } from "./model/markup.ts";
import { toSvgText } from "./render/svg-node.ts";
import { areasOf, redactionColorOf } from "./render/text.ts";
import { readMarkups } from "./state/loading.ts";
import { markups, selectPageMarkups, selectStoredForms } from "./state/markups.ts";
import { awaitRedactions, redactionsAmong } from "./state/redaction.ts";
import { renderMarkup } from "./tools/registry.ts";

/** The one place that decides which markups hold for an export. */
export async function markupsForExport(
  store: ViewerStore,
  pid: string,
): Promise<(page: PageLayerProps) => ExportedMarkups> {
  await awaitRedactions(store, pid);
  await readMarkups(store, pid);
  // The document, or another with the same markups, may be closed while the export is being prepared.
  const state = store.getState();
  return (page) => exportPage(state, page);
}

/**
 * A page's markups as SVG, and the boxes of its redactions. One that was changed or deleted holds until that is saved.
 * They are drawn on the unrotated page, which the file then turns by `rotation`.
 */
function exportPage(state: ViewerState, page: PageLayerProps): ExportedMarkups {
  const { world, worldToDeviceMatrix, rotation: laterRotation } = page;
  const { byId: markupsById, rasters } = markups.select(state);
  const shown = selectPageMarkups(state, page).filter(({ draftStampId }) => !draftStampId);
  const redactions = redactionsAmong(shown);
  const toSvg = (list: Markup[]) =>
    list
      .flatMap(
        (markup) =>
          renderMarkup({ markup, world, worldToDeviceMatrix, laterRotation, markupsById, rasters }) ?? [],
      )
      .map(toSvgText)
      .join("");
  return {
    overlay: toSvg(shown.filter(({ type }) => type !== "redaction")),
    redactionOverlay: toSvg(redactions.map((redaction) => ({ ...redaction, peeks: [] }))),
    redactions: [...redactions, ...redactionsAmong(selectStoredForms(state, page))].flatMap((redaction) =>
      areasOf(redaction)
        .map(boxAround)
        .map(({ ll, ur }) => ({
          llx: ll.x,
          lly: ll.y,
          urx: ur.x,
          ury: ur.y,
          color: redactionColorOf(redaction),
        })),
    ),
  };
}
