import type { GridReference } from "../layout/index.ts";
import type { ContextWith } from "../services/index.ts";

/** Tells screen readers where a gesture by keyboard has brought a control, or which size it has given it. */
export function announcePlace(
  { designer, strings }: ContextWith<"designer" | "strings">,
  area: GridReference | undefined,
  isResized = false,
): void {
  if (!area) return;
  const { gridPosition, gridSize } = strings.getLocalisationsForControl("designer");
  const [text, rows, columns] = isResized
    ? [gridSize, area.gridRowEnd, area.gridColumnEnd]
    : [gridPosition, area.gridRowStart, area.gridColumnStart];
  designer?.shadowRoot
    ?.querySelector(".kzrd-place-message")
    ?.replaceChildren(text.replace("{0}", String(rows)).replace("{1}", String(columns)));
}
