import { type CSSProperties, useEffect, useEffectEvent, useRef, useState } from "react";
import { uprightBitmap } from "#base/file";

interface ThumbnailImageProps {
  url: string;
  style: CSSProperties;
  /** With the height divided by the width. */
  onLoad(ratio: number): void;
  onError(): void;
}

/** Pixels on the longer side. */
const largestSide = 480;

/**
 * An image on a canvas. The browser would keep the decoded pixels of a thousand `img` elements after they are
 * gone, some 300 MB; those of a canvas go with it.
 */
export function ThumbnailImage({ url, style, onLoad, onError }: ThumbnailImageProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  /** A drawing without a size of its own gives no bitmap, and a damaged file gives none either. */
  const [hasBitmap, setHasBitmap] = useState(true);
  const report = useEffectEvent(onLoad);
  useEffect(() => {
    const context = canvas.current?.getContext("bitmaprenderer");
    let isShown = true;
    decode(url)
      .then(uprightBitmap)
      .then(
        (bitmap) => {
          if (!isShown || !context) return bitmap.close();
          const { width, height } = bitmap;
          Object.assign(context.canvas, { width, height });
          context.transferFromImageBitmap(bitmap);
          report(height / width);
        },
        () => setHasBitmap(false),
      );
    return () => {
      isShown = false;
      if (!context) return;
      // Emptying makes a blank bitmap of the canvas's size.
      Object.assign(context.canvas, { width: 1, height: 1 });
      context.transferFromImageBitmap(null);
    };
  }, [url]);
  const shared = { className: "thumbnail-image", "data-testid": "thumbnail-img", style };
  if (hasBitmap) return <canvas ref={canvas} {...shared} />;
  return (
    <img
      {...shared}
      alt=""
      src={url}
      draggable={false}
      onError={onError}
      onLoad={({ currentTarget: image }) => onLoad(image.naturalHeight / image.naturalWidth)}
    />
  );
}

async function decode(url: string): Promise<ImageBitmap> {
  // `image.decode()` would put the pixels into the browser's cache.
  const image = new Image();
  await new Promise((onload, onerror) => Object.assign(image, { onload, onerror, src: url }));
  const { naturalWidth: width, naturalHeight: height } = image;
  const scale = largestSide / Math.max(width, height);
  if (scale >= 1) {
    const bitmap = await createImageBitmap(image);
    if (bitmap.width === width && bitmap.height === height) return bitmap;
    // Where Chromium fails, Firefox gives a bitmap of another shape, which cuts the drawing off.
    bitmap.close();
    throw new Error("The drawing has no size of its own.");
  }
  return createImageBitmap(image, {
    resizeWidth: Math.ceil(width * scale),
    resizeHeight: Math.ceil(height * scale),
    resizeQuality: "medium",
  });
}
