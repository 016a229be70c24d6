import { type RefCallback, useCallback } from "react";
import { showPicture } from "#base/file";

/** For the `ref` of an `img` that shows a file. The file may come from anybody. */
export const usePicture = (file: Blob): RefCallback<HTMLImageElement> =>
  useCallback((image) => (image ? showPicture(image, file) : undefined), [file]);
