import { type Bounds, type Engine, listOf } from "./engine.ts";
import type { Box } from "./lines.ts";

/** A place that leads to a page by its index, or to a web address. */
export interface PdfLink {
  box: Box;
  page?: number;
  address?: string;
}

const longestAddress = 4096;

/** @param boxOf puts a place in user space on the page as it is shown */
export function readLinks(
  engine: Engine,
  document: number,
  page: number,
  boxOf: (bounds: Bounds) => Box,
): PdfLink[] {
  const { api } = engine;
  return listOf(api.FPDFPage_GetAnnotCount(page), (position) => {
    const annotation = api.FPDFPage_GetAnnot(page, position);
    const link = api.FPDFAnnot_GetLink(annotation);
    const target = link ? targetOf(engine, document, link) : undefined;
    const [left, top, right, bottom] = engine.numbers("float", (out) =>
      api.FPDFAnnot_GetRect(annotation, out),
    );
    api.FPDFPage_CloseAnnot(annotation);
    return target ? [{ ...target, box: boxOf({ left, top, right, bottom }) }] : [];
  }).flat();
}

function targetOf(engine: Engine, document: number, link: number): Omit<PdfLink, "box"> | undefined {
  const { api } = engine;
  const destination = api.FPDFLink_GetDest(document, link);
  const page = destination ? api.FPDFDest_GetDestPageIndex(document, destination) : -1;
  if (page >= 0) return { page };
  const action = api.FPDFLink_GetAction(link);
  return engine.withBytes(new Uint8Array(longestAddress), (start) => {
    const length = action && api.FPDFAction_GetURIPath(document, action, start, longestAddress);
    return length > 1 && length <= longestAddress
      ? { address: new TextDecoder().decode(engine.memory.slice(start, start + length - 1)) }
      : undefined;
  });
}
