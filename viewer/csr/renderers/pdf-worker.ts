import { init } from "@embedpdf/pdfium";
import { messageOf } from "#base/result";
import {
  Engine,
  FieldWriter,
  type PackedText,
  type Page,
  PageRest,
  PdfError,
  PdfFile,
  type Script,
  StandInFonts,
  TextWriter,
} from "#pdf";
import type { Size } from "#viewer/services";
import { damagedFile, type PageLink, protectedFile, type Renderer } from "./renderer.ts";
import { serveRenderer } from "./serve.ts";
import { showsPrint } from "./shows-print.ts";

/** Of a picture. Some files have pages of many kilometers. */
const [maxPixels, longestSide] = [20_000_000, 16_000];
/** Letter, for a page that tells no size. */
const standardSize: Size = { width: 612, height: 792 };

const messages = {
  damaged: damagedFile,
  protected: protectedFile,
  "too large": "clientSideRenderingTooLarge",
};

/** Where the regular and the bold font of each script are. */
export type FontUrls = Record<Script, { regular: string; bold: string }>;

export interface PdfAssets {
  /** PDFium. */
  module: WebAssembly.Module;
  fontUrls: FontUrls;
}

/** PDFium and the file ask for a font at once. So those that aren't loaded are noted. */
class FontFiles {
  readonly #files = new Map<string, Uint8Array>();
  readonly #missing = new Set<string>();

  constructor(private readonly urls: FontUrls) {}

  read = (script: Script, isBold: boolean): Uint8Array | undefined => {
    const url = this.urls[script][isBold ? "bold" : "regular"];
    const file = this.#files.get(url);
    if (!file) this.#missing.add(url);
    return file;
  };

  /** Undefined if none is missing. */
  loadMissing(): Promise<unknown> | undefined {
    const urls = [...this.#missing];
    this.#missing.clear();
    return urls.length > 0 ? Promise.all(urls.map((url) => this.#load(url))) : undefined;
  }

  async #load(url: string): Promise<void> {
    const answer = await fetch(url).catch(() => undefined);
    if (!answer?.ok) throw new Error("clientSideRenderingUnavailable");
    this.#files.set(url, new Uint8Array(await answer.arrayBuffer()));
  }
}

class PdfRenderer implements Renderer {
  readonly pages: Size[];
  readonly #file: PdfFile;
  /** Pages are prepared one after the other. */
  #latest: Promise<unknown> = Promise.resolve();

  constructor(
    private readonly engine: Engine,
    file: ArrayBuffer,
    private readonly fonts: FontFiles,
  ) {
    const standIns = new StandInFonts(engine, fonts.read);
    const openWriter = (document: number) =>
      new TextWriter(engine, document, (script) => fonts.read(script, false));
    const fieldWriter = new FieldWriter(openWriter, true);
    this.#file = new PdfFile(engine, new Uint8Array(file), standIns, fieldWriter);
    this.pages = this.#file.sizes.map((size) => size ?? standardSize);
  }

  /** A page that has its fonts is ready at once. After a failure, the next call tries again. */
  prepare(index: number): Promise<void> {
    const ready = this.#latest.then(() => this.#provideFonts(index));
    this.#latest = ready.catch(() => undefined);
    return ready;
  }

  async #provideFonts(index: number): Promise<void> {
    this.#file.page(index);
    const loading = this.fonts.loadMissing();
    if (!loading) return;
    this.#file.releaseFonts();
    await loading;
    await this.#provideFonts(index);
  }

  render(index: number, scale: number): Promise<ImageBitmap> {
    const { data, width, height } = this.#draw(this.#file.page(index), scale);
    return createImageBitmap(new ImageData(data, width, height));
  }

  text(index: number, hasPlaces: boolean): PackedText {
    const page = this.#file.page(index);
    return page.read(hasPlaces ? page.toPoints : undefined);
  }

  find(index: number, expression: RegExp): PackedText {
    const page = this.#file.page(index);
    const { text } = page.read();
    const ranges = Array.from(text.matchAll(expression), (match) => ({
      start: match.index,
      length: match[0].length,
    }));
    return ranges.length > 0 ? page.read(page.toPoints, ranges) : { text: "", corners: new Float32Array() };
  }

  copy(): ArrayBuffer {
    return this.#file.copy();
  }

  showsMoreWords(index: number): boolean {
    return this.#file.withCopy(index, (page) => {
      const rest = new PageRest(this.engine, page);
      if (rest.hasLetters || !rest.hasMore) return rest.hasLetters;
      rest.hideOthers();
      return showsPrint((scale) => this.#draw(page, scale));
    });
  }

  links(index: number): PageLink[] {
    const pageHeight = this.pages[index]?.height ?? 0;
    return this.#file.links(index).map(({ box: { left, top, width, height }, page, address }) => ({
      box: { llx: left, lly: pageHeight - top - height, urx: left + width, ury: pageHeight - top },
      type: page === undefined ? 1 : 2,
      uri: String(page ?? address),
    }));
  }

  missingScripts(index: number): string[] {
    return this.#file.needsOf(index).missing;
  }

  /** The pixels are overwritten by the next drawing. */
  #draw(page: Page, wantedScale: number) {
    const { size } = page;
    const scale = Math.min(
      wantedScale,
      Math.sqrt(maxPixels / (size.width * size.height)),
      longestSide / Math.max(size.width, size.height),
    );
    const [width, height] = [Math.ceil(size.width * scale), Math.ceil(size.height * scale)];
    return { data: page.draw({ width, height }), width, height };
  }
}

const describe = (error: unknown) => (error instanceof PdfError ? messages[error.reason] : messageOf(error));

let instantiate: (module: WebAssembly.Module) => void;
/** The library's script starts while the module and the file are still on their way. A worker opens one file. */
const library = init({
  instantiateWasm(imports, receive) {
    instantiate = (module) => receive(new WebAssembly.Instance(module, imports));
    return {};
  },
  // Otherwise it resolves an address against the worker's own, which as a blob is no base.
  locateFile: (name) => name,
  // It tells every ten seconds that it still waits.
  printErr() {},
});

serveRenderer<PdfAssets>(async (file, { module, fontUrls }) => {
  instantiate(module);
  const engine = new Engine(await library);
  const renderer = new PdfRenderer(engine, file, new FontFiles(fontUrls));
  // Most documents open at their first page. This worker looks for its fonts while the viewer prepares to show it.
  setTimeout(() => renderer.prepare(0).catch(() => undefined));
  return renderer;
}, describe);
