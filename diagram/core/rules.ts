import type {
  CardinalityRuleJson,
  ConnectionRuleJson,
  RulesJson,
  SideWeightsJson,
} from "#diagram/stencilsets";
import type { EdgeStencil, NodeStencil, Stencil } from "./stencil.ts";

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

type Ends = Omit<Connection, "edge">;

/** The weight of each side of a shape for routing edges; the highest is preferred. */
export type SideWeights = Record<"t" | "r" | "b" | "l", number>;

const stencilOf = (subject: StencilOrShape): Stencil => ("stencil" in subject ? subject.stencil : subject);
const shapeOf = (subject: StencilOrShape | undefined): RuledShape | undefined =>
  subject && "stencil" in subject ? subject : undefined;

/** Says what may connect, contain and replace what. Rules refer to the roles of stencils. */
export class Rules {
  readonly #stencils: readonly Stencil[];
  readonly #json: Required<RulesJson>;
  /** Cached results that depend on the stencils alone. */
  readonly #contains = new Map<string, boolean>();
  readonly #connects = new Map<string, readonly ConnectionRuleJson[]>();

  /** @param json with the roles and ids of stencils in full */
  constructor(stencils: readonly Stencil[], json: Required<RulesJson>) {
    this.#stencils = stencils;
    this.#json = {
      ...json,
      cardinalityRules: joinByRole(json.cardinalityRules, (first, { outgoingEdges, incomingEdges }) => ({
        ...first,
        outgoingEdges,
        incomingEdges,
      })),
      layoutRules: joinByRole(json.layoutRules, (before, rule) => ({
        role: rule.role,
        in: rule.in ?? before.in,
        out: rule.out ?? before.out,
        ins: rule.ins ?? before.ins,
        outs: rule.outs ?? before.outs,
      })),
    };
  }

  /** The rules of several stencil sets, for the stencils of all. */
  static join(all: readonly Rules[]): Rules {
    const parts = all.map((rules) => rules.#json);
    return new Rules(
      all.flatMap((rules) => rules.#stencils),
      {
        connectionRules: parts.flatMap(({ connectionRules }) => connectionRules),
        cardinalityRules: parts.flatMap(({ cardinalityRules }) => cardinalityRules),
        containmentRules: parts.flatMap(({ containmentRules }) => containmentRules),
        morphingRules: parts.flatMap(({ morphingRules }) => morphingRules),
        layoutRules: parts.flatMap(({ layoutRules }) => layoutRules),
      },
    );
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
      this.#json.containmentRules.some(
        ({ role, contains }) => outer.roles.has(role) && contains.some((other) => inner.roles.has(other)),
      ),
    );
    const maximum = smallestLimit(this.#cardinality(inner).map(({ maximumOccurrence }) => maximumOccurrence));
    const present = shapeOf(container)?.children.filter(({ stencil }) => stencil === inner).length ?? 0;
    return allowed && (present === 0 || present < maximum);
  }

  /** Whether shapes of the kind can hold others. */
  isContainer(stencil: Stencil): boolean {
    return memoize(this.#contains, stencil.id, () =>
      this.#json.containmentRules.some(({ role }) => role === stencil.id),
    );
  }

  /**
   * The kinds of edges that may leave the source; with a target, those that may end there.
   *
   * @param drawn an edge that is still being drawn, and doesn't count as one that is there
   */
  outgoingEdgeStencils({ source, target }: Ends, drawn?: RuledShape): EdgeStencil[] {
    const edges = source ? this.#edges() : [];
    return edges.filter((stencil) =>
      this.canConnect({ edge: drawn?.stencil === stencil ? drawn : stencil, source, target }),
    );
  }

  /** The kinds of edges that may end at the target; with a source, those that may begin there. */
  incomingEdgeStencils({ source, target }: Ends): EdgeStencil[] {
    return target ? this.#edges().filter((edge) => this.canConnect({ edge, source, target })) : [];
  }

  /** The kinds of shapes at which the edge may begin. */
  sourceStencils({ edge, target }: Omit<Connection, "source">): Stencil[] {
    return this.#stencils.filter((source) => this.canConnect({ edge, source, target }));
  }

  /** The kinds of shapes at which the edge may end. */
  targetStencils({ edge, source }: Omit<Connection, "target">): Stencil[] {
    return this.#stencils.filter((target) => this.canConnect({ edge, source, target }));
  }

  /** @param role with its namespace */
  _stencilsWithRole(role: string): Stencil[] {
    return this.#stencils.filter(({ roles }) => roles.has(role));
  }

  _edgesWithRole(role: string): EdgeStencil[] {
    return this._stencilsWithRole(role).filter((stencil) => stencil.type === "edge");
  }

  _nodesWithRole(role: string): NodeStencil[] {
    return this._stencilsWithRole(role).filter((stencil) => stencil.type === "node");
  }

  /** The edge that connects the two unless the user wants another. */
  connectMorph(source: StencilOrShape, target: StencilOrShape, drawn?: RuledShape): EdgeStencil | undefined {
    const edges = this.outgoingEdgeStencils({ source, target }, drawn);
    const preferred = this.baseMorphs();
    return preferred.flatMap((stencil) => edges.find((edge) => edge === stencil) ?? [])[0] ?? edges[0];
  }

  containsMorphingRules(): boolean {
    return this.#json.morphingRules.length > 0;
  }

  /** What a shape of the kind can become, the most usual first. The kind itself is among them. */
  morphStencils(stencil: Stencil): Stencil[] {
    const rules = this.#morphRoles(stencil);
    const roles = [...stencil.roles].filter((role) => rules.some((rule) => rule.role === role));
    const group = [...new Set(roles.flatMap((role) => this._stencilsWithRole(role)))];
    const first = this.baseMorphs();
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
    return this.#morphRoles(stencil).some(({ preserveBounds }) => Boolean(preserveBounds));
  }

  /** The weights of the sides by which the edge may enter or leave the shape. */
  getLayoutingRules(stencil: Stencil, edge: Stencil, direction: "in" | "out"): SideWeights {
    const chosen = this.#json.layoutRules
      .filter(({ role }) => stencil.roles.has(role))
      .flatMap((rule): SideWeightsJson[] => {
        const list = (direction === "in" ? rule.ins : rule.outs) ?? [];
        const forEdge =
          list.find(({ edgeRole }) => edgeRole !== undefined && edge.roles.has(edgeRole)) ??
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
    return this.#json.connectionRules.filter(
      ({ role, connects }) =>
        edge.roles.has(role) &&
        connects.some(
          ({ from, to = [] }) =>
            (!source || source.roles.has(from)) &&
            (!target || [to].flat().some((other) => target.roles.has(other))),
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
      while (place && !place.stencil.roles.has(role)) place = containerOf(place);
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
      .filter(({ role }) => stencil.roles.has(role));
    const edges = shape[direction] ?? [];
    const present = edges.filter((other) => other.stencil === stencil && other !== edge).length;
    return present === 0 || present < smallestLimit(limits.map(({ maximum }) => maximum));
  }

  #edges(): EdgeStencil[] {
    return this.#stencils.filter((stencil) => stencil.type === "edge");
  }

  #cardinality(stencil: Stencil): CardinalityRuleJson[] {
    return this.#json.cardinalityRules.filter(({ role }) => stencil.roles.has(role));
  }

  #morphRoles(stencil: Stencil) {
    return this.#json.morphingRules.filter(({ role }) => stencil.roles.has(role));
  }

  /** The preferred members of all morph groups. */
  baseMorphs(): Stencil[] {
    return this.#json.morphingRules
      .flatMap(({ baseMorphs }) => baseMorphs)
      .flatMap((id) => this.#stencils.find((stencil) => stencil.id === id) ?? []);
  }
}

/** Reads the rules of a stencil set, whose own roles have no namespace there. */
export function readRules(namespace: string, stencils: readonly Stencil[], json: RulesJson): Rules {
  const full = (role: string) => (role.indexOf("#") > 0 ? role : namespace + role);
  const optional = (role: string | undefined) => role && full(role);
  const weights = (side: SideWeightsJson): SideWeightsJson => ({
    ...side,
    edgeRole: optional(side.edgeRole),
  });
  const limits = (edges: CardinalityRuleJson["outgoingEdges"] = []) =>
    edges.map((edge) => ({ ...edge, role: full(edge.role) }));
  return new Rules(stencils, {
    connectionRules: (json.connectionRules ?? []).map(({ role, connects = [], within, across }) => ({
      role: full(role),
      connects: connects.map(({ from, to = [] }) => ({ from: full(from), to: [to].flat().map(full) })),
      within: optional(within),
      across: optional(across),
    })),
    cardinalityRules: (json.cardinalityRules ?? []).map((rule) => ({
      ...rule,
      role: full(rule.role),
      outgoingEdges: limits(rule.outgoingEdges),
      incomingEdges: limits(rule.incomingEdges),
    })),
    containmentRules: (json.containmentRules ?? []).map(({ role, contains = [] }) => ({
      role: full(role),
      contains: contains.map(full),
    })),
    morphingRules: (json.morphingRules ?? []).map((rule) => ({
      ...rule,
      role: full(rule.role),
      baseMorphs: (rule.baseMorphs ?? []).map((id) => namespace + id),
    })),
    layoutRules: (json.layoutRules ?? []).map((rule) => ({
      role: full(rule.role),
      in: rule.in ? weights(rule.in) : undefined,
      out: rule.out ? weights(rule.out) : undefined,
      ins: rule.ins?.map(weights),
      outs: rule.outs?.map(weights),
    })),
  });
}

/** Nodes on a border are where their host is, whatever the model says. */
const containerOf = ({ parent, dock }: RuledShape): RuledShape | undefined =>
  dock ? dock.shape.parent : parent;

/** Of several rules for a role, such as that of a set and that of its extension, the later one changes the earlier. */
function joinByRole<Rule extends { role: string }>(
  rules: readonly Rule[],
  join: (before: Rule, rule: Rule) => Rule,
): Rule[] {
  const byRole = new Map<string, Rule>();
  for (const rule of rules) {
    const before = byRole.get(rule.role);
    byRole.set(rule.role, before ? join(before, rule) : rule);
  }
  return [...byRole.values()];
}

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
