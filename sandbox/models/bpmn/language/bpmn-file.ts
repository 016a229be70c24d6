import { XmlElement } from "../xml/index.ts";

/** A BPMN document whose elements are found by their ids. */
export class BpmnFile {
  readonly #byId = new Map<string, XmlElement>();
  readonly #ids = new Set<string>();

  constructor(readonly definitions: XmlElement) {
    this.#index(definitions);
  }

  /** The element that a reference means. Some tools put a namespace prefix before the id. */
  find(reference: string | undefined): XmlElement | undefined {
    const id = reference?.trim();
    return id ? (this.#byId.get(id) ?? this.#byId.get(id.slice(id.indexOf(":") + 1))) : undefined;
  }

  /** Messages, errors and other things that all processes of the file share. */
  roots(name: string): XmlElement[] {
    return this.definitions.all(name);
  }

  /** All elements of one kind that have an id, at any depth. */
  all(name: string): XmlElement[] {
    return [...this.#byId.values()].filter((element) => element.name === name);
  }

  addRoot(name: string, attributes: Record<string, string>): XmlElement {
    return this.register(this.definitions.add(new XmlElement(name, attributes)));
  }

  register(element: XmlElement): XmlElement {
    if (element.id) this.#byId.set(element.id, element);
    return element;
  }

  /** An id that nothing else has: the wished one if XML allows it. */
  claimId(wish: string): string {
    const valid = isId(wish) ? wish : `_${wish.replace(/[^\w.-]/g, "_")}`;
    let id = valid;
    for (let count = 2; this.#ids.has(id); count++) id = `${valid}_${count}`;
    this.#ids.add(id);
    return id;
  }

  /** Ids are optional in BPMN, but not in models. */
  ensureId(element: XmlElement): XmlElement {
    if (!element.id) element.set("id", this.claimId(element.name));
    return element;
  }

  isFree(id: string): boolean {
    return isId(id) && !this.#ids.has(id);
  }

  #index(element: XmlElement): void {
    // Of two elements with one id, references mean the first.
    if (element.id && !this.#byId.has(element.id)) this.#byId.set(element.id, element);
    if (element.id) this.#ids.add(element.id);
    for (const child of element.children) this.#index(child);
  }
}

/** XML allows more letters, but not every tool does. */
const isId = (text: string): boolean => /^[a-z_][\w.-]*$/i.test(text);
