import type {
  CardinalityRuleJson,
  ConnectionRuleJson,
  RulesJson,
  SideWeightsJson,
} from "#diagram/stencilsets";
import type { EdgeStencil, Stencil } from "./stencil.ts";

/** What the rules need to know of a shape. */
export interface RuledShape {
  readonly stencil: Stencil;
  readonly children: readonly RuledShape[];
  /** The canvas has none, and no edges. */
  readonly parent?: RuledShape | undefined;
  /** For a node on a border: where it sits. */
  readonly dock?: { readonly shape: RuledShape } | undefined;
  readonly incoming?: readonly RuledShape[];
  readonly outgoing?: readonly RuledShape[];
}

/** A shape of the diagram, whose present edges and children count, or just a kind of shape. */
type StencilOrShape = Stencil | RuledShape;

interface Connection {
  /** For a node that docks on the border of another one, the node itself. */
  edge: StencilOrShape;
  source?: StencilOrShape | undefined;
  target?: StencilOrShape | undefined;
}

/** The weight of each side of a shape for routing edges; the highest is preferred. */
export type SideWeights = Record<"t" | "r" | "b" | "l", number>;

const stencilOf = (subject: StencilOrShape): Stencil => ("stencil" in subject ? subject.stencil : subject);
const shapeOf = (subject: StencilOrShape | undefined): RuledShape | undefined =>
  subject && "stencil" in subject ? subject : undefined;

/** Says what may connect, contain and replace what. Rules refer to the roles of stencils. */
export class Rules {
  readonly #stencils: readonly Stencil[];
  readonly #json: RulesJson;
  readonly #namespace: string;
  /** Cached results that depend on the stencils alone. */
  readonly #contains = new Map<string, boolean>();
  readonly #connects = new Map<string, readonly ConnectionRuleJson[]>();

  constructor(namespace: string, stencils: readonly Stencil[], json: RulesJson) {
    this.#namespace = namespace;
    this.#stencils = stencils;
    this.#json = json;
  }

  /** With one end alone: whether any shape could be at the other. */
  canConnect({ edge, source, target }: Connection): boolean {
    if (!source && !target) return false;
    const [from, by, to] = [source && stencilOf(source), stencilOf(edge), target && stencilOf(target)];
    const allowing = memoize(this.#connects, `${from?.id} ${by.id} ${to?.id}`, () =>
      this.#connectionRules(from, by, to),
    );
    return (
      allowing.some((rule) => this.#isInScope(rule, shapeOf(source), shapeOf(target))) &&
      this.#isBelowEdgeLimit(source, edge, "outgoing") &&
      this.#isBelowEdgeLimit(target, edge, "incoming")
    );
  }

  canContain(container: StencilOrShape, content: StencilOrShape): boolean {
    const [outer, inner] = [stencilOf(container), stencilOf(content)];
    if (inner.type === "edge") return false;
    const allowed = memoize(this.#contains, `${outer.id} ${inner.id}`, () =>
      (this.#json.containmentRules ?? []).some(
        ({ role, contains }) =>
          this.#hasRole(outer, role) && contains.some((other) => this.#hasRole(inner, other)),
      ),
    );
    const maximum = smallestLimit(this.#cardinality(inner).map(({ maximumOccurrence }) => maximumOccurrence));
    const present = shapeOf(container)?.children.filter(({ stencil }) => stencil === inner).length ?? 0;
    return allowed && (present === 0 || present < maximum);
  }

  /** Whether shapes of the kind can hold others. */
  isContainer(stencil: Stencil): boolean {
    return memoize(this.#contains, stencil.id, () =>
      (this.#json.containmentRules ?? []).some(({ role }) => this.#namespace + role === stencil.id),
    );
  }

  /** The kinds of edges that may leave the source; with a target, those that may end there. */
  outgoingEdgeStencils(source: StencilOrShape, target?: StencilOrShape): EdgeStencil[] {
    return this.#stencils.filter(
      (edge): edge is EdgeStencil => edge.type === "edge" && this.canConnect({ edge, source, target }),
    );
  }

  /** The edge that connects the two unless the user wants another. */
  connectMorph(source: StencilOrShape, target: StencilOrShape): EdgeStencil | undefined {
    const edges = this.outgoingEdgeStencils(source, target);
    const preferred = this.#baseMorphs();
    return preferred.flatMap((stencil) => edges.find((edge) => edge === stencil) ?? [])[0] ?? edges[0];
  }

  /** What a shape of the kind can become, the most usual first. The kind itself is among them. */
  morphStencils(stencil: Stencil): Stencil[] {
    const roles = this.#morphRoles(stencil).map(({ role }) => role);
    const group = this.#stencils.filter((other) => roles.some((role) => this.#hasRole(other, role)));
    const first = this.#baseMorphs();
    return [
      ...group.filter((other) => first.includes(other)),
      ...group.filter((other) => !first.includes(other)),
    ];
  }

  showInShapeMenu(stencil: Stencil): boolean {
    return this.#morphRoles(stencil).some(({ showInShapeMenu }) => showInShapeMenu !== false);
  }

  /** Whether a shape keeps its size when it becomes another kind. */
  preserveBounds(stencil: Stencil): boolean {
    return this.#morphRoles(stencil).some(({ preserveBounds }) => preserveBounds === true);
  }

  /** The weights of the sides by which the edge may enter or leave the shape. */
  getLayoutingRules(stencil: Stencil, edge: Stencil, direction: "in" | "out"): SideWeights {
    const chosen = (this.#json.layoutRules ?? [])
      .filter(({ role }) => this.#hasRole(stencil, role))
      .flatMap((rule): SideWeightsJson[] => {
        const list = (direction === "in" ? rule.ins : rule.outs) ?? [];
        const forEdge =
          list.find(({ edgeRole }) => edgeRole !== undefined && this.#hasRole(edge, edgeRole)) ??
          list.find(({ edgeRole }) => edgeRole === undefined);
        return [rule[direction], forEdge].filter((weights) => weights !== undefined);
      });
    const weight = (side: keyof SideWeights) =>
      Math.max(0, ...chosen.map((weights) => weights[side] || 1)) || 1;
    return { t: weight("t"), r: weight("r"), b: weight("b"), l: weight("l") };
  }

  /** The rules by which an edge may run between shapes of these kinds, wherever they are. */
  #connectionRules(
    source: Stencil | undefined,
    edge: Stencil,
    target: Stencil | undefined,
  ): ConnectionRuleJson[] {
    return (this.#json.connectionRules ?? []).filter(
      ({ role, connects }) =>
        this.#hasRole(edge, role) &&
        connects.some(
          ({ from, to = [] }) =>
            (!source || this.#hasRole(source, from)) &&
            (!target || [to].flat().some((other) => this.#hasRole(target, other))),
        ),
    );
  }

  /** Whether the containers of the two shapes allow an edge. A stencil has no container yet, and passes. */
  #isInScope(
    { within, across }: ConnectionRuleJson,
    source: RuledShape | undefined,
    target: RuledShape | undefined,
  ): boolean {
    if (!source || !target) return true;
    const nearest = (shape: RuledShape | undefined, role: string) => {
      let place = shape;
      while (place && !this.#hasRole(place.stencil, role)) place = containerOf(place);
      return place;
    };
    if (within && nearest(containerOf(source), within) !== nearest(containerOf(target), within)) return false;
    return !across || nearest(source, across) !== nearest(target, across);
  }

  /** Whether the shape can take one more edge of the kind; the edge itself doesn't count. */
  #isBelowEdgeLimit(
    subject: StencilOrShape | undefined,
    edge: StencilOrShape,
    direction: "incoming" | "outgoing",
  ): boolean {
    const shape = shapeOf(subject);
    if (!shape) return true;
    const stencil = stencilOf(edge);
    const limits = this.#cardinality(shape.stencil)
      .flatMap((rule) => rule[`${direction}Edges`] ?? [])
      .filter(({ role }) => this.#hasRole(stencil, role));
    const edges = shape[direction] ?? [];
    const present = edges.filter((other) => other.stencil === stencil && other !== edge).length;
    return present === 0 || present < smallestLimit(limits.map(({ maximum }) => maximum));
  }

  #cardinality(stencil: Stencil): CardinalityRuleJson[] {
    return (this.#json.cardinalityRules ?? []).filter(({ role }) => this.#hasRole(stencil, role));
  }

  #morphRoles(stencil: Stencil) {
    return (this.#json.morphingRules ?? []).filter(({ role }) => this.#hasRole(stencil, role));
  }

  #baseMorphs(): Stencil[] {
    return (this.#json.morphingRules ?? [])
      .flatMap(({ baseMorphs }) => baseMorphs)
      .flatMap((id) => this.#stencils.find((stencil) => stencil.idWithoutNs === id) ?? []);
  }

  /** A role with a "#" inside belongs to another set and stands as it is. */
  #hasRole(stencil: Stencil, role: string): boolean {
    return stencil.roles.has(role.indexOf("#") > 0 ? role : this.#namespace + role);
  }
}

/** Nodes on a border are where their host is, whatever the model says. */
const containerOf = ({ parent, dock }: RuledShape): RuledShape | undefined =>
  dock ? dock.shape.parent : parent;

function memoize<Value>(cache: Map<string, Value>, key: string, find: () => Value): Value {
  const known = cache.get(key);
  if (known !== undefined) return known;
  const found = find();
  cache.set(key, found);
  return found;
}

/** The smallest limit; one that is missing or 0 limits nothing. */
const smallestLimit = (limits: (number | undefined)[]): number =>
  Math.min(Infinity, ...limits.map((limit) => limit || Infinity));
