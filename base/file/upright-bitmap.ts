/**
 * What `createImageBitmap` has made of somebody's file, for a canvas that takes it over whole. Photos are often stored lying
 * on a side, with a note that such a canvas drops.
 */
export function uprightBitmap(decoded: ImageBitmap): ImageBitmap {
  const canvas = new OffscreenCanvas(decoded.width, decoded.height);
  canvas.getContext("2d")?.drawImage(decoded, 0, 0);
  decoded.close();
  return canvas.transferToImageBitmap();
}
