import wasmUrl from "@embedpdf/pdfium/pdfium.wasm?url";
import { readAsDataUrl, uprightBitmap } from "#base/file";
import type { JsonRecord } from "#base/json";
import { scaling } from "#base/matrix";
import { failure, type Result, success } from "#base/result";
import {
  boxOfSize,
  describeFailure,
  type PageRef,
  type PageText,
  readPublication,
  sourcesFeature,
  vLogger,
} from "#viewer/services";
import {
  addNotification,
  addPublication,
  goToPage,
  type PageHotspots,
  selectPagePosition,
  selectPublication,
  selectTokenHeaders,
  updatePublication,
  type ViewerStore,
  viewerEvent,
} from "#viewer/store";
import {
  csr,
  type RendererName,
  setDocument,
  setPageDimensions,
  setPageMatrix,
  setPdfPage,
  setPdfPageText,
  setRaster,
  setRendererInitialized,
  setTiffPage,
} from "./csr-slice.ts";
import { resolutionOf } from "./renderers/image-resolution.ts";
import type { FontUrls, PdfAssets } from "./renderers/pdf-worker.ts";
import pdfWorkerUrl from "./renderers/pdf-worker.ts?worker&url";
import { type ClientDocument, damagedFile, noText, type PageLink } from "./renderers/renderer.ts";
import { searchDocument } from "./renderers/search-document.ts";
import tiffWorkerUrl from "./renderers/tiff-worker.ts?worker&url";
import { absolute, openInWorker } from "./renderers/worker-document.ts";

interface ClientSideInput {
  pid: string;
  sourceFile: string;
  /** A MIME type or a format's name. */
  formatHint: string;
  filenameHint: string;
  tags: JsonRecord[];
  /** Goes to its first page. */
  view: boolean;
  altSource?: string;
  markupId?: string;
}

const fontFiles = import.meta.glob<string>(
  [
    "../../node_modules/@embedpdf/fonts-*/fonts/*-{Regular,Bold}.{ttf,otf}",
    "../../node_modules/@expo-google-fonts/{amiri,arimo}/{400Regular,700Bold}/*.ttf",
  ],
  { query: "?url", import: "default", eager: true, exhaustive: true },
);
const fontsOf = (name: string) => {
  const urlOf = (weight: string) =>
    absolute(
      Object.entries(fontFiles).find(([path]) => path.includes(`${name}/`) && path.includes(weight))?.[1] ??
        "",
    );
  return { regular: urlOf("Regular"), bold: urlOf("Bold") };
};
/** Only in a page, whose address they may depend on. */
const findFonts = (): FontUrls => ({
  european: fontsOf("arimo"),
  arabic: fontsOf("amiri"),
  japanese: fontsOf("fonts-jp"),
  korean: fontsOf("fonts-kr"),
  chinese: fontsOf("fonts-sc"),
});
const workers = {
  pdf: { workerUrl: pdfWorkerUrl, loadAssets: loadPdfAssets },
  tiff: { workerUrl: tiffWorkerUrl },
};

let compiledPdfium: Promise<WebAssembly.Module> | undefined;

/** All documents share the compiled module. */
async function loadPdfAssets(): Promise<PdfAssets> {
  const url = absolute(wasmUrl);
  compiledPdfium ??= WebAssembly.compileStreaming(fetch(url))
    // Some servers send it with another content type, which can't be compiled as it comes.
    .catch(async () => WebAssembly.compile(await (await fetch(url)).arrayBuffer()));
  try {
    return { module: await compiledPdfium, fontUrls: findFonts() };
  } catch (error) {
    compiledPdfium = undefined;
    throw error;
  }
}
const format = "fullcolor";

function rendererFor(formatHint: string): RendererName | undefined {
  if (/pdf/i.test(formatHint)) return "pdf";
  if (/tif/i.test(formatHint)) return "tiff";
  return /bmp|jpe?g|png|gif/i.test(formatHint) ? "raster" : undefined;
}

/** How files begin. */
const signatures: [beginning: RegExp, renderer: RendererName][] = [
  [/^(BM|GIF8|.PNG|\xff\xd8)/, "raster"],
  [/^(II\*\0|MM\0\*)/, "tiff"],
  [/%PDF-/, "pdf"],
];

/** Opens a document that no service has published. A failure shows in place of its pages. */
export async function showClientSideDocument(
  store: ViewerStore,
  input: ClientSideInput,
): Promise<Result<void>> {
  const { dispatch, getState, intl } = store;
  const { pid, altSource, sourceFile } = input;
  // The pid is new each time, so markups stored under it would never be found again.
  const markupId = input.markupId || (/^(blob|data):/.test(sourceFile) ? undefined : sourceFile);
  if (!rendererFor(input.formatHint) && !/octet-stream|^$/.test(input.formatHint)) {
    const message = intl.formatMessage("clientSideRenderingTypeFailure");
    dispatch(addNotification("error", message, { unique: true }));
    return failure(message);
  }
  const signal = store.documentSignal();
  const record = publicationRecord(input);
  const own = { record, altSource, markupId, isClientSide: true, pageCount: 0 };
  dispatch(addPublication({ publication: { ...readPublication(record), ...own } }));
  try {
    const { renderer, document } = await openSource(store, input, signal);
    signal.throwIfAborted();
    dispatch(setDocument[renderer]({ pid, document }));
    dispatch(
      updatePublication({
        pid,
        changes: { pageCount: document.pages.length, pageBoxes: document.pages.map(boxOfSize) },
      }),
    );
    if (input.view)
      dispatch(goToPage({ position: selectPagePosition(getState(), { pid, index: 0 }), scroll: true }));
    return success(undefined);
  } catch (error) {
    if (signal.aborted) return failure(intl.formatMessage("documentClosed"));
    const reason = intl.formatLabel(describeFailure(error));
    dispatch(updatePublication({ pid, changes: { status: "Failed", errors: [reason], retried: true } }));
    return failure(reason);
  }
}

/** Opens a file as what its type says or, since that can be wrong, as what its first bytes say. */
async function openSource(
  store: ViewerStore,
  { pid, sourceFile, formatHint }: ClientSideInput,
  signal: AbortSignal,
) {
  const load = () => fetchSource(store, sourceFile, signal);
  async function open(renderer: RendererName) {
    store.dispatch(setRendererInitialized[renderer]({ initialized: true }));
    const document =
      renderer === "raster"
        ? await openRaster(store, pid, sourceFile, signal)
        : await openInWorker(workers[renderer], async () => (await load()).arrayBuffer(), signal);
    return { renderer, document };
  }
  const expected = rendererFor(formatHint);
  let problem = new Error("clientSideRenderingTypeFailure");
  try {
    if (expected) return await open(expected);
  } catch (error) {
    if (!(error instanceof Error && error.message === damagedFile)) throw error;
    problem = error;
  }
  const beginning = new TextDecoder("latin1").decode(await (await load()).slice(0, 1024).arrayBuffer());
  const actual = signatures.find(([signature]) => signature.test(beginning))?.[1];
  if (!actual || actual === expected) throw problem;
  return open(actual);
}

/** A page as a picture below an SVG text, which has an element for each of its links. */
export async function renderClientPage(
  store: ViewerStore,
  page: PageRef,
  scale: number,
  signal: AbortSignal,
) {
  const { renderer, document } = documentOf(store, page.pid);
  const rendered = await document.render(page.index, scale, signal);
  signal.throwIfAborted();
  const { width, height } = document.pages[page.index] ?? { width: 0, height: 0 };
  if (rendered.missingScripts.length > 0) {
    const names = new Intl.DisplayNames(store.intl.locale, { type: "script" });
    const scripts = rendered.missingScripts.map((code) => names.of(code)).join(", ");
    const message = store.intl.formatMessage("missingFonts", { scripts });
    store.dispatch(addNotification("warning", message, { unique: true }));
  }

  if (renderer === "pdf") store.dispatch(setPdfPage({ ...page, format, page: rendered }));
  if (renderer === "tiff") store.dispatch(setTiffPage({ ...page, page: rendered }));
  store.dispatch(setPageDimensions({ ...page, dimensions: { width, height } }));
  store.dispatch(setPageMatrix({ ...page, matrix: scaling(width, height) }));
  const areas = rendered.links.map(
    ({ box: { llx, lly, urx, ury } }, position) =>
      `<rect id="link-${position}" x="${llx}" y="${height - ury}" width="${urx - llx}" height="${ury - lly}" fill="transparent"/>`,
  );
  let ready: ImageBitmap | undefined = rendered.picture;
  /** The first canvas gets the picture that came with the page, unless the zoom has changed. */
  async function draw(pixels: number) {
    const picture = ready;
    ready = undefined;
    if (picture && pixels <= Math.ceil(width * scale)) return picture;
    picture?.close();
    return (await document.render(page.index, pixels / width)).picture;
  }
  return {
    picture: { draw },
    svg: `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}">${areas.join("")}</svg>`,
    hotspots: hotspotsOf(rendered.links),
  };
}

export async function renderClientThumbnail(
  store: ViewerStore,
  { pid, index }: PageRef,
  pixels: number,
): Promise<Blob> {
  const { document } = documentOf(store, pid);
  const { width = 1, height = 1 } = document.pages[index] ?? {};
  const { picture } = await document.render(index, pixels / Math.max(width, height));
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  canvas.getContext("bitmaprenderer")?.transferFromImageBitmap(picture);
  return canvas.convertToBlob();
}

/** The text of a page that is held stays with it. */
export async function readClientPageText(
  store: ViewerStore,
  page: PageRef,
  signal: AbortSignal,
): Promise<PageText> {
  const entry = () => csr.select(store.getState()).byPid[page.pid]?.byPage[page.index]?.[format];
  const text = entry()?.text ?? (await documentOf(store, page.pid).document.text(page.index, signal));
  if (entry()?.page && text.text) store.dispatch(setPdfPageText({ ...page, format, text }));
  return text;
}

/** `readClientPageText(…).text`, but faster for a page that isn't held. */
export const readClientPlainText = (store: ViewerStore, { pid, index }: PageRef, signal: AbortSignal) =>
  documentOf(store, pid).document.plainText(index, signal);

/** Gives the text of one page after the other, with the places of the matches alone, or no text if there are none. */
export function searchClientDocument(
  store: ViewerStore,
  pid: string,
  expression: RegExp,
  signal: AbortSignal,
): (index: number) => Promise<PageText> {
  const { renderer, document } = documentOf(store, pid);
  if (renderer !== "pdf") return async () => noText;
  return searchDocument(document, expression, AbortSignal.any([signal, store.documentSignal()]));
}

export const showsMoreWords = (store: ViewerStore, { pid, index }: PageRef, signal: AbortSignal) =>
  documentOf(store, pid).document.showsMoreWords(index, signal);

/** The text of each page of a PDF that isn't shown. */
export async function readFileTexts(store: ViewerStore, url: string, signal: AbortSignal): Promise<string[]> {
  const reading = new AbortController();
  try {
    const document = await openInWorker(
      workers.pdf,
      async () => (await fetchSource(store, url, signal)).arrayBuffer(),
      AbortSignal.any([signal, reading.signal]),
    );
    const texts: string[] = [];
    for (const index of document.pages.keys()) texts.push(await document.plainText(index, signal));
    return texts;
  } finally {
    reading.abort();
  }
}

function documentOf({ getState, intl }: ViewerStore, pid: string) {
  const held = csr.select(getState()).byPid[pid];
  for (const renderer of ["pdf", "tiff", "raster"] as const) {
    const document = held?.[renderer];
    if (document) return { renderer, document };
  }
  throw new Error(intl.formatMessage("documentClosed"));
}

const fetchSource = ({ axios$, getState }: ViewerStore, url: string, signal: AbortSignal) =>
  axios$({ method: "GET", url, headers: selectTokenHeaders(getState(), url), responseType: "blob", signal });

async function openRaster(
  store: ViewerStore,
  pid: string,
  uri: string,
  signal: AbortSignal,
): Promise<ClientDocument> {
  const { filenameHint: name = "", formatHint: mimeType = "" } =
    selectPublication(store.getState(), pid)?.source ?? {};
  try {
    const file = await fetchSource(store, uri, signal);
    const decode = () =>
      createImageBitmap(file).then(uprightBitmap, () => Promise.reject(new Error(damagedFile)));
    const image = await decode();
    const points = 72 / resolutionOf(await file.arrayBuffer(), image);
    const size = { width: image.width * points, height: image.height * points };
    image.close();
    // The server's content type would become part of the page's text. Browsers tell image formats by their content.
    const dataUrl = await readAsDataUrl(new Blob([file], { type: "image/png" }));
    signal.throwIfAborted();
    store.dispatch(setRaster({ pid, index: 0, uri, dataUrl, name, mimeType }));
    return {
      pages: [size],
      render: async () => ({ picture: await decode(), links: [], missingScripts: [] }),
      text: async () => noText,
      plainText: async () => "",
      find: async () => [noText],
      copy: () => openRaster(store, pid, uri, signal),
      showsMoreWords: async () => true,
    };
  } catch (error) {
    if (signal.aborted) throw error;
    vLogger.error("loadRasterFailure", error);
    store.dispatch(
      viewerEvent({ name: "loadRasterFailure", detail: { pid, index: 0, name, uri, mimeType, error } }),
    );
    throw error;
  }
}

function hotspotsOf(links: PageLink[]): PageHotspots {
  const labelOf = ({ type, uri }: PageLink) => (type === 1 ? uri.replaceAll("&", "&amp;") : "");
  return {
    hotspots: links.map((_, position) => ({ id: `link-${position}`, referenceId: String(position) })),
    links: Object.fromEntries(links.map((link, position) => [position, { ...link, label: labelOf(link) }])),
    redlineMetadata: {},
    attributeLists: {},
  };
}

/** The record that the publication service would give for a finished publication. */
function publicationRecord({ pid, sourceFile, formatHint, filenameHint, tags }: ClientSideInput): JsonRecord {
  const now = Date.now();
  const json = "application/json";
  return {
    id: pid,
    created: now,
    publishRequest: { submittedAt: now, enqueuedAt: now, startedAt: now, updatedAt: now, finishedAt: now },
    status: "Complete",
    tags,
    priority: "Medium",
    application: {},
    policy: {},
    featureSettings: [sourcesFeature({ formatHint, url: sourceFile, filenameHint })],
    errors: [],
    warnings: [],
    _embedded: {
      "pa:get_publication_artifacts": [
        {
          name: "docInfo",
          types: [json],
          available: true,
          paged: false,
          properties: {},
          path: "",
          _embedded: {
            "ac:get_artifact_content": { paged: false, acceptHint: json, content: { pageCount: 1 } },
          },
        },
      ],
    },
  };
}
