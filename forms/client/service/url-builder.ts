/*
 * Builds a service URL from a path, whose id is checked at construction, and query parameters kept
 * in the order of the calls. The add methods return the builder for chaining, and `get` joins the
 * parts.
 */
import { isNonEmptyString } from "#forms/definition";

/** An id is one path segment, and can't be "." or "..". */
export const isResourceId = (id: string): boolean => /^\w[\w.:-]*$/.test(id);

export class ServiceUrlBuilder {
  readonly #path: string;
  readonly #parameters: string[] = [];

  constructor(base: string, resource: string, id = "") {
    if (id !== "" && !isResourceId(id)) throw new Error(`Invalid resource ID: ${id}`);
    this.#path = `${base}/${resource}${id && `/${encodeURIComponent(id)}`}`;
  }

  /** Without a value, adds the name alone if `includeEmpty`. */
  addStringParam(name: string, value: string | undefined, includeEmpty = false): this {
    return isNonEmptyString(value) || includeEmpty ? this.#add(name, value || "") : this;
  }

  /**
   * The minimum is also the default: with a minimum of 1, a missing value, 0 and NaN all give 1.
   */
  addNumberParam(name: string, minimum: number, value?: number): this {
    return this.#add(name, typeof value === "number" && value > minimum ? value : minimum);
  }

  /**
   * `false` is sent too; only a missing value is skipped.
   */
  addBooleanParam(name: string, value: boolean | undefined): this {
    return typeof value === "boolean" ? this.#add(name, value) : this;
  }

  get(): string {
    return this.#parameters.length > 0 ? `${this.#path}?${this.#parameters.join("&")}` : this.#path;
  }

  /**
   * Only the value is encoded, so "en,de" becomes "en%2Cde".
   */
  #add(name: string, value: string | number | boolean): this {
    this.#parameters.push(`${name}=${encodeURIComponent(value)}`);
    return this;
  }
}
