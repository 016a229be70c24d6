import { textOrJson } from "#base/json";

export const LITERAL = 1;
export const RESOURCE = 2;

/** Removes one leading "#". */
export const __stripHashes = (id: string): string => id.replace(/^#/, "");

/** The subject or the object of a triple. */
export abstract class Term {
  abstract readonly type: typeof LITERAL | typeof RESOURCE;

  constructor(readonly value: string) {}

  isResource(): boolean {
    return this.type === RESOURCE;
  }

  isLiteral(): boolean {
    return this.type === LITERAL;
  }

  isLocal(): boolean {
    return this.isResource() && this.value.startsWith("#");
  }

  isCurrentDocument(): boolean {
    return this.isResource() && this.value === "";
  }

  /** The id of the element that a local resource names. */
  getId(): string | false {
    return this.isLocal() && __stripHashes(this.value);
  }

  equals(other: Term): boolean {
    return this.type === other.type && this.value === other.value;
  }
}

/** A URI: "#" and an id for an element of the document, the empty text for the document itself. */
export class Resource extends Term {
  readonly type = RESOURCE;

  override toString(): string {
    return `&lt;${this.value}&gt;`;
  }
}

export class Literal extends Term {
  readonly type = LITERAL;

  /** Lists and records become JSON text. */
  constructor(value: unknown) {
    super(textOrJson(value));
  }

  override toString(): string {
    return `"${this.value}"`;
  }
}

export interface Predicate {
  readonly prefix: string;
  readonly name: string;
}

export class Triple {
  constructor(
    readonly subject: Term,
    readonly predicate: Predicate,
    readonly object: Term,
  ) {}

  toString(): string {
    const { subject, predicate, object } = this;
    return `[ERDF.Triple] ${subject} ${predicate.prefix}:${predicate.name} ${object}`;
  }
}

export const TRIPLE_REMOVE = 1;
export const TRIPLE_ADD = 2;
export const TRIPLE_RELOAD = 4;
export const TRIPLE_SAVE = 8;

export class TripleCommand {
  /** @param action one of the `TRIPLE_` codes */
  constructor(
    readonly action: number,
    readonly triple: Triple,
  ) {}

  toString(): string {
    return `Command(${this.action}, ${this.triple})`;
  }
}

/** A link in a chain of responsibility. Subclasses override `process`. */
export class TripleCommandHandler {
  constructor(readonly next?: TripleCommandHandler) {}

  /** Whether this handler or a later one took the command. */
  handle(command: TripleCommand): boolean {
    return this.process(command) || (this.next?.handle(command) ?? false);
  }

  process(_command: TripleCommand): boolean {
    return false;
  }
}

/** The place in the chain for meta elements of the head. It takes no command. */
export class MetaTagHandler extends TripleCommandHandler {}
