/*
 * Walks an XHTML document and hands each triple to a callback as soon as it is found. Links in the
 * head are read first, since those named `schema.` register the prefixes by which later words are
 * recognized; words with an unknown prefix are ignored. In the body, an element's id makes it the
 * subject of what its descendants say.
 */
import { XMLNS } from "./markup.ts";
import { Literal, type Predicate, Resource, type Term, Triple } from "./triples.ts";

/**
 * The empty reference means the document itself, the subject of the head and of body content
 * outside elements with an id.
 */
const currentDocument = new Resource("");

/** Reads the RDF triples that an XHTML document embeds in `class`, `rel` and `name` attributes. */
export class ERDF {
  /** Namespaces by prefix. */
  readonly schemas = new Map<string, string>([
    ["schema", XMLNS.SCHEMA],
    ["rdfs", XMLNS.RDFS],
  ]);
  readonly #callback: (triple: Triple) => void;

  /** @param callback receives every triple */
  constructor(callback: (triple: Triple) => void) {
    this.#callback = callback;
  }

  /** Parses the document if its head declares the eRDF profile. */
  run(page: Document): void {
    const [head, body] = ["head", "body"].map((tag) => page.getElementsByTagNameNS(XMLNS.XHTML, tag)[0]);
    if (!head || !wordsOf(head, "profile").includes(XMLNS.ERDF)) return;
    for (const link of head.querySelectorAll("link")) {
      // Document order matters: `schema.model` must come before `model.collection`, or the
      // latter's prefix is still unknown.
      this.#readProperties(currentDocument, link, "rel", new Resource(link.getAttribute("href") ?? ""));
    }
    for (const meta of head.querySelectorAll("meta")) {
      this.#readProperties(currentDocument, meta, "name", new Literal(meta.getAttribute("content")));
    }
    if (body) this.#readElement(body, currentDocument);
  }

  registerSchema(prefix: string, namespace: string): void {
    this.schemas.set(prefix.toLowerCase(), namespace);
  }

  registerTriple(subject: Term, predicate: Predicate, object: Term): Triple {
    const triple = new Triple(subject, predicate, object);
    // Registered before the callback runs, so the callback can already look up the namespace.
    if (predicate.prefix.toLowerCase() === "schema") this.registerSchema(predicate.name, object.value);
    this.#callback(triple);
    return triple;
  }

  #readElement(element: Element, outer: Resource): void {
    // Skips the whole subtree, including XHTML nested in a foreign element.
    if (element.namespaceURI !== XMLNS.XHTML) return;
    const text = new Literal(element.getAttribute("title") || element.textContent);
    if (element.localName === "a") {
      // The link's text becomes the label of its target: `<a rel="model-next" href="#b">B</a>`
      // states that the outer subject has next `#b`, and that `#b` has the label B.
      this.#readProperties(outer, element, "rel", new Resource(element.getAttribute("href") ?? ""), text);
      this.#readTypes(outer, element, "rel");
    }
    if (element.localName === "img") {
      const source = new Resource(element.getAttribute("src") ?? "");
      this.#readProperties(outer, element, "class", source, new Literal(element.getAttribute("alt")));
    }
    // Properties belong to the outer subject even if the element has an id, whereas its types and
    // children belong to the element. An image without a title has no text, so this adds nothing
    // to its source.
    this.#readProperties(outer, element, "class", text);
    const subject = element.id ? new Resource(`#${element.id}`) : outer;
    this.#readTypes(subject, element, "class");
    for (const child of element.children) this.#readElement(child, subject);
  }

  #readProperties(
    subject: Resource,
    element: Element,
    attribute: string,
    object: Term,
    label?: Literal,
  ): void {
    if (object.value === "") return;
    for (const word of wordsOf(element, attribute)) {
      const predicate = this.#predicateOf(word);
      if (!predicate) continue;
      this.registerTriple(subject, predicate, object);
      if (label?.value) this.registerTriple(object, { prefix: "rdfs", name: "label" }, label);
    }
  }

  /** A type is written like a property, with a hyphen in front. */
  #readTypes(subject: Resource, element: Element, attribute: string): void {
    if (subject.isCurrentDocument()) return;
    for (const word of wordsOf(element, attribute)) {
      // `-model-task` loses its hyphen and splits into `model` and `task`. With the namespace
      // `urn:model#` the type is `urn:model#task`, so namespaces must end in their separator.
      const type = word.startsWith("-") && this.#predicateOf(word.slice(1));
      if (!type) continue;
      const object = new Resource(this.schemas.get(type.prefix) + type.name);
      this.registerTriple(subject, { prefix: "rdf", name: "type" }, object);
    }
  }

  #predicateOf(word: string): Predicate | undefined {
    const text = word.toLowerCase();
    // The separator is part of the match, so `models-x` doesn't count as `model`. If several
    // prefixes fit, the one registered first wins.
    const prefix = [...this.schemas.keys()].find(
      (each) => text.startsWith(`${each}.`) || text.startsWith(`${each}-`),
    );
    return prefix === undefined ? undefined : { prefix, name: text.slice(prefix.length + 1) };
  }
}

const wordsOf = (element: Element, attribute: string): string[] =>
  element.getAttribute(attribute)?.split(/\s+/) ?? [];
