/*
 * Turns the active publication into a request for an export, has the service carry it out and
 * reports the outcome to the user and the host. `exportDocument` leads: it gathers the request
 * from the pages, markups, banners and form values, creates the export publication, follows it to
 * its end and then searches the resulting PDF for redacted terms. One abort signal runs through
 * these steps, so that a cancel ends whichever is under way. Errors thrown in any of them meet in
 * a single catch, which tells a cancel from a failure.
 */
import { newId } from "#base/id";
import type { JsonRecord } from "#base/json";
import { failure, type Result, success } from "#base/result";
import { readFileTexts } from "#viewer/csr";
import { layerPropsOf, readPageBox } from "#viewer/pages";
import { isReadable, isSplit } from "#viewer/search";
import {
  artifactUrl,
  describeFailure,
  type PageRef,
  type Publication,
  rotatedSize,
  sourcesFeature,
  type WorldBox,
} from "#viewer/services";
import {
  addNotification,
  clearNotification,
  createPublication,
  defineAction,
  epic,
  followPublication,
  type OpenPublication,
  selectActivePublication,
  selectCurrentPage,
  selectPageRotation,
  selectPublication,
  type ViewerStore,
  viewerEvent,
} from "#viewer/store";
import { loadedMarkupFeatures, requireMarkupFeatures } from "#viewer/ui";
import { bannerRecords, drawBanners } from "./banners.ts";
import {
  defaultValues,
  type ExportFormat,
  type ExportValues,
  parsePageRange,
  readValues,
} from "./export-form.ts";

/**
 * The action carries the controller of one export, so canceling from its progress notification
 * leaves other exports running.
 */
const cancelExport = defineAction<{ controller: AbortController }>("content/CANCEL_EXPORT");

export const exportEpics = [epic(cancelExport, ({ controller }) => controller.abort())];

/** The values that the service is told, where they aren't the default. */
const outputOptions = {
  pdf: ["pageSize", "isoConformance", "layers", "colorConversion", "compression", "colorDepth"],
  tiff: ["pageSize", "layers", "compression", "colorDepth"],
} as const;

/**
 * Exports the active publication through the publication service, and hands the complete export publication to the
 * host with the event of `action`. Later `values` win.
 */
export async function exportDocument(
  store: ViewerStore,
  format: ExportFormat,
  action: string,
  ...values: unknown[]
): Promise<Result<JsonRecord>> {
  const { dispatch, intl } = store;
  // The id ties the progress notification to this run, so that the last step clears this one only.
  const [id, controller] = [newId(), new AbortController()];
  const signal = AbortSignal.any([controller.signal, store.documentSignal()]);
  dispatch(
    addNotification("progress", intl.formatMessage("Export.active"), {
      id,
      cancelOpAction: cancelExport({ controller }),
    }),
  );
  dispatch(viewerEvent({ name: "exporting", detail: true }));
  try {
    // Read before the first await, since the user may switch documents during the export.
    // `exportRequest` also picks its publication before it waits for anything, so both mean the
    // same one. Without a publication it throws, and the empty id is never used.
    const pid = selectActivePublication(store.getState())?.id ?? "";
    const request = await Promise.race([
      exportRequest(store, format, readValues(...values), signal),
      // What the request waits for, such as a search that redacts, goes on.
      rejectOnAbort(signal),
    ]);
    const created = await createPublication(store, request, signal);
    const exported = await followPublication(store, created.id, signal);
    const { status, errors, warnings, record } = exported;
    // Throwing sends a failed export down the same path as a failed call. If the service gives no
    // errors, the text is "Failed".
    if (status === "Failed") throw new Error(errors.join(" ") || status);
    if (warnings.length > 0) dispatch(addNotification("warning", warnings.join(" ")));
    // Comes before the success event, so the user is warned by the time the host receives the
    // file.
    await checkRedactions(store, pid, exported, signal);
    dispatch(viewerEvent({ name: `exportSuccess-${action}`, detail: record }));
    return success(record);
  } catch (thrown) {
    // Must come first: after an abort whatever was thrown counts as a cancel, which shows no error
    // and raises no `exportFailure`, but still returns a failure to the caller.
    if (signal.aborted) return failure(intl.formatMessage("Export.canceled"));
    const error = describeFailure(thrown);
    dispatch(addNotification("error", intl.formatMessage("Export.failure", { error })));
    dispatch(viewerEvent({ name: "exportFailure", detail: { action, error } }));
    return failure(error);
  } finally {
    // Runs on every way out, so each "exporting" event with true is followed by one with false.
    dispatch(viewerEvent({ name: "exporting", detail: false }));
    dispatch(clearNotification({ id }));
  }
}

/**
 * Never resolves, so in a race it can only end the wait. An abort after the race is over still
 * rejects it, but the race has already handled that rejection.
 */
const rejectOnAbort = (signal: AbortSignal) =>
  new Promise<never>((_, reject) => signal.addEventListener("abort", () => reject(signal.reason)));

/** Reads an exported PDF, and warns of pages that show what is redacted elsewhere. */
async function checkRedactions(store: ViewerStore, pid: string, exported: Publication, signal: AbortSignal) {
  const { dispatch, intl } = store;
  const url = artifactUrl(exported, "pdf");
  try {
    // Without a PDF or loaded markup features there are no terms, and the check ends before
    // reading the file.
    const terms = (url && (await loadedMarkupFeatures.get(store)?.redactedTerms(store, pid, signal))) || [];
    if (!url || terms.length === 0) return;
    const texts = await readFileTexts(store, url, signal);
    // Page numbers count within the exported file, not the source: if pages 3 to 5 are exported
    // and a term shows on source page 4, it is listed under 2. A term split over two pages is
    // listed under the first of them.
    const left = terms.flatMap((term) => {
      const pages = texts.flatMap((text, index) =>
        isReadable({ text }, text, term) || isSplit(text, texts[index + 1] ?? "", term) ? index + 1 : [],
      );
      return pages.length > 0 ? `"${term}": ${pages.join(", ")}` : [];
    });
    // What was told of an earlier export doesn't hold for this one.
    const told = { id: `readable ${pid}` };
    // Finding nothing withdraws an earlier warning only if the export has as many pages as the
    // publication. Three pages out of ten say nothing about the other seven, so the warning stays.
    const isWhole = texts.length === selectPublication(store.getState(), pid)?.pageCount;
    if (left.length > 0 || isWhole) dispatch(clearNotification(told));
    if (left.length === 0) return;
    const message = intl.formatMessage("Export.stillReadable");
    dispatch(addNotification("warning", message, { ...told, details: left.join("; ") }));
  } catch (error) {
    // An abort goes on to `exportDocument`, which reports a cancel. Any other error only gives a
    // warning, because the exported file already exists.
    signal.throwIfAborted();
    const details = describeFailure(error);
    dispatch(addNotification("warning", intl.formatMessage("Export.unchecked"), { details }));
  }
}

async function exportRequest(
  store: ViewerStore,
  format: ExportFormat,
  values: ExportValues,
  signal: AbortSignal,
) {
  const publication = selectActivePublication(store.getState());
  if (!publication?.pageCount) throw new Error(store.intl.formatMessage("Export.noDocument"));
  const pages = chosenPages(store, publication, values).map((index) => ({ pid: publication.id, index }));
  // The result runs parallel to `pages`, by position and not by page index: for the indexes 2 and
  // 4, `banners[0]` belongs to page index 2.
  const banners = await bannerRecords(store.getState(), values.banners, pages);
  const features = await requireMarkupFeatures(store);
  const markupsOf = await features?.markupsForExport(store, publication.id);
  // Pages can share fonts and images, so a copied page could carry along what is redacted on one that isn't exported.
  const rasterize = Array.from({ length: publication.pageCount }).some((_, index) =>
    features?.isRedacted(store.getState(), { pid: publication.id, index }),
  );
  const exported = [];
  for (const [position, page] of pages.entries()) {
    const world = await readPageBox(store, page, signal);
    // The rotation of the export replaces the one in the layer's properties below, so markups are
    // drawn for the page as it will be turned in the file.
    const rotation = exportedRotation(store, page, world, values);
    const markups = markupsOf?.({ ...layerPropsOf(page, world), rotation });
    // Redactions always apply: a file must never hold what the user sees covered.
    const drawn = [
      values.includeMarkups && markups?.overlay,
      markups?.redactionOverlay,
      drawBanners(banners[position] ?? {}, world, rotation),
    ]
      .filter(Boolean)
      .join("");
    // The size is that of the page before `rotation`, which is sent separately. The overlay's view
    // box uses the same size, so both share one set of coordinates.
    const { width, height } = rotatedSize(world);
    const overlay = drawn
      ? `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}">${drawn}</svg>`
      : undefined;
    exported.push({
      index: page.index,
      size: { width, height },
      rotation,
      redactions: markups?.redactions ?? [],
      rasterize,
      overlay,
    });
  }
  const feature = (name: string, path: string, value: object) => ({
    feature: { namespace: "orvessa.publishing.export", name },
    path,
    value,
  });
  // With only the page size changed to A4, this gives `{ pageSize: "a4" }`; with nothing changed,
  // the whole feature is left out. For TIFF the color conversion isn't in the list, as it goes
  // into `tiffColor`.
  const options = outputOptions[format]
    .filter((name) => values[name] !== defaultValues[name])
    .map((name) => [name, values[name]]);
  return {
    publicationVersion: "1.x",
    policy: { namespace: "orvessa.publishing.policies", name: "CantrixExport", version: "1.x" },
    tags: [{ cantrixView: `${format}Export` }],
    featureSettings: [
      sourcesFeature(publication.source),
      feature("ExportPages", "/pages", exported),
      ...(format === "tiff"
        ? [feature("TiffOptions", "/tiff", { dpi: values.dpi, color: tiffColor(values) })]
        : []),
      ...(options.length > 0 ? [feature("OutputOptions", "/output", Object.fromEntries(options))] : []),
    ],
  };
}

function chosenPages(
  { getState, intl }: ViewerStore,
  { pageCount }: OpenPublication,
  { pageOutput, pageRange }: ExportValues,
): number[] {
  // The typed range is ignored here, and the first page stands in if none is current.
  if (pageOutput === "current") return [selectCurrentPage(getState())?.index ?? 0];
  // "All" takes the same path as a typed range, so five pages become "1-5" and then the indexes 0
  // to 4. A typed range keeps its order: "5, 1" exports the last page first.
  const indexes = parsePageRange(pageOutput === "all" ? `1-${pageCount}` : pageRange, pageCount);
  if (!indexes) throw new Error(intl.formatMessage("Export.invalidRange", { pageCount }));
  return indexes;
}

/**
 * The rotation on screen, and a quarter turn for a page that lacks the chosen orientation, which never puts it upside
 * down. Paper sizes are upright.
 */
function exportedRotation(
  { getState }: ViewerStore,
  page: PageRef,
  world: WorldBox,
  { orientation, pageSize }: ExportValues,
): number {
  const shown = selectPageRotation(getState(), page);
  // Measured as shown, so a page that the user has already turned to the wanted orientation isn't
  // turned again.
  const { width, height } = rotatedSize(world, shown);
  const isToBeUpright =
    orientation === "portrait" || (orientation === "outputsize" && pageSize !== "original");
  // A square page never turns, nor does any page for "outputsize" with the original page size.
  const needsTurn = isToBeUpright ? width > height : orientation === "landscape" && height > width;
  // A turn takes 0 to 90, 90 back to 0, 180 to 270, and 270 to 360, which the remainder makes 0.
  return (shown + (needsTurn ? (shown === 90 ? -90 : 90) : 0)) % 360;
}

function tiffColor({ colorConversion, colorDepth, compression }: ExportValues): string {
  // Any one of the three is enough, and it wins over gray: CCITT compression can hold only black
  // and white.
  if (colorConversion === "convertMonochrome" || colorDepth === "force1bpp" || compression === "ccitt")
    return "bitonal";
  // The letter before the digit matters: "max8bpp" matches and gives gray, while in "max24bpp" the
  // 4 follows a 2, so it stays color.
  return colorConversion === "convertGrayscale" || /[a-z][48]bpp$/.test(colorDepth) ? "gray" : "color";
}
