import type { StencilSetJson } from "#diagram/stencilsets";
import { log } from "./log.ts";
import { Rules } from "./rules.ts";
import { readStencil, type Stencil } from "./stencil.ts";
import { translated } from "./translated.ts";

/** The vocabulary of one diagram language. */
export interface StencilSet {
  /** Ends with "#". */
  readonly namespace: string;
  readonly title: string;
  /** In palette order. */
  readonly stencils: readonly Stencil[];
  /** The stencil of the canvas. */
  readonly root: Stencil;
  readonly rules: Rules;
  /** Finds a stencil by its id, with the namespace or without. */
  stencil(id: string): Stencil | undefined;
}

/** Reads a document that may come from a host. Throws an error that says what is wrong with it. */
export function readStencilSet(json: StencilSetJson): StencilSet {
  const set = readOwnStencilSet(json);
  // Faults of a drawing would else appear in the middle of the work with it.
  for (const stencil of set.stencils) void stencil.figure;
  return set;
}

/** The same for a document that is known to be right, which is quicker: drawings are read when they are wanted. */
export function readOwnStencilSet(json: StencilSetJson): StencilSet {
  if (!json) throw new Error("Error evaluating stencilset. It may be corrupt.");
  if (!json.namespace) throw new Error("Namespace definition missing in stencilset.");
  if (!Array.isArray(json.stencils) || json.stencils.length === 0) throw new Error("Stencilset corrupt.");

  const namespace = json.namespace.endsWith("#") ? json.namespace : `${json.namespace}#`;
  const packages = new Map((json.propertyPackages ?? []).map(({ name, properties }) => [name, properties]));
  const byId = new Map<string, Stencil>();
  for (const [index, definition] of json.stencils.entries()) {
    const stencil = readStencil(definition, namespace, packages, index + 1);
    byId.set(stencil.localId, stencil);
  }
  const stencils = [...byId.values()];
  return {
    namespace,
    title: translated(json, "title"),
    stencils,
    root: findRoot(stencils),
    rules: new Rules(namespace, stencils, json.rules ?? {}),
    stencil: (id) => byId.get(id.startsWith(namespace) ? id.slice(namespace.length) : id),
  };
}

function findRoot(stencils: readonly Stencil[]): Stencil {
  const root = stencils.find(({ mayBeRoot }) => mayBeRoot);
  if (root) return root;
  log("warn", "Did not find any stencil that may be root. Taking a guess.");
  const [first] = stencils;
  if (!first) throw new Error("Stencilset corrupt.");
  return first;
}
