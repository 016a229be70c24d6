import type { ViewerStore } from "#viewer/store";
import type { ExportedMarkups, PageLayerProps } from "#viewer/ui";
import { boxAround } from "./model/geometry.ts";
import type { Markup } from "./model/markup.ts";
import { toSvgText } from "./render/svg-node.ts";
import { areasOf, redactionColorOf } from "./render/text.ts";
import { awaitMarkups } from "./state/loading.ts";
import { markups, selectPageMarkups } from "./state/markups.ts";
import { redactionsAmong } from "./state/redaction.ts";
import { renderMarkup } from "./tools/registry.ts";

/** A page's markups as SVG, and the boxes of its redactions. Rejects rather than leave out a saved redaction. */
export async function exportPage(store: ViewerStore, page: PageLayerProps): Promise<ExportedMarkups> {
  const { pid, world, worldToDeviceMatrix } = page;
  if (!(await awaitMarkups(store, pid))) throw new Error(store.intl.formatMessage("markups.loadFailed"));

  const { byId: markupsById, rasters } = markups.select(store.getState());
  const shown = selectPageMarkups(store.getState(), page).filter(({ draftStampId }) => !draftStampId);
  const redactions = redactionsAmong(shown);
  const toSvg = (list: Markup[]) =>
    list
      .flatMap((markup) => renderMarkup({ markup, world, worldToDeviceMatrix, markupsById, rasters }) ?? [])
      .map(toSvgText)
      .join("");
  return {
    overlay: toSvg(shown.filter(({ type }) => type !== "redaction")),
    redactionOverlay: toSvg(redactions.map((redaction) => ({ ...redaction, peeks: [] }))),
    redactions: redactions.flatMap((redaction) =>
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
