/*
 * Draws the frame and handles around the selected markups on a page. Each markup's outline becomes
 * a box with an angle, which is widened a little and mapped to the screen, giving a path and a
 * function that places handles on it. The `data-handle` attributes name what was grabbed: a side
 * or corner, "rotate", or the index of a point. Sizes are given in screen pixels and stay the same
 * at every zoom.
 */
import { applyToPoint, compose, type Point, rotation } from "#base/matrix";
import type { PageLayerProps } from "#viewer/ui";
import {
  between,
  boxAround,
  centerOf,
  cornersOf,
  distance,
  type Handle,
  handles,
  mapPoints,
  sidesOfHandle,
} from "../model/geometry.ts";
import type { Markup } from "../model/markup.ts";
import { pathData } from "../render/svg-node.ts";
import { type Frame, frameOf } from "../tools/gestures.ts";
import { outlineOf } from "../tools/registry.ts";

// Screen pixels.
const padding = 7;
const handleSize = 8;
const rotationHandleDistance = 18;

/**
 * Looked up by a handle's position modulo 4, so handles four places apart in the list, such as 1
 * and 5, share a cursor.
 */
const cursors = ["nwse-resize", "ns-resize", "nesw-resize", "ew-resize"];

/** One markup gets its handles. Several get a box by which they move together. */
export function SelectionFrame({ page, markups }: { page: PageLayerProps; markups: Markup[] }) {
  const frames = markups.map((markup) => ({
    markup,
    ...onScreen(frameOf(outlineOf(markup), markup.matrix), page),
  }));
  const [single] = frames;
  if (!single) return null;
  if (frames.length > 1) {
    // The common box has angle 0 whatever the angles of the markups in it, while each markup still
    // gets its own outline.
    const around = onScreen({ box: boxAround(markups.flatMap(outlineOf)), angle: 0 }, page);
    return (
      <>
        <path className="qv-ny-markup-frame" d={frames.map(({ d }) => d).join("")} />
        <path id={markups.map(({ id }) => id).join(",")} className="qv-ny-markup-box" d={around.d} />
      </>
    );
  }

  const { markup, d, placeOf } = single;
  // Empty for a markup whose points cannot be edited, which therefore keeps its frame.
  const points = markup.pointsEditable ? mapPoints(page.worldToDeviceMatrix, markup.points) : [];
  // The two points of a straight line say all about it.
  const isFramed = points.length !== 2;
  // Text is offered just its left and right handles, unless it runs up or down the screen, where
  // all of them are offered.
  const offered = handles.filter(
    (handle) => markup.type !== "text" || handle === "left" || handle === "right" || isSideways(markup, page),
  );
  const [top, bottom] = [placeOf("top"), placeOf("bottom")];
  // The negative share leads past the top, away from the bottom. With the two 90 pixels apart it
  // is -18 / 90 = -0.2, which puts the handle 18 pixels outside the frame.
  const pivot = between(top, bottom, -rotationHandleDistance / distance(top, bottom));
  return (
    <>
      {isFramed && <path className="qv-ny-markup-frame" d={d} />}
      {isFramed && markup.rotatable && (
        <circle data-handle="rotate" cx={pivot.x} cy={pivot.y} r={handleSize / 2 + 1} />
      )}
      {isFramed &&
        markup.resizeable &&
        offered.map((handle) => {
          const { x, y } = placeOf(handle);
          const square = {
            x: x - handleSize / 2,
            y: y - handleSize / 2,
            width: handleSize,
            height: handleSize,
          };
          return (
            <rect
              key={handle}
              data-handle={handle}
              cursor={cursors[handles.indexOf(handle) % 4]}
              {...square}
            />
          );
        })}
      {points.map(({ x, y }, position) => (
        <circle
          // biome-ignore lint/suspicious/noArrayIndexKey: a point is known by its position
          key={position}
          className="qv-ny-markup-point"
          data-handle={position}
          cx={x}
          cy={y}
          r={handleSize / 2}
        />
      ))}
    </>
  );
}

/** Whether a markup's own x axis runs up or down the screen. */
function isSideways({ matrix }: Markup, { rotation: degrees }: PageLayerProps): boolean {
  // `a` and `b` say where the x axis points after both rotations. A quarter turn gives 0 and 1 in
  // size, so it counts as sideways. At 30 degrees they are about 0.87 and 0.5, so it does not.
  const { a, b } = compose(rotation(-degrees), matrix ?? rotation(0));
  return Math.abs(b) > Math.abs(a);
}

/** A frame's outline and the places of its handles, a little outside the markup. */
function onScreen({ box, angle }: Frame, page: PageLayerProps) {
  // Dividing by the scale cancels the zoom: at scale 2 the margin is 3.5 page units, which is 7
  // pixels on the screen.
  const margin = padding / page.scale;
  const ll = { x: box.ll.x - margin, y: box.ll.y - margin };
  const ur = { x: box.ur.x + margin, y: box.ur.y + margin };
  // The box is given before its rotation, so it is turned by its angle first and then mapped to
  // the screen.
  const matrix = compose(page.worldToDeviceMatrix, rotation(angle));
  return {
    d: pathData(mapPoints(matrix, cornersOf({ ll, ur })), true),
    placeOf(handle: Handle): Point {
      // The page's rotation is needed to find which sides of the box a handle stands for. A handle
      // on no left or right side sits at the center's x, and one on no top or bottom side at its
      // y.
      const { top, right, bottom, left } = sidesOfHandle(handle, page.rotation);
      const { x, y } = centerOf(box);
      return applyToPoint(matrix, { x: left ? ll.x : right ? ur.x : x, y: bottom ? ll.y : top ? ur.y : y });
    },
  };
}
