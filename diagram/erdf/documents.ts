/*
 * Turns a diagram into XHTML with embedded RDF, derives RDF/XML from that text, and shows, saves
 * or transforms such results. The XHTML is the source of the rest: a `DataManager` on a blank
 * document writes the shapes' divs, and the RDF path parses the finished text back with `ERDF` and
 * groups its triples by subject. Failures end in an empty text or -1 instead of an exception where
 * callers are told so.
 */
import { saveFile } from "#base/file";
import { parseXml } from "#base/xml";
import { Log } from "#diagram/core";
import type { Diagram } from "#diagram/shapes";
import { diagramNamespace } from "#diagram/stencilsets";
import { DataManager } from "./data-manager.ts";
import { ERDF } from "./erdf-parser.ts";
import { graft, serialize, XMLNS, xmlDeclaration } from "./markup.ts";
import type { Triple } from "./triples.ts";

/**
 * Each key becomes a `schema.` link in the head, from which the parser learns the prefix. It
 * lowercases them, so `dcTerms` is read back as `dcterms`.
 */
const schemas = {
  dc: "http://purl.org/dc/elements/1.1/",
  dcTerms: "http://purl.org/dc/terms/",
  diagram: `${diagramNamespace}#`,
  model: `${diagramNamespace}/model#`,
  view: `${diagramNamespace}/view#`,
};

/** The diagram as an XHTML document with embedded RDF. The page itself stays untouched. */
export function getSerializedDOM(diagram: Diagram): string {
  const head = graft(XMLNS.XHTML, null, [
    "head",
    { profile: XMLNS.ERDF },
    ...Object.entries(schemas).map(([prefix, href]) => ["link", { rel: `schema.${prefix}`, href }]),
    ["base", { href: pageAddress() }],
  ]);
  // A blank document for each call, so that writing the divs can't touch those in the open page.
  const body = new DataManager(document.implementation.createHTMLDocument()).serializeDOM(diagram);
  // `serialize` is told to leave out namespace declarations, so the root must declare XHTML.
  // Without it the parser would find neither head nor body.
  const namespaces = `xmlns="${XMLNS.XHTML}" xmlns:diagram="${schemas.diagram}" xmlns:model="${schemas.model}" xmlns:rdf="${XMLNS.RDF}" xmlns:atom="http://www.w3.org/2005/Atom"`;
  return `<?xml version="1.0" encoding="utf-8"?><html ${namespaces}>${serialize(head, true)}<body>${body}</body></html>`;
}

/** The triples of `getSerializedDOM` as RDF/XML. The empty text if they can't be written. */
export function getRDFFromDOM(diagram: Diagram): string {
  try {
    const triples: Triple[] = [];
    const parser = new ERDF((triple) => triples.push(triple));
    parser.run(parseXml(getSerializedDOM(diagram)));
    // The schemas are complete only after `run`, which collects them from the head. `rdf` is added
    // because type triples use that prefix without any link declaring it.
    return xmlDeclaration + writeRdf(triples, new Map([...parser.schemas, ["rdf", XMLNS.RDF]]));
  } catch (error) {
    Log.error("error serializing %0", error);
    return "";
  }
}

function writeRdf(triples: readonly Triple[], namespaces: ReadonlyMap<string, string>): string {
  const rdf = parseXml(`<rdf:RDF xmlns:rdf="${XMLNS.RDF}"/>`);
  rdf.documentElement.setAttribute("xml:base", pageAddress());
  const descriptions = new Map<string, Element>();
  for (const { subject, predicate, object } of triples) {
    const { prefix, name } = predicate;
    // Declarations of prefixes serve as namespaces here, not as statements.
    if (prefix === "schema") continue;
    // Triples with the same subject share one description, in the order in which subjects first
    // appear.
    const description =
      descriptions.get(subject.value) ?? graft(XMLNS.RDF, rdf.documentElement, ["rdf:Description"]);
    descriptions.set(subject.value, description);
    description.setAttributeNS(XMLNS.RDF, "rdf:about", subject.value);
    const property = rdf.createElementNS(namespaces.get(prefix) ?? null, `${prefix}:${name}`);
    if (object.isResource()) property.setAttributeNS(XMLNS.RDF, "rdf:resource", object.value);
    else property.textContent = object.value;
    description.append(property);
  }
  return new XMLSerializer().serializeToString(rdf);
}

const pageAddress = (): string => location.origin + location.pathname;

/** Applies an XSL stylesheet. The empty text if an argument is empty, -1 if the transformation fails. */
export async function doTransform(data: string, stylesheetUrl: string): Promise<string | -1> {
  if (!data || !stylesheetUrl) return "";
  // A network failure becomes undefined and so ends like an error status, in -1.
  const response = await fetch(stylesheetUrl).catch(() => undefined);
  if (!response?.ok) {
    Log.error("XSL load failed");
    return -1;
  }
  try {
    const processor = new XSLTProcessor();
    processor.importStylesheet(parseXml(await response.text()));
    const result = new XMLSerializer().serializeToString(
      processor.transformToFragment(parseXml(data), document),
    );
    // A transformation that yields just the text `7` has no declaration yet; a second one would
    // make the XML malformed.
    return result.startsWith("<?xml") ? result : xmlDeclaration + result;
  } catch {
    return -1;
  }
}

/** Shows XML in a new window as plain text, because markup would run there with the page's origin. */
export function openXMLWindow(xml: string): void {
  const url = URL.createObjectURL(new Blob([xml], { type: "text/plain;charset=utf-8" }));
  window.open(url, "_blank", "resizable=yes,width=600,height=600,toolbar=0,scrollbars=yes");
  // The window reads the content after this turn.
  setTimeout(() => URL.revokeObjectURL(url), 60_000);
}

export const openDownloadWindow = (fileName: string, content: string): void =>
  saveFile(fileName, content, "application/octet-stream");
