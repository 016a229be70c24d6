import { readList } from "#base/json";
import type { PropertyJson, StencilJson } from "#diagram/stencilsets";
import { CONFIG } from "./config.ts";
import { type EdgeFigure, type Figure, type NodeFigure, readEdgeFigure, readNodeFigure } from "./figure.ts";
import { type Property, readProperty } from "./property.ts";
import { getTranslation } from "./translation.ts";
import { parseView } from "./view-markup.ts";

export type Stencil = NodeStencil | EdgeStencil;

/** What a stencil needs of its set. */
export interface StencilContext {
  readonly namespace: string;
  /** Property definitions by package name. */
  readonly packages: ReadonlyMap<string, readonly PropertyJson[]>;
  stencil(id: string): Stencil | undefined;
  /** The text of a file, by its path below the set's base URL. Throws if it can't be had. */
  readFile(path: string): string;
}

/** @param position of a definition that names none */
export function readStencil(json: StencilJson, context: StencilContext, position: number): Stencil {
  const missing = (what: string) =>
    new Error(`DIAGRAM.Core.StencilSet.Stencil(construct): ${what} is not defined.`);
  if (!json) throw missing(`Stencil ${position}`);
  if (json.type !== "node" && json.type !== "edge") throw missing("Type");
  if (!json.id) throw missing("Id");
  if (!json.title) throw missing("Title");
  return new (json.type === "node" ? NodeStencil : EdgeStencil)(json, context, position);
}

abstract class AbstractStencil<Kind extends Figure> {
  abstract readonly type: Kind["kind"];
  /** Of the set; it ends with "#". */
  readonly namespace: string;
  /** The namespace and `idWithoutNs`. */
  readonly id: string;
  /** Stored models name the stencil by it. */
  readonly idWithoutNs: string;
  readonly title: string;
  readonly description: string;
  readonly groups: readonly string[];
  /** With the namespace of the set; the id is one of them. */
  readonly roles: ReadonlySet<string>;
  readonly icon: string | undefined;
  readonly iconColor: string | undefined;
  readonly position: number;
  readonly mayBeRoot: boolean;
  /** Models with such a shape are refused. */
  readonly isRefused: boolean;
  readonly fixedAspectRatio: boolean;
  /** The side at which a new shape comes beside another one. */
  readonly defaultAlign: string;
  /** The names of the layout rules that run when such a shape changes. */
  readonly layout: readonly string[];
  /** The names of the hooks that may replace a shape's data when it is written as triples, and when it is read. */
  readonly serialize: string | undefined;
  readonly deserialize: string | undefined;
  readonly #json: StencilJson;
  readonly #context: StencilContext;
  readonly #properties: Map<string, Property>;
  #shownProperties: readonly Property[] | undefined;
  #byId: ReadonlyMap<string, Property> | undefined;
  #defaults: ReadonlyMap<string, unknown> | undefined;
  #figure: Kind | undefined;

  constructor(json: StencilJson, context: StencilContext, position: number) {
    const { namespace, packages } = context;
    this.#json = json;
    this.#context = context;
    this.#properties = readProperties(json, packages);
    this.namespace = namespace;
    this.id = namespace + json.id;
    this.idWithoutNs = `${json.id}`;
    this.title = getTranslation(json, "title");
    this.description = getTranslation(json, "description") ?? "";
    this.groups = getTranslation(json, "groups") ?? [];
    this.roles = new Set([...(json.roles ?? []), json.id].map((role) => namespace + role));
    this.icon = json.icon;
    this.iconColor = json.iconColor;
    this.position = json.position || position;
    this.mayBeRoot = Boolean(json.mayBeRoot);
    this.isRefused = json.hide === true;
    this.fixedAspectRatio = json.fixedAspectRatio === true;
    this.defaultAlign = json.defaultAlign || "east";
    const layout = (json.layout ?? []).map(({ type }) => type);
    this.layout = this.id.startsWith(CONFIG.FORM_ELEMENT_ID_PREFIX)
      ? ["layout.fitToLabels", ...layout]
      : layout;
    this.serialize = json.serialize?.type;
    this.deserialize = json.deserialize?.type;
  }

  /** By key, in the order of the panel. */
  get properties(): ReadonlyMap<string, Property> {
    return this.#properties;
  }

  /** @param key with its prefix, such as "diagram-name" */
  property(key: string): Property | undefined {
    return this.#properties.get(key);
  }

  /** The properties whose value shows in the drawing. */
  get shownProperties(): readonly Property[] {
    this.#shownProperties ??= [...this.#properties.values()].filter(
      ({ refToView, items }) => refToView.length > 0 || items.some((item) => item.refToView.length > 0),
    );
    return this.#shownProperties;
  }

  /** The values of a new shape, by key. */
  get defaults(): ReadonlyMap<string, unknown> {
    this.#defaults ??= new Map(Array.from(this.#properties.values(), ({ key, value }) => [key, value]));
    return this.#defaults;
  }

  /** The stencil that shapes made from this one have: the one that `superId` names, or else this one. */
  get shapeStencil(): this {
    const { superId } = this.#json;
    if (!superId) return this;
    const stencil: { type: string } | undefined = this.#context.stencil(superId);
    if (stencil?.type !== this.type) throw new Error(`There is no ${this.type} stencil ${superId}.`);
    return stencil as this;
  }

  /** The parsed view. A diagram needs few of a set's views, so each is read on first use. Throws for a faulty one. */
  get figure(): Kind {
    const stencil = this.shapeStencil;
    stencil.#figure ??= stencil.readFigure(stencil.#readView());
    return stencil.#figure;
  }

  /** The property that stored models name so: they leave out its prefix. */
  propertyById(id: string): Property | undefined {
    this.#byId ??= new Map(Array.from(this.#properties.values(), (property) => [property.id, property]));
    return this.#byId.get(id);
  }

  /** A property of the same key is replaced in its place. */
  addProperty(json: PropertyJson): void {
    const property = readProperty(json, false);
    if (property) this.#properties.set(property.key, property);
    this.#clearDerived();
  }

  /** @param id in lower case, without a prefix */
  removeProperty(id: string): void {
    const property = this.propertyById(id);
    if (property) this.#properties.delete(property.key);
    this.#clearDerived();
  }

  /** What the definition lists for a repository of shapes. */
  getRepositoryEntries(): unknown[] {
    return [...(this.#json.repositoryEntries ?? [])];
  }

  /** One entry is enough. */
  hasMultipleRepositoryEntries(): boolean {
    return this.getRepositoryEntries().length > 0;
  }

  protected abstract readFigure(view: Element): Kind;

  #clearDerived(): void {
    this.#shownProperties = undefined;
    this.#byId = undefined;
    this.#defaults = undefined;
  }

  #readView(): Element {
    const { view } = this.#json;
    if (!view) throw new Error(`${this.title} has no view.`);
    if (view.includes("<")) return parseView(view.trim());
    let markup: string;
    try {
      markup = this.#context.readFile(`view/${view}`);
    } catch (cause) {
      const problem = "DIAGRAM.Core.StencilSet.Stencil(_loadSVGOnFailure): Loading SVG document failed.";
      throw new Error(problem, { cause });
    }
    return parseView(
      markup,
      "DIAGRAM.Core.StencilSet.Stencil(_loadSVGOnSuccess): The response is not a SVG document.",
    );
  }
}

/** A kind of node. */
export class NodeStencil extends AbstractStencil<NodeFigure> {
  readonly type = "node";

  protected readFigure(view: Element): NodeFigure {
    return readNodeFigure(view, this.title);
  }
}

/** A kind of edge. */
export class EdgeStencil extends AbstractStencil<EdgeFigure> {
  readonly type = "edge";

  protected readFigure(view: Element): EdgeFigure {
    return readEdgeFigure(view);
  }
}

/** A later definition of a key takes the place of an earlier one. */
function readProperties(json: StencilJson, packages: StencilContext["packages"]): Map<string, Property> {
  // Hosts' documents may hold something else than lists here.
  const packaged = (names: unknown) => readList(names).flatMap((name) => packages.get(name as string) ?? []);
  const read = (definitions: readonly PropertyJson[], isHidden: boolean) =>
    definitions.flatMap((definition) => readProperty(definition, isHidden) ?? []);
  const properties = [
    ...read(packaged(json.propertyPackages), false),
    ...read(packaged(json.hiddenPropertyPackages), true),
    ...read(packaged(json.selectablePropertyPackages), true),
    ...read(readList(json.properties) as PropertyJson[], false),
  ];
  return new Map(properties.map((property) => [property.key, property]));
}
