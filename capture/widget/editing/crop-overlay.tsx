/*
 * Lets a user crop a page picture by dragging on it or by typing a width and height. The overlay
 * draws the cut-off margins as the four borders of one element, so what lies inside them is the
 * crop. Neither component keeps the crop: both report new borders through onCropChange and show
 * them once the parent passes them back. Pointers are handled in shown pixels, and reports are in
 * natural ones.
 */
import { type PointerEvent, useRef, useState } from "react";
import type { Point, Size } from "../page/coordinates.ts";
import { text } from "../services.ts";
import {
  type Borders,
  type CropAction,
  cropActions,
  cropSize,
  findCropAction,
  moveCropBox,
  rescaleBorders,
  resizeCropBox,
  sizeCropBox,
} from "./crop-box.ts";

/** Borders are in natural pixels, so the crop stays as it is at every zoom. */
export interface CropProps {
  borders: Borders;
  naturalImageDimensions: Size;
  onCropChange(borders: Borders): void;
}

/** Covers the page image, which shows at the size `shown`. With `autoCrop` it takes no input. */
export function ZRCropOverlayComponent(props: CropProps & { shown: Size; autoCrop: boolean }) {
  const { naturalImageDimensions: natural, shown, autoCrop, onCropChange } = props;
  const outerBorder = rescaleBorders(props.borders, natural, shown);
  const [cursor, setCursor] = useState("pointer");
  const drag = useRef<{ action: CropAction; from: Point; borders: Borders }>(undefined);

  // Measured from the outer edge of the borders, which is the corner of the picture. offsetX would
  // count from the padding edge of whichever element was hit.
  const pointOf = ({ clientX, clientY, currentTarget }: PointerEvent) => {
    const { left, top } = currentTarget.getBoundingClientRect();
    return { x: clientX - left, y: clientY - top };
  };
  const onPointerDown = (event: PointerEvent) => {
    if (event.button > 0) return;
    const from = pointOf(event);
    const action = findCropAction(outerBorder, shown, from);
    drag.current = { action, from, borders: outerBorder };
    // Moves keep arriving when the pointer leaves the overlay, and the drag ends with the loss of
    // the capture, be it by release or cancellation.
    event.currentTarget.setPointerCapture(event.pointerId);
    if (action === "pan") setCursor("move");
  };
  const onPointerMove = (event: PointerEvent) => {
    const point = pointOf(event);
    if (!drag.current) return setCursor(cropActions[findCropAction(outerBorder, shown, point)].cursor);
    const { action, from, borders } = drag.current;
    // Worked out from the borders at the press, because point minus from is the whole distance so
    // far. Moves to 10 and then 20 pixels give 20; added to the current borders they would give
    // 30.
    const changed =
      action === "pan"
        ? moveCropBox(borders, { x: point.x - from.x, y: point.y - from.y })
        : resizeCropBox(borders, shown, point, action);
    onCropChange(rescaleBorders(changed, shown, natural));
  };
  const onLostPointerCapture = () => {
    drag.current = undefined;
  };

  const { top, right, bottom, left } = outerBorder;
  return (
    <div
      className="zr-crop-outer-container"
      style={{
        borderWidth: `${top}px ${right}px ${bottom}px ${left}px`,
        cursor: autoCrop ? undefined : cursor,
      }}
      {...(!autoCrop && { onPointerDown, onPointerMove, onLostPointerCapture })}
    >
      <div className={autoCrop ? "zr-crop-inner-container zr-auto-crop" : "zr-crop-inner-container"}>
        {!autoCrop &&
          ["nw", "ne", "sw", "se"].map((corner) => (
            <span key={corner} className={`zr-crop-handle-${corner}`} />
          ))}
      </div>
    </div>
  );
}

/** The crop's width and height in natural pixels, to be typed. */
export function CropSizeFields({ borders, naturalImageDimensions: natural, onCropChange }: CropProps) {
  const size = cropSize(borders, natural);
  // An emptied field stays empty until a number is typed or it is left.
  const [emptySide, setEmptySide] = useState<keyof Size>();
  return (["width", "height"] as const).map((side) => (
    <label key={side}>
      {text(`crop.${side}`)}
      <input
        type="number"
        min={1}
        max={natural[side]}
        value={side === emptySide ? "" : Math.round(size[side])}
        onChange={({ target: { valueAsNumber: length } }) => {
          // An emptied field yields NaN, and NaN >= 1 is false, so it leaves the crop alone just
          // as 0 does.
          setEmptySide(length >= 1 ? undefined : side);
          if (length >= 1) onCropChange(sizeCropBox(borders, natural, { ...size, [side]: length }));
        }}
        onBlur={() => setEmptySide(undefined)}
      />
    </label>
  ));
}
