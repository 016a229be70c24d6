/*
 * Turns a session file into page pictures and keeps them in a store that a view can subscribe to.
 * Opening it converts the file if needed, makes a slot for each resulting TIFF file and draws the
 * first page; other pages are drawn when they are shown. Each step returns the status text that
 * remains, while a shared wrapper sets and clears the busy flag. A file that the service has lost
 * is fetched from the content service, uploaded again and prepared from the start. Call open
 * first, since it sets the signal that the later calls use.
 */
import { createStore } from "zustand/vanilla";
import { readList, readRecord, readText } from "#base/json";
import { type Failure, failure, messageOf, type Result } from "#base/result";
import { drawUpright, readTiff, type TiffPage } from "#base/tiff";
import { objectPath } from "#content/objects";
import { contentAddress } from "#content/publications";
import {
  captureErrorCode,
  captureErrorText,
  convertImages,
  type FileReference,
  getCaptureSessionFile,
  referenceTo,
  uploadInPieces,
} from "#perspectives/services/clients/capture";
import { isTokenFailure } from "#perspectives/services/clients/tokens";
import { notify } from "#shell/context";
import { expectFile, expectJson, request, serviceRequest } from "#shell/net";
import type { TaskDocument } from "./requests.ts";

/** Screen pixels. The picture is scaled as a whole to the room that it has. */
export const displayWidth = 1000;

export interface PagePicture {
  url: string;
  displayHeight: number;
  /** Screen pixels per inch of the page. */
  scale: number;
}

/** A page is the image at `index` in a TIFF file. */
interface PageSlot {
  fileId: string;
  index: number;
  /**
   * Missing until the page has been drawn. It then stays, so going back to the page needs no
   * download.
   */
  picture?: PagePicture;
}

export interface FilePagesState {
  pages: readonly PageSlot[];
  current: number;
  status: string;
  isBusy: boolean;
  /** Set once the document has been uploaded again. */
  newFileId: string;
}

export type FileSource = Pick<TaskDocument, "fileId" | "query" | "objectId">;

/** The pages of a session file as pictures. Other formats than TIFF are converted, and a lost file is uploaded again. */
export class FilePages {
  /**
   * Busy from the start, so a view doesn't offer another try before open has been called.
   */
  readonly store = createStore<FilePagesState>(() => ({
    pages: [],
    current: 0,
    status: "",
    isBusy: true,
    newFileId: "",
  }));
  #signal: AbortSignal | undefined;
  /** The file that was downloaded last. */
  #tiff: { fileId: string; images: TiffPage[] } | undefined;
  /**
   * This flag and the next allow one attempt each in the life of the object. Without them
   * #prepare, #getPage and #recover could call one another without end.
   */
  #wasReuploaded = false;
  #wasConvertedAgain = false;

  constructor(private readonly source: FileSource) {}

  open(signal: AbortSignal): Promise<void> {
    this.#signal = signal;
    return this.#whileBusy(() => this.#prepare());
  }

  /** After a failure: loads the current page again, or the whole file when it has no pages yet. */
  retry(): Promise<void> {
    const { pages, current } = this.store.getState();
    return this.#whileBusy(() => (pages.length > 0 ? this.#getPage(current) : this.#prepare()));
  }

  /** Does nothing while another page is on its way. */
  async show(page: number): Promise<void> {
    if (!this.store.getState().isBusy) await this.#whileBusy(() => this.#getPage(page));
  }

  /** `work` gives the status that remains. */
  async #whileBusy(work: () => Promise<string>): Promise<void> {
    // Work reports an expected failure through the text it returns. After an abort the closing
    // state isn't written, so the store stays busy.
    const signal = this.#signal;
    this.store.setState({ isBusy: true });
    const status = await work();
    if (!signal?.aborted) this.store.setState({ isBusy: false, status });
  }

  #report(status: string): void {
    this.store.setState({ status });
  }

  async #prepare(): Promise<string> {
    // A file that was uploaded again takes precedence over the source's own, which is how #recover
    // makes this method start over with the new one.
    const file = referenceTo(this.store.getState().newFileId || this.source.fileId, "TestImage");
    if (!file.ok) return file.reason;
    let files = [file.data];
    if (file.data.fileType !== "tif") {
      this.#report("Image not TIFF, converting");
      const converted = await convertImages(files, { query: this.source.query }, { signal: this.#signal });
      if (!converted.ok) return this.#explainConversion(converted);
      files = converted.data;
    }
    if (files.length === 0) return "Could not convert image, check the log";
    // One slot for each file for now, pointing to its first image. This drops earlier slots and
    // pictures, and #getPage(0) leads back to the first page, even when a later one had failed.
    this.store.setState({ pages: files.map(({ value }) => ({ fileId: value, index: 0 })) });
    return this.#getPage(0);
  }

  #explainConversion(failed: Failure): string | Promise<string> {
    if (isTokenFailure(failed)) return "Error getting a Capture token";
    const code = captureErrorCode(failed);
    // Treated as a lost file, like status 500 for the download in #getPage.
    if (code === "ER1044") return this.#recover();
    if (code) return `Could not convert image: ${captureErrorText(failed, "Check the log")}`;
    return "Could not convert image, check the log";
  }

  async #getPage(current: number): Promise<string> {
    const { pages } = this.store.getState();
    const slot = pages[current];
    if (!slot) return "";
    // Set before the download, so the bar shows the new number at once and a retry after a failure
    // loads this page.
    this.store.setState({ current });
    if (slot.picture) return "";
    const { fileId } = slot;
    try {
      // Images of one TIFF share a download. Only the last file is kept, so moving to an undrawn
      // page of another file downloads that one.
      if (this.#tiff?.fileId !== fileId) {
        this.#report("Getting the TIFF page");
        const options = { query: this.source.query, signal: this.#signal };
        const file = await getCaptureSessionFile(fileId, "arraybuffer", options);
        if (isTokenFailure(file)) return "Error getting a Capture token.";
        // The await keeps a rejection of #recover inside this try block.
        if (!file.ok && file.status === 500) return await this.#recover();
        if (!file.ok) return "Cannot get the TIFF image from the server. Check console.";
        this.#tiff = { fileId, images: readTiff(file.data) };
      }
      const { images } = this.#tiff;
      const picture = drawPage(images[slot.index]);
      // Only the download tells how many pages a file has.
      const further =
        slot.index === 0 ? images.slice(1).map((_, index) => ({ fileId, index: index + 1 })) : [];
      // Puts the further images right behind their first, ahead of the next file. If files A and B
      // have a slot each and A holds 3 images, the slots become A0, A1, A2, B0. This happens once
      // for each file, because a slot with a picture returns early above.
      this.store.setState({ pages: pages.toSpliced(current, 1, { ...slot, picture }, ...further) });
      return "";
    } catch (error) {
      // Reading or drawing has thrown. An id that doesn't end in TIF, in either case, gets one
      // more round through #prepare; otherwise the error goes to a notification and the status is
      // cleared.
      if (!/TIF$/i.test(fileId) && !this.#wasConvertedAgain) {
        this.#wasConvertedAgain = true;
        notify("warning", "Image is not tif, attempting conversion");
        return this.#prepare();
      }
      notify("error", messageOf(error) || "Error, check console");
      return "";
    }
  }

  /** The service has lost the file. */
  async #recover(): Promise<string> {
    const lost = "TIFF file does not seem to exist anymore.";
    if (!this.source.objectId) return `${lost} No CMS ID provided.`;
    this.#report(`${lost} Attempting reupload from CMS.`);
    if (this.#wasReuploaded) return "Already tried once, no success.";
    // Set before the upload, so a failed upload uses up the one attempt as well.
    this.#wasReuploaded = true;
    const uploaded = await this.#reupload();
    if (!uploaded.ok) return captureErrorText(uploaded);
    // Has to be stored before #prepare, which reads it from there.
    this.store.setState({ newFileId: uploaded.data.value });
    return this.#prepare();
  }

  /**
   * Looks up the primary rendition's address and name, downloads its content as a blob and uploads
   * that to Capture. Each step needs the result of the one before, and a failure ends the chain
   * with a text for the status.
   */
  async #reupload(): Promise<Result<FileReference>> {
    const signal = this.#signal;
    this.#report("Retrieving the blob ID.");
    const path = `${objectPath({ category: "file", type: "cms_file", id: this.source.objectId })}/contents`;
    const content = await request(serviceRequest("get", path, { signal }), expectJson(readPrimaryContent), {
      quiet: true,
    });
    if (!content.ok) return failure("Blob URL cannot be found. Check logs.");
    const { url, name } = content.data;
    this.#report(`Blob URL ${url} for ${name}`);
    const download = serviceRequest("get", url, { responseType: "blob", signal });
    const file = await request(download, expectFile(), { quiet: true });
    if (!file.ok) return failure("Cannot download the file, please check the logs");
    this.#report("Got the file, uploading to Capture.");
    return uploadInPieces(file.data, name, { signal });
  }
}

/**
 * Picks the rendition whose type is "primary" in any case. Gives null if there is none or it has
 * no blob id, since no address can be made then.
 */
function readPrimaryContent(answer: unknown): { url: string; name: string } | null {
  const renditions = readList(readRecord(readRecord(answer)._embedded).collection).map(readRecord);
  const primary = renditions.find(({ rendition_type }) => /^primary$/i.test(readText(rendition_type)));
  const blob_id = readText(primary?.blob_id);
  if (!primary || !blob_id) return null;
  const source = primary.source === "FILE_ID" ? primary.source : undefined;
  return { url: contentAddress({ blob_id, source }), name: readText(primary.name) };
}

/**
 * Makes a picture with square pixels. An upright image of 1600 by 1100 pixels at 200 by 100 per
 * inch measures 8 by 11 inches. At the finer 200 it becomes 1600 by 2200 pixels; the scale is 1000
 * / 8 = 125 and the display height 11 * 125 = 1375. An image without a resolution counts as 300 by
 * 300.
 */
function drawPage(image: TiffPage | undefined): PagePicture {
  if (!image) throw new Error("The file isn't a TIFF image.");
  const { width, height, orientation, resolution: { x, y } = { x: 300, y: 300 } } = image;
  const stored = contextOf(width, height);
  // putImageData ignores transformations, so the pixels first go onto a canvas of the stored size,
  // from which drawUpright can turn and stretch them.
  stored.putImageData(image.decode(), 0, 0);
  // A fax has fewer pixels per inch down than across.
  const sides = [width / x, height / y] as const;
  // TIFF orientations 5 to 8 are turned by a quarter, so width and height change places.
  const [inchesAcross, inchesDown] = orientation > 4 ? [sides[1], sides[0]] : sides;
  const dpi = Math.max(x, y);
  const upright = contextOf(Math.round(inchesAcross * dpi), Math.round(inchesDown * dpi));
  drawUpright(upright, stored.canvas, orientation);
  const scale = displayWidth / inchesAcross;
  return { url: upright.canvas.toDataURL(), displayHeight: inchesDown * scale, scale };
}

/**
 * Throws when the browser gives no drawing context. The catch in #getPage handles that like an
 * unreadable file.
 */
function contextOf(width: number, height: number): CanvasRenderingContext2D {
  const context = Object.assign(document.createElement("canvas"), { width, height }).getContext("2d");
  if (!context) throw new Error("The page is too large to show.");
  return context;
}
