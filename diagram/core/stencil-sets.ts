import { Rules } from "./rules.ts";
import type { Stencil } from "./stencil.ts";
import type { StencilSet } from "./stencil-set.ts";

/** The stencil sets of one editor. Each set's rules apply to the stencils of all of them. */
export class StencilSets {
  readonly #sets = new Map<string, StencilSet>();
  #joined: { readonly parts: readonly Rules[]; readonly rules: Rules } | undefined;

  /** @param first gives the canvas its stencil, and the stencils that models name without a namespace */
  constructor(readonly first: StencilSet) {
    this.loadStencilSet(first);
  }

  /** A set of the same namespace is replaced. */
  loadStencilSet(stencilSet: StencilSet): void {
    this.#sets.set(stencilSet.namespace, stencilSet);
  }

  stencilSets(): Map<string, StencilSet> {
    return new Map(this.#sets);
  }

  /** @param id a namespace, or the id of a stencil with its namespace */
  stencilSet(id: string): StencilSet | undefined {
    return this.#sets.get(`${id.split("#")[0]}#`);
  }

  stencil(id: string): Stencil | undefined {
    return (this.stencilSet(id) ?? this.first).stencil(id);
  }

  /** Extensions change the rules of a set. */
  get rules(): Rules {
    const parts = Array.from(this.#sets.values(), ({ rules }) => rules);
    const [only, ...others] = parts;
    if (only && others.length === 0) return only;
    const isSame = parts.every((part, index) => part === this.#joined?.parts[index]);
    if (!this.#joined || !isSame) this.#joined = { parts, rules: Rules.join(parts) };
    return this.#joined.rules;
  }
}
