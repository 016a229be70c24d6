import { messageOf } from "#base/result";
import type { RulesJson, StencilJson, StencilSetExtensionJson, StencilSetJson } from "#diagram/stencilsets";
import { Log } from "./log.ts";
import { type Rules, readRules } from "./rules.ts";
import {
  type EdgeStencil,
  type NodeStencil,
  readStencil,
  type Stencil,
  type StencilContext,
} from "./stencil.ts";
import { getTranslation } from "./translation.ts";

/** Where the files of a stencil set come from. */
interface StencilSetSource {
  /** Views that are given by a file name lie under "view/" here. By default "/stencilset/" on the page's server. */
  readonly baseUrl?: string;
  /** The text at a URL; throws if it can't be had. */
  readonly fetchText?: (url: string) => string;
}

/**
 * Reads a document that may come from a host. Throws an error that says what is wrong with it. A stencil with a faulty
 * view is logged and left out of the offer, so that only models which use it are affected.
 */
export function readStencilSet(json: StencilSetJson, source: StencilSetSource = {}): StencilSet {
  return new StencilSet(json, { ...source, checksViews: true });
}

/** The same for a built-in document, and quicker: its views are known to be right, and are parsed on first use. */
export function readOwnStencilSet(json: StencilSetJson): StencilSet {
  return new StencilSet(json, { checksViews: false });
}

/** The stencils and rules of one diagram language. Extensions change it in place. */
export class StencilSet {
  /** Ends with "#". */
  readonly namespace: string;
  readonly title: string;
  readonly description: string;
  readonly #json: StencilSetJson;
  readonly #fetchText: (url: string) => string;
  readonly #context: StencilContext;
  /** By the id without the namespace, in the order of definition. */
  readonly #stencils = new Map<string, Stencil>();
  /** Those of them that users can choose. */
  readonly #availableStencils = new Map<string, Stencil>();
  readonly #extensions = new Map<string, StencilSetExtensionJson>();
  #rules: Rules | undefined;
  #root: string | undefined;

  constructor(json: StencilSetJson, options: StencilSetSource & { checksViews: boolean }) {
    if (!json) throw new Error("Error evaluating stencilset. It may be corrupt.");
    if (!json.namespace) throw new Error("Namespace definition missing in stencilset.");
    if (!Array.isArray(json.stencils)) throw new Error("Stencilset corrupt.");
    const { baseUrl = "/stencilset/", fetchText = requestText, checksViews } = options;
    this.namespace = withHash(json.namespace);
    this.title = getTranslation(json, "title") ?? "";
    this.description = getTranslation(json, "description") ?? "";
    this.#json = json;
    this.#fetchText = fetchText;
    this.#context = {
      namespace: this.namespace,
      packages: new Map((json.propertyPackages ?? []).map(({ name, properties }) => [name, properties])),
      stencil: this.stencil,
      readFile: (path) => fetchText(baseUrl + path),
    };
    this.#addStencils(json.stencils, this.#context, checksViews);
  }

  /** The stencils on offer, in palette order. */
  get stencils(): readonly Stencil[] {
    return [...this.#availableStencils.values()];
  }

  get nodes(): NodeStencil[] {
    return this.stencils.filter((stencil) => stencil.type === "node");
  }

  get edges(): EdgeStencil[] {
    return this.stencils.filter((stencil) => stencil.type === "edge");
  }

  /** The stencil of the canvas, for models that name none. A set without stencils has none. */
  get root(): Stencil | undefined {
    this.#root ??= this.findRootStencilName();
    return this.#root === undefined ? undefined : this.stencil(this.#root);
  }

  /** The set's own rules with those of its extensions. */
  get rules(): Rules {
    this.#rules ??= readRules(
      this.namespace,
      this.stencils,
      [...this.#extensions.values()].reduce(appendRules, this.#json.rules ?? {}),
    );
    return this.#rules;
  }

  /** The extensions that are applied, by namespace. */
  get extensions(): ReadonlyMap<string, StencilSetExtensionJson> {
    return this.#extensions;
  }

  /** Finds a stencil by its id, with the namespace or without; also one that isn't on offer. */
  readonly stencil = (id: string): Stencil | undefined =>
    this.#stencils.get(id.startsWith(this.namespace) ? id.slice(this.namespace.length) : id);

  /**
   * The nodes on offer that can stand under a root stencil at any depth, in palette order or by their first group, and
   * then all edges on offer.
   */
  stencilsUnder(root: Stencil, { sortByGroup = false } = {}): Stencil[] {
    const { stencils, rules } = this;
    const found = new Set(stencils.filter((stencil) => rules.canContain(root, stencil)));
    for (const container of found) {
      for (const stencil of stencils) if (rules.canContain(container, stencil)) found.add(stencil);
    }
    const nodes = stencils.filter((stencil) => found.has(stencil));
    if (sortByGroup) nodes.sort((a, b) => (a.groups[0] ?? "").localeCompare(b.groups[0] ?? ""));
    return [...nodes, ...this.edges];
  }

  findRootStencilName(): string | undefined {
    const all = [...this.#stencils.values()];
    const root = all.find(({ mayBeRoot }) => mayBeRoot);
    if (!root) Log.warn("Did not find any stencil that may be root. Taking a guess.");
    return (root ?? all[0])?.id;
  }

  /** Fetches an extension and applies it. A failure is logged, and the set stays as it is. */
  addExtension(url: string): void {
    try {
      this.addExtensionDirectly(this.#fetchText(url));
    } catch (error) {
      Log.debug("Loading stencil set extension file failed. The request returned an error.%0", error);
    }
  }

  /** Applies an extension of this set, given as JSON text. A failure is logged; what was applied until then stays. */
  addExtensionDirectly(text: string): void {
    try {
      const extension: StencilSetExtensionJson = JSON.parse(text);
      if (withHash(extension.extends) !== this.namespace) return;
      this.#extensions.set(extension.namespace, extension);
      this.#addStencils(extension.stencils ?? [], { ...this.#context, packages: new Map() }, true);
      for (const [stencil, property] of this.#addedProperties(extension)) stencil.addProperty(property);
      for (const { stencil, properties } of extension.removeproperties ?? []) {
        for (const id of properties) this.stencil(stencil)?.removeProperty(id);
      }
      for (const id of extension.removestencils ?? []) this.#availableStencils.delete(id);
    } catch (error) {
      Log.debug(
        "StencilSet.addExtension: Something went wrong when initialising the stencil set extension. %0",
        error,
      );
    } finally {
      this.#clearDerived();
    }
  }

  /** Undoes an extension. Removed stencils return at the end of the offer; properties of packages don't return. */
  removeExtension(namespace: string): void {
    const extension = this.#extensions.get(namespace);
    if (!extension) return;
    for (const { id } of extension.stencils ?? []) {
      this.#stencils.delete(id);
      this.#availableStencils.delete(id);
    }
    for (const [stencil, { id }] of this.#addedProperties(extension))
      stencil.removeProperty(id?.toLowerCase());
    for (const { stencil, properties } of extension.removeproperties ?? []) {
      const own = this.#json.stencils.findLast(({ id }) => id === stencil)?.properties ?? [];
      for (const property of own) {
        if (properties.includes(property.id?.toLowerCase())) this.stencil(stencil)?.addProperty(property);
      }
    }
    for (const id of extension.removestencils ?? []) {
      const stencil = this.stencil(id);
      if (stencil && !viewProblem(stencil)) this.#availableStencils.set(id, stencil);
    }
    this.#extensions.delete(namespace);
    this.#clearDerived();
  }

  #clearDerived(): void {
    this.#rules = undefined;
    this.#root = undefined;
  }

  #addStencils(definitions: readonly StencilJson[], context: StencilContext, checksViews: boolean): void {
    const firstPosition = this.#stencils.size + 1;
    const stencils = definitions.map((json, index) => readStencil(json, context, firstPosition + index));
    for (const stencil of stencils) this.#stencils.set(stencil.idWithoutNs, stencil);
    // Only now, since a stencil may take the view of a later one.
    for (const stencil of stencils) {
      // The canvas has no drawing.
      const isOnlyRoot = stencil.mayBeRoot && stencil.groups.length === 0;
      const problem = checksViews && !isOnlyRoot ? viewProblem(stencil) : undefined;
      if (problem) Log.error("The stencil %0 can't be used. %1", stencil.idWithoutNs, problem);
      if (problem) this.#availableStencils.delete(stencil.idWithoutNs);
      else this.#availableStencils.set(stencil.idWithoutNs, stencil);
    }
  }

  /** Each property that the extension adds, with each stencil that gets it. */
  #addedProperties({ properties = [] }: StencilSetExtensionJson) {
    return properties.flatMap(({ roles, properties }) =>
      [...this.#stencils.values()]
        .filter((stencil) => roles.some((role) => stencil.roles.has(this.namespace + role)))
        .flatMap((stencil) => properties.map((property) => [stencil, property] as const)),
    );
  }
}

const withHash = (namespace: string): string => (namespace.endsWith("#") ? namespace : `${namespace}#`);

/** Why no shape can be made from the stencil; nothing if one can. */
function viewProblem(stencil: Stencil): string | undefined {
  try {
    void stencil.figure;
    return undefined;
  } catch (error) {
    return messageOf(error);
  }
}

/** Extensions have no say in layout rules. */
const appendRules = (own: RulesJson, { rules = {} }: StencilSetExtensionJson): RulesJson => ({
  ...own,
  connectionRules: [...(own.connectionRules ?? []), ...(rules.connectionRules ?? [])],
  cardinalityRules: [...(own.cardinalityRules ?? []), ...(rules.cardinalityRules ?? [])],
  containmentRules: [...(own.containmentRules ?? []), ...(rules.containmentRules ?? [])],
  morphingRules: [...(own.morphingRules ?? []), ...(rules.morphingRules ?? [])],
});

/** A synchronous GET: a model is read in one go, and needs its views and extensions while that runs. */
function requestText(url: string): string {
  const request = new XMLHttpRequest();
  request.open("GET", url, false);
  request.send();
  if (request.status < 200 || request.status >= 300)
    throw new Error(`${request.status} ${request.statusText}`);
  return request.responseText;
}
