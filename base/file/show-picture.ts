import { readAsDataUrl } from "./data-url.ts";

/** Files of these types hold nothing but pixels, also when the browser opens them in a window of their own. */
const pixels = /^image\/(?:avif|bmp|gif|jpeg|png|webp)$/;

/**
 * An address for the picture in a file that somebody else has made. A `blob:` address belongs to this page's origin, and so
 * would the scripts of an SVG or HTML file that the browser opens from there. A `data:` address has no origin.
 */
export const pictureAddress = async (file: Blob): Promise<string> =>
  pixels.test(file.type) ? URL.createObjectURL(file) : readAsDataUrl(file);

/** Shows such a picture until the returned function is called. One that can't be read raises the element's "error". */
export function showPicture(image: HTMLImageElement, file: Blob): () => void {
  let isShown = true;
  let address = "";
  const show = (found: string) => {
    address = found;
    if (isShown) image.src = address;
    else URL.revokeObjectURL(address);
  };
  pictureAddress(file).then(show, () => isShown && image.dispatchEvent(new Event("error")));
  return () => {
    isShown = false;
    URL.revokeObjectURL(address);
  };
}
