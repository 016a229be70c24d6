/*
 * Draws the redaction areas of one page as filled shapes in an overlay. The page's markups come
 * from the store and are narrowed to redactions, and their areas are turned from page coordinates
 * into paths for the given rotation.
 */
import { useMemo } from "react";
import { rotatedSize, worldToDevice } from "#viewer/services";
import { selectPageBox, selectPublication } from "#viewer/store";
import { type RedactionCoverProps, useSelector } from "#viewer/ui";
import { mapPoints } from "../model/geometry.ts";
import { pathData } from "../render/svg-node.ts";
import { areasOf, redactionColorOf } from "../render/text.ts";
import { selectPageMarkups } from "../state/markups.ts";
import { redactionsAmong } from "../state/redaction.ts";

/** The areas of a page's redactions, without peeks. */
export function RedactionCover({ rotation, ...page }: RedactionCoverProps) {
  const pageMarkups = useSelector((state) => selectPageMarkups(state, page));
  const redactions = useMemo(() => redactionsAmong(pageMarkups), [pageMarkups]);
  const ownBox = useSelector((state) => selectPublication(state, page.pid)?.pageBoxes[page.index]);
  const likelyBox = useSelector((state) => selectPageBox(state, page));
  // The page's own box comes first, then the extents kept with the first redaction, then the
  // store's estimate, so areas can be placed before the page's box is known.
  const world = ownBox ?? redactions[0]?.pageExtents ?? likelyBox;
  // Stands after all the hooks, which React needs to run in the same order on every render.
  if (redactions.length === 0) return null;
  const { width, height } = rotatedSize(world, rotation);
  // Drawn at scale 1. The view box has the same unscaled size, so the overlay can be stretched to
  // any zoom.
  const matrix = worldToDevice(world, 1, rotation);
  return (
    <svg className="qv-ny-page-marks" viewBox={`0 0 ${width} ${height}`} aria-hidden>
      {redactions.flatMap((redaction) =>
        areasOf(redaction).map((area) => {
          const d = pathData(mapPoints(matrix, area), true);
          return <path key={`${redaction.id} ${d}`} d={d} fill={redactionColorOf(redaction)} />;
        }),
      )}
    </svg>
  );
}
