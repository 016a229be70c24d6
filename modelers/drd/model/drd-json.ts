/** The stored form of a decision requirements diagram, and the look-ups on it. */
import { isRecord, readRecord } from "#base/json";

export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface Size {
  readonly width: number;
  readonly height: number;
}

export interface Box extends Point, Size {}

/** A section or a decision. Positions are canvas coordinates; none is relative to a section. */
export interface DrdNode extends Size {
  readonly id: string;
  /** "parent" for a section, "custom" for a decision. */
  readonly type: string;
  readonly data: Partial<Size> & {
    readonly label?: string | undefined;
    readonly id?: string;
    readonly selected?: boolean;
  };
  readonly position: Point;
  readonly className?: string;
  readonly stencil?: { readonly id: string };
  readonly style?: Partial<Size>;
  readonly transform?: string;
  readonly selected?: boolean;
  readonly draggable?: boolean;
  readonly selectable?: boolean;
  /** The id of a decision's section. */
  readonly parent?: string;
  readonly sourcePosition?: string;
  readonly targetPosition?: string;
  readonly displayName?: string;
  /** True until the decision's label or properties are first edited. */
  readonly isNewNode?: boolean;
  /** Written as a copy of `position`, and never read. */
  readonly positionAbsolute?: Point;
  /** The last accepted position, to which a refused move returns. */
  readonly originalPosition?: Point;
  /** Refers to the decision table that implements the decision. */
  readonly resourceId?: string;
  /** The edges that start here. Absent instead of empty. */
  readonly outgoing?: readonly { readonly id: string }[];
  /** Set by the conversion service. */
  readonly properties?: { readonly name?: string };
}

/** An information requirement: the decision `target` requires the decision `source`. */
export interface DrdEdge {
  readonly stencil?: { readonly id: string };
  /** Hosts split it at its two hyphens to find the target. */
  readonly id: string;
  readonly source: string;
  readonly target: string;
  readonly type?: string;
  readonly markerEnd?: { readonly type: string; readonly color: string };
  readonly dockers?: readonly Point[];
  readonly selected?: boolean;
}

export interface Drd {
  readonly nodes: readonly DrdNode[];
  readonly edges: readonly DrdEdge[];
}

export interface ModelerProperties {
  readonly name: string;
  readonly namespace: string;
  readonly key: string;
  readonly description: string;
}

/** Further top-level members are kept through all edits. */
export interface DrdJson extends ModelerProperties, Size {
  readonly id: string;
  readonly version: number;
  readonly position: Point;
  readonly drd: Drd;
  readonly category: string | null;
}

/** In edge ids and in the palette's drag type. It must not contain a hyphen. */
export const canvasName = "drdflow";

export const decisionSize: Size = { width: 60, height: 45 };

/** The expanded section frames the other two, of which the output section is the upper one. */
export const sections = {
  expanded: {
    id: "ExpandedDecisionServiceSection",
    stencil: "ExpandedDecisionService",
    className: "parent expandedDecisionsSection",
  },
  output: {
    id: "OutputDecisionsSection",
    stencil: "OutputDecisionsDecisionServiceSection",
    className: "parent outputDecisionsSection",
  },
  encapsulated: {
    id: "EncapsulatedDecisionsSection",
    stencil: "EncapsulatedDecisionsDecisionServiceSection",
    className: "parent encapsulatedDecisionsSection",
  },
} as const;

const sectionKinds = Object.values(sections);

export const sectionKindOf = (node: Pick<DrdNode, "id">) => sectionKinds.find(({ id }) => id === node.id);

const isParentNode = (node: Pick<DrdNode, "id">): boolean => sectionKindOf(node) !== undefined;

export const isDecision = (node: Pick<DrdNode, "id">): boolean => !isParentNode(node);

export function getClassName(node: Pick<DrdNode, "id">): string {
  const section = sectionKindOf(node);
  return section ? `${section.className} nodrag` : "decisionElement";
}

export const getNodeById = (id: string | undefined, nodes: readonly DrdNode[] = []): DrdNode | null =>
  nodes.find((node) => node.id === id) ?? null;

export const boxOf = ({ position, width, height }: DrdNode): Box => ({ ...position, width, height });

/** The centers of an edge's two ends, each relative to its node. */
export const dockersOf = (...ends: [source: Size, target: Size]): Point[] =>
  ends.map(({ width, height }) => ({ x: width / 2, y: height / 2 }));

/** A random multiple of 100, for a decision's id. */
export function generateId(): number {
  const [value = 0] = crypto.getRandomValues(new Uint32Array(1));
  return value * 100;
}

export function isDrdJson(content: unknown): content is DrdJson {
  const { nodes, edges } = readRecord(readRecord(content).drd);
  return (
    Array.isArray(nodes) &&
    Array.isArray(edges) &&
    nodes.every((node) => isPoint(readRecord(node).position)) &&
    edges.every(isRecord)
  );
}

function isPoint(value: unknown): value is Point {
  const { x, y } = readRecord(value);
  return Number.isFinite(x) && Number.isFinite(y);
}

/** Makes the nodes of a converted model ready for the canvas, in place. */
export const constructedModel = (importData: Pick<DrdJson, "drd">): DrdNode[] =>
  importData.drd.nodes.map((node) =>
    Object.assign(node, {
      style: { width: node.width, height: node.height },
      position: { x: node.position.x, y: node.position.y },
      data: { label: node.properties?.name },
      className: getClassName(node),
      type: isParentNode(node) ? "parent" : "custom",
    }),
  );

const canvasFlags = ["selected", "draggable", "selectable"] as const;

/** Removes the canvas's flags where they are set, in place. */
export function drdModelJson<Node extends Pick<DrdNode, (typeof canvasFlags)[number]>>(
  nodes?: Node[],
): Node[] | undefined {
  for (const node of nodes ?? []) {
    for (const flag of canvasFlags) if (node[flag]) Reflect.deleteProperty(node, flag);
  }
  return nodes;
}
