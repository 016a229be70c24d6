/** The library's error. It may wrap the error that caused it. */
export class ZRError extends Error {
  readonly innerError: Error | undefined;

  constructor(message: string, name?: string);
  constructor(innerError: Error, message: string, name?: string);
  constructor(first: string | Error, second?: string, third?: string) {
    const [innerError, message, name] =
      typeof first === "string" ? [undefined, first, second] : [first, second, third];
    super(message, innerError && { cause: innerError });
    this.name = name ?? "ZRError";
    this.innerError = innerError;
  }

  /** The messages of the whole chain, outermost first. */
  override toString(): string {
    const inner = this.innerError;
    if (!inner) return this.message;
    return `${this.message} -> ${inner instanceof ZRError ? inner.toString() : inner.message}`;
  }
}
