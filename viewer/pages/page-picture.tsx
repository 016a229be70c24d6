import { useEffect, useEffectEvent, useRef } from "react";
import type { Size } from "#viewer/services";
import type { DrawnPicture } from "#viewer/store";
import type { PictureAnswer, PictureCall } from "./picture-worker.ts";
import PictureWorker from "./picture-worker.ts?worker&inline";

const leadingImage =
  /^((?:<\?xml[^>]*>)?\s*<svg\b[^>]*>)\s*<image\b([^>]*?)href="data:image\/(?:png|jpeg|gif|webp);base64,([^"]*)"([^>]*)\/>/;

/** Milliseconds for which a zoom must rest before the picture is decoded again. */
const redrawDelay = 120;

/**
 * Takes the picture, in base64, out of a page that starts with one over its whole area, as rendered and scanned pages do.
 * Browsers keep the decoded pixels of images long after their elements are gone; a canvas frees them at once.
 */
export function extractPicture(svg: string, page: Size): { svg: string; picture?: string } {
  const [whole, start = "", before = "", picture, after = ""] = leadingImage.exec(svg) ?? [];
  const attributes = before + after;
  const covers = (side: keyof Size) =>
    Number(new RegExp(`\\s${side}="([^"]*)"`).exec(attributes)?.[1]) === page[side];
  if (!whole || !covers("width") || !covers("height") || /\s(?:x|y|transform)=/.test(attributes))
    return { svg };
  return { svg: start + svg.slice(whole.length), picture };
}

let worker: Worker | undefined;

/** Draws all pictures. Whoever asks for a page calls for it, so that it has started once the page arrives. */
export function pictureWorker(): Worker {
  worker ??= new PictureWorker();
  return worker;
}

/** A canvas that the worker draws on. It has the attribute "data-drawn" while it shows a picture. */
class PictureCanvas {
  /** Numbers the canvases and the drawings. */
  static #count = 0;
  /** The browser is slow to free what a canvas holds, so those of pages that have gone are used again. */
  static readonly #idle: PictureCanvas[] = [];

  readonly element = Object.assign(document.createElement("canvas"), {
    className: "qv-ny-page-picture",
    width: 1,
    height: 1,
  });
  readonly #id = PictureCanvas.#count++;
  /** The latest drawing. A late answer to an earlier one may belong to another page. */
  #awaited: { serial: number; onError(): void } | undefined;

  static acquire(): PictureCanvas {
    const canvas = PictureCanvas.#idle.shift() ?? new PictureCanvas();
    canvas.element.removeAttribute("data-drawn");
    return canvas;
  }

  private constructor() {
    pictureWorker().addEventListener("message", ({ data }: MessageEvent<PictureAnswer>) => {
      if (data.serial !== this.#awaited?.serial) return;
      this.element.toggleAttribute("data-drawn", data.isDrawn);
      if (!data.isDrawn) this.#awaited.onError();
    });
    this.#send({ canvas: this.element.transferControlToOffscreen() });
  }

  async draw(source: string | DrawnPicture, pixels: number, onError: () => void) {
    const serial = PictureCanvas.#count++;
    this.#awaited = { serial, onError };
    const picture = typeof source === "string" ? source : await source.draw(pixels).catch(() => undefined);
    if (this.#awaited?.serial !== serial) return typeof picture === "object" && picture.close();
    if (picture) this.#send({ drawing: { serial, picture, pixels } });
    else onError();
  }

  release(): void {
    this.#awaited = undefined;
    this.#send({});
    this.element.remove();
    PictureCanvas.#idle.push(this);
  }

  #send(call: Omit<PictureCall, "id">): void {
    const transfer = [call.canvas, call.drawing?.picture].filter((part) => typeof part === "object");
    pictureWorker().postMessage({ ...call, id: this.#id }, transfer);
  }
}

interface PagePictureProps {
  /** A text is an image file in base64. */
  picture: string | DrawnPicture;
  pixels: number;
  /** The picture can't be decoded. */
  onError(): void;
}

/** Fills its parent with a picture of at most `pixels` across. The one before shows until that is drawn. */
export function PagePicture({ picture, pixels, onError }: PagePictureProps) {
  const reportError = useEffectEvent(onError);
  const frame = useRef<HTMLDivElement>(null);
  const canvas = useRef<PictureCanvas>(undefined);
  useEffect(() => {
    const acquired = PictureCanvas.acquire();
    canvas.current = acquired;
    frame.current?.append(acquired.element);
    return () => acquired.release();
  }, []);
  useEffect(() => {
    const delay = canvas.current?.element.hasAttribute("data-drawn") ? redrawDelay : 0;
    const timer = setTimeout(() => canvas.current?.draw(picture, pixels, () => reportError()), delay);
    return () => clearTimeout(timer);
  }, [picture, pixels]);
  return <div ref={frame} />;
}
