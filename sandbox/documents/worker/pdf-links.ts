import { boxAround, type Link } from "../model.ts";
import { heap, pdfium, readNumbers, userToShown, withBytes } from "./pdfium.ts";

const LONGEST_ADDRESS = 4096;

/** The page's links to web addresses and to pages of its document. */
export function readLinks(document: number, page: number): Link[] {
  const toShown = userToShown(page);
  const links: Link[] = [];
  for (let position = 0; position < pdfium.FPDFPage_GetAnnotCount(page); position++) {
    const annotation = pdfium.FPDFPage_GetAnnot(page, position);
    const target = targetOf(document, pdfium.FPDFAnnot_GetLink(annotation));
    const [left, top, right, bottom] = readNumbers("float", (out) =>
      pdfium.FPDFAnnot_GetRect(annotation, out),
    );
    pdfium.FPDFPage_CloseAnnot(annotation);
    if (target) links.push({ box: boxAround([toShown(left, top), toShown(right, bottom)]), ...target });
  }
  return links;
}

function targetOf(document: number, link: number): Pick<Link, "page" | "address"> | undefined {
  if (!link) return undefined;
  const destination = pdfium.FPDFLink_GetDest(document, link);
  const page = destination ? pdfium.FPDFDest_GetDestPageIndex(document, destination) : -1;
  if (page >= 0) return { page };
  const action = pdfium.FPDFLink_GetAction(link);
  const address = withBytes(new Uint8Array(LONGEST_ADDRESS), (pointer) => {
    const length = action && pdfium.FPDFAction_GetURIPath(document, action, pointer, LONGEST_ADDRESS);
    return length > LONGEST_ADDRESS
      ? ""
      : new TextDecoder().decode(heap().slice(pointer, pointer + Math.max(0, length - 1)));
  });
  return address ? { address } : undefined;
}
