import type { Diagram, Shape } from "#diagram/shapes";
import { ERDF } from "./erdf-parser.ts";
import { graft, serialize, XMLNS } from "./markup.ts";
import { canvasTriples, resourceOf, shapeTriples } from "./shape-triples.ts";
import { __stripHashes, type Predicate, type Term, type Triple } from "./triples.ts";

/** The class of the hidden div that holds one div for each shape. */
const PROCESSDATA_REF = "processdata";

/**
 * Keeps diagram data in a page as eRDF. Writing or removing a triple changes the page; the store that `query` reads
 * follows only with the next `init`.
 */
export class DataManager {
  #triples: Triple[] = [];

  constructor(readonly page: Document) {}

  /** Fills the store anew from the page. */
  init(): void {
    this.#triples = [];
    new ERDF((triple) => this.#triples.push(triple)).run(this.page);
  }

  /** The stored triples that match every given part. */
  query(subject?: Term, predicate: Partial<Predicate> = {}, object?: Term): Triple[] {
    return this.#triples.filter(
      (triple) =>
        (!subject || subject.equals(triple.subject)) &&
        (!predicate.prefix || predicate.prefix === triple.predicate.prefix) &&
        (!predicate.name || predicate.name === triple.predicate.name) &&
        (!object || object.equals(triple.object)),
    );
  }

  addTriple(triple: Triple): true {
    const { subject, predicate, object } = triple;
    const div = this.#subjectDiv(triple, "add", `the subject "${subject.getId() || subject.value}"`);
    const key = keyOf(predicate);
    const structure = object.isResource()
      ? ["a", { rel: key, href: object.value }]
      : ["span", { class: key }, object.value];
    graft(XMLNS.XHTML, div, structure);
    return true;
  }

  /** Triples whose object is a resource stay. */
  removeTriple(triple: Triple): void {
    const div = this.#subjectDiv(triple, "remove", "the subject");
    if (triple.object.isLiteral()) removeLiteral(div, triple);
  }

  removeTriples(triples: readonly Triple[]): void {
    for (const triple of triples) this.removeTriple(triple);
  }

  /** Writes a triple in place of the stored ones with its subject and predicate. */
  setObject(triple: Triple): true {
    this.removeTriples(this.query(triple.subject, triple.predicate));
    return this.addTriple(triple);
  }

  /** Writes the canvas and every shape into the page, and returns the XML of their divs. */
  serializeDOM(diagram: Diagram): string {
    const { canvas } = diagram;
    return [canvas, ...canvas.getChildShapes(true)]
      .map((shape) => {
        const id = __stripHashes(shape.resourceId);
        const div = this.findDiv(id) ?? graft(XMLNS.XHTML, this.#container(), ["div", { id }]);
        div.replaceChildren();
        if (shape === canvas) div.setAttribute("class", "-diagram-canvas");
        for (const triple of shape === canvas
          ? canvasTriples(diagram)
          : shapeTriples(diagram, shape as Shape)) {
          this.addTriple(triple);
        }
        return serialize(div, true);
      })
      .join("");
  }

  /** Replaces what the shape's div says about the shape. What a server has added to it stays. */
  updateShape(diagram: Diagram, shape: Shape): void {
    const triples = shapeTriples(diagram, shape);
    const keys = new Set(triples.map(({ predicate }) => keyOf(predicate)));
    for (const child of [...(this.findDiv(resourceOf(shape).value)?.children ?? [])]) {
      const key = child.getAttribute("rel") ?? child.className;
      if (keys.has(key) || /^(diagram-.*|model-outgoing|model-target)$/.test(key)) child.remove();
    }
    for (const triple of triples) this.addTriple(triple);
  }

  /** The element that holds the data of a resource. The drawing of a canvas has the same id, but is no div. */
  findDiv(id: string): Element | null {
    return this.page.querySelector(`div[id="${CSS.escape(__stripHashes(id))}"]`);
  }

  /** Puts a copy of a server's div into the page, in place of the one with its id. */
  replaceDiv(div: Element): void {
    this.findDiv(div.id)?.remove();
    this.#container().append(this.page.importNode(div, true));
  }

  #container(): Element {
    return (
      this.page.querySelector(`div.${PROCESSDATA_REF}`) ??
      graft(XMLNS.XHTML, this.page.body, [`div.${PROCESSDATA_REF}`, { style: "display:none;" }])
    );
  }

  #subjectDiv(triple: Triple, verb: "add" | "remove", subjectName: string): Element {
    const refusal = `Cannot ${verb} the triple ${triple} because`;
    if (!triple.subject.isResource()) throw new Error(`${refusal} the subject is not a resource.`);
    const div = this.findDiv(triple.subject.value);
    if (!div) throw new Error(`${refusal} ${subjectName} is not in the document.`);
    return div;
  }
}

const keyOf = ({ prefix, name }: Predicate): string => `${prefix}-${name}`;

function removeLiteral(parent: Element, triple: Triple): void {
  for (const child of [...parent.children]) {
    if (!child.classList.contains(keyOf(triple.predicate))) removeLiteral(child, triple);
    else if (child.textContent === triple.object.value) child.remove();
  }
}
