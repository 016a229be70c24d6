import type { Matrix } from "#base/matrix";
import { boxOfSize, type PageRef, type PageText, type Size, type WorldBox } from "#viewer/services";
import { closeDocument, defineAction, defineSlice, unloadPages, withoutPages } from "#viewer/store";
import type { ClientDocument, RenderedPage } from "./renderers/renderer.ts";

export type RendererName = "pdf" | "tiff" | "raster";

interface PageEntry {
  page?: RenderedPage;
  text?: PageText;
  image?: { name: string; dataUrl: string; mimeType: string };
  world?: WorldBox;
  /** Places the unit square of the image in the page's view box. */
  matrix?: Matrix;
}

/** The document stands under the name of its renderer. Each page has an entry for each format. */
type ClientPublication = Partial<Record<RendererName, ClientDocument>> & {
  byPage: Record<string, Record<string, PageEntry>>;
};

interface CsrState {
  byPid: Record<string, ClientPublication>;
  initialized: Record<RendererName, boolean>;
}

const forEachRenderer = <Fields extends object>(type: (name: string) => string) => ({
  pdf: defineAction<Fields>(type("PDF")),
  tiff: defineAction<Fields>(type("TIFF")),
  raster: defineAction<Fields>(type("RASTER")),
});

export const setDocument = forEachRenderer<{ pid: string; document: ClientDocument }>(
  (name) => `csr/SET_${name}_DOCUMENT`,
);
export const setRendererInitialized = forEachRenderer<{ initialized: boolean }>(
  (name) => `csr/SET_${name}_RENDERER_INITIALIZED`,
);
export const setPdfPage = defineAction<PageRef & { format: string; page: RenderedPage }>("csr/SET_PDF_PAGE");
export const setPdfPageText = defineAction<PageRef & { format: string; text: PageText }>(
  "csr/SET_PDF_PAGE_TEXT",
);
export const setTiffPage = defineAction<PageRef & { page: RenderedPage }>("csr/SET_TIFF_PAGE");
export const setRaster = defineAction<
  PageRef & { uri: string; dataUrl: string; name: string; mimeType: string }
>("csr/SET_RASTER");
export const setPageDimensions = defineAction<PageRef & { dimensions: Size }>("csr/SET_PAGE_DIMENSIONS");
export const setPageMatrix = defineAction<PageRef & { matrix: Matrix }>("csr/SET_PAGE_MATRIX");

function withPublication(state: CsrState, pid: string, changes: Partial<ClientPublication>): CsrState {
  return { ...state, byPid: { ...state.byPid, [pid]: { byPage: {}, ...state.byPid[pid], ...changes } } };
}

function withEntry(state: CsrState, action: PageRef & { format?: string }, changes: PageEntry): CsrState {
  const { pid, index, format = "fullcolor" } = action;
  const byPage = state.byPid[pid]?.byPage;
  const page = { ...byPage?.[index], [format]: { ...byPage?.[index]?.[format], ...changes } };
  return withPublication(state, pid, { byPage: { ...byPage, [index]: page } });
}

/** The documents that are rendered in the page. */
export const csr = defineSlice<CsrState>(
  "csr",
  { byPid: {}, initialized: { pdf: false, tiff: false, raster: false } },
  (on) => {
    for (const name of ["pdf", "tiff", "raster"] as const) {
      on(setDocument[name], (state, { pid, document }) => withPublication(state, pid, { [name]: document }));
      on(setRendererInitialized[name], (state, { initialized }) => ({
        ...state,
        initialized: { ...state.initialized, [name]: initialized },
      }));
    }
    on(setPdfPage, (state, action) => withEntry(state, action, { page: action.page }));
    on(setPdfPageText, (state, action) => withEntry(state, action, { text: action.text }));
    on(setTiffPage, (state, action) => withEntry(state, action, { page: action.page }));
    on(setRaster, (state, { name, dataUrl, mimeType, ...page }) =>
      withEntry(state, page, { image: { name, dataUrl, mimeType } }),
    );
    on(setPageDimensions, (state, action) =>
      withEntry(state, action, { world: boxOfSize(action.dimensions) }),
    );
    on(setPageMatrix, (state, action) => withEntry(state, action, { matrix: action.matrix }));
    on(unloadPages, (state, { pageKeys }) => ({ ...state, byPid: withoutPages(state.byPid, pageKeys) }));
    on(closeDocument, (state) => ({ ...state, byPid: {} }));
  },
);
