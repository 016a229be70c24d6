/** An element with its attributes, children and text. `namespaces.ts` says how things are called. */
export class XmlElement {
  readonly attributes = new Map<string, string>();
  readonly children: XmlElement[] = [];
  /** All text directly inside. */
  text = "";
  /** Where it began in the file that it was read from, counted from 1. */
  line = 0;
  column = 0;
  /** The attributes and children that were asked for by name. An import reports the others as left out. */
  readonly #asked = new Set<string>();

  constructor(
    readonly name: string,
    attributes: Record<string, string | undefined> = {},
    ...content: (XmlElement | string)[]
  ) {
    for (const [key, value] of Object.entries(attributes)) if (value !== undefined) this.set(key, value);
    for (const part of content) {
      if (typeof part === "string") this.text += withoutInvalidCharacters(part);
      else this.children.push(part);
    }
  }

  get id(): string | undefined {
    return this.get("id");
  }

  get(attribute: string): string | undefined {
    this.#asked.add(`@${attribute}`);
    return this.attributes.get(attribute);
  }

  set(attribute: string, value: string): void {
    this.attributes.set(attribute, withoutInvalidCharacters(value));
  }

  child(name: string): XmlElement | undefined {
    this.#asked.add(name);
    return this.children.find((child) => child.name === name);
  }

  all(name: string): XmlElement[] {
    this.#asked.add(name);
    return this.children.filter((child) => child.name === name);
  }

  /** The attributes that `get` never gave. */
  unreadAttributes(): [name: string, value: string][] {
    return [...this.attributes].filter(([name]) => !this.#asked.has(`@${name}`));
  }

  /** Whether `child` or `all` looked for children of that name. */
  wasAskedFor(name: string): boolean {
    return this.#asked.has(name);
  }

  /** The child of that name, made if there is none yet. */
  need(name: string): XmlElement {
    return this.child(name) ?? this.add(new XmlElement(name));
  }

  add(child: XmlElement): XmlElement {
    this.children.push(child);
    return child;
  }
}

/** XML Schema has two spellings for each boolean. */
export const isTrue = (value: string | undefined): boolean => value === "true" || value === "1";

/** XML has no way to write control characters and halves of surrogate pairs. */
export const withoutInvalidCharacters = (text: string): string => text.replace(invalidCharacters, "");

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what it looks for
const invalidCharacters = /[\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff]|\p{Surrogate}/gu;
