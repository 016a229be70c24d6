import { useEffect, useRef } from "react";
import type { Size } from "#viewer/services";
import type { PictureCall } from "./picture-worker.ts";
import PictureWorker from "./picture-worker.ts?worker&inline";

const leadingImage =
  /^((?:<\?xml[^>]*>)?\s*<svg\b[^>]*>)\s*<image\b([^>]*?)href="data:(image\/(?:png|jpeg|gif|webp));base64,([^"]*)"([^>]*)\/>/;

/** Milliseconds for which a zoom must rest before the picture is decoded again. */
const redrawDelay = 120;

/**
 * Takes the picture out of a page that starts with one over its whole area, as rendered and scanned pages do.
 * Browsers keep the decoded pixels of images long after their elements are gone; a canvas frees them at once.
 */
export function extractPicture(svg: string, page: Size): { svg: string; picture?: Blob } {
  const [whole, start = "", before = "", type, base64 = "", after = ""] = leadingImage.exec(svg) ?? [];
  const attributes = before + after;
  const covers = (side: keyof Size) =>
    Number(new RegExp(`\\s${side}="([^"]*)"`).exec(attributes)?.[1]) === page[side];
  if (!whole || !covers("width") || !covers("height") || /\s(?:x|y|transform)=/.test(attributes))
    return { svg };
  const binary = atob(base64);
  const bytes = new Uint8Array(binary.length);
  for (let position = 0; position < bytes.length; position++) bytes[position] = binary.charCodeAt(position);
  // The parts of a text keep the whole of it alive; a clone doesn't.
  return { svg: structuredClone(start + svg.slice(whole.length)), picture: new Blob([bytes], { type }) };
}

/** A canvas that the worker draws on. It has the attribute "data-drawn" while it shows a picture. */
class PictureCanvas {
  static #worker: Worker | undefined;
  static #count = 0;
  /** The browser is slow to free what a canvas holds, so those of pages that have gone are used again. */
  static readonly #idle: PictureCanvas[] = [];

  readonly element = Object.assign(document.createElement("canvas"), {
    className: "qv-ny-page-picture",
    width: 1,
    height: 1,
  });
  readonly #id = PictureCanvas.#count++;

  static acquire(): PictureCanvas {
    const canvas = PictureCanvas.#idle.shift() ?? new PictureCanvas();
    canvas.element.removeAttribute("data-drawn");
    return canvas;
  }

  private constructor() {
    PictureCanvas.#worker ??= new PictureWorker();
    PictureCanvas.#worker.addEventListener(
      "message",
      ({ data }) => data === this.#id && this.element.toggleAttribute("data-drawn", true),
    );
    this.send({ canvas: this.element.transferControlToOffscreen() });
  }

  send(call: Omit<PictureCall, "id">): void {
    PictureCanvas.#worker?.postMessage({ ...call, id: this.#id }, call.canvas ? [call.canvas] : []);
  }

  release(): void {
    this.send({});
    this.element.remove();
    PictureCanvas.#idle.push(this);
  }
}

/** Fills its parent with a picture of at most `pixels` across. The one before shows until that is drawn. */
export function PagePicture({ picture, pixels }: { picture: Blob; pixels: number }) {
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
    const timer = setTimeout(() => canvas.current?.send({ drawing: { picture, pixels } }), delay);
    return () => clearTimeout(timer);
  }, [picture, pixels]);
  return <div ref={frame} />;
}
