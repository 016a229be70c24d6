import { type JsonRecord, readList, readRecord, readText } from "#base/json";

/** A shape of the model, without the shapes inside it. */
export interface ModelShape extends JsonRecord {
  resourceId: string;
  stencil: { id: string };
  properties: JsonRecord;
  /** A node's flows and boundary events. */
  outgoing: { resourceId: string }[];
  /** Where a flow ends. */
  target?: { resourceId: string };
}

export const isFlow = ({ stencil }: ModelShape): boolean => stencil.id === "SequenceFlow";

export const isSubProcess = ({ stencil }: ModelShape): boolean => stencil.id.endsWith("SubProcess");

export const isBoundaryEvent = ({ stencil }: ModelShape): boolean => stencil.id.includes("Boundary");

/** An activity, an event or a gateway. */
const isFlowNode = ({ stencil }: ModelShape): boolean =>
  /(Task|Activity|Process|Event|Gateway)$/.test(stencil.id);

/** The shapes of a model at any depth, and how they are connected. References to missing shapes are passed over. */
export class ProcessGraph {
  /** Those of the process. */
  readonly properties: JsonRecord;
  readonly #shapes = new Map<string, ModelShape>();
  /** The sub-process around a shape. Pools and lanes aren't scopes. */
  readonly #scopes = new Map<string, ModelShape | undefined>();
  readonly #sources = new Map<string, ModelShape>();
  readonly #incoming = new Map<string, ModelShape[]>();

  constructor(model: JsonRecord) {
    this.properties = readRecord(model.properties);
    this.#addChildren(model, undefined);
  }

  get flowNodes(): ModelShape[] {
    return [...this.#shapes.values()].filter(isFlowNode);
  }

  find(resourceId: string | undefined): ModelShape | undefined {
    return this.#shapes.get(resourceId ?? "");
  }

  /** Services name an element by the id that its author gave it, if there is one. */
  findByActivityId(id: string): ModelShape | undefined {
    return this.find(id) ?? [...this.#shapes.values()].find(({ properties }) => properties.overrideid === id);
  }

  /** Where a flow begins, or the activity on which a boundary event sits. */
  sourceOf(resourceId: string | undefined): ModelShape | undefined {
    return this.#sources.get(resourceId ?? "");
  }

  incomingFlows({ resourceId }: ModelShape): readonly ModelShape[] {
    return this.#incoming.get(resourceId) ?? [];
  }

  outgoingFlows(shape: ModelShape): ModelShape[] {
    return this.#outgoing(shape).filter((flow) => isFlow(flow) && flow.target);
  }

  boundaryEvents(shape: ModelShape, stencilId: string): ModelShape[] {
    return this.#outgoing(shape).filter(({ stencil }) => stencil.id === stencilId);
  }

  /** The sub-processes around a shape, the innermost first. */
  scopesOf({ resourceId }: ModelShape): ModelShape[] {
    const scope = this.#scopes.get(resourceId);
    return scope ? [scope, ...this.scopesOf(scope)] : [];
  }

  isInside(shape: ModelShape, scope: ModelShape): boolean {
    return this.scopesOf(shape).some(({ resourceId }) => resourceId === scope.resourceId);
  }

  /** Of a sub-process or the process: its plain start event, else another one, else all that no flow leads to. */
  startElements(scope?: ModelShape): ModelShape[] {
    const inner = this.flowNodes.filter(
      ({ resourceId }) => this.#scopes.get(resourceId)?.resourceId === scope?.resourceId,
    );
    const start =
      inner.find(({ stencil }) => stencil.id === "StartNoneEvent") ??
      inner.find(({ stencil }) => stencil.id.startsWith("Start"));
    const isFree = (node: ModelShape) =>
      this.incomingFlows(node).length === 0 &&
      !isBoundaryEvent(node) &&
      node.stencil.id !== "EventSubProcess" &&
      String(node.properties.isforcompensation) !== "true";
    return start ? [start] : inner.filter(isFree);
  }

  /** Whether flows and boundary events lead from one element to another. */
  leadsTo(from: ModelShape, to: ModelShape): boolean {
    const reached = new Set([from]);
    for (const shape of reached) {
      if (shape.resourceId === to.resourceId) return true;
      const next = isFlow(shape) ? [this.find(shape.target?.resourceId)] : this.#outgoing(shape);
      for (const other of next) if (other && (isFlow(other) || isFlowNode(other))) reached.add(other);
    }
    return false;
  }

  #outgoing({ outgoing }: ModelShape): ModelShape[] {
    return outgoing.flatMap(({ resourceId }) => this.find(resourceId) ?? []);
  }

  #addChildren(parent: JsonRecord, scope: ModelShape | undefined): void {
    for (const child of readList(parent.childShapes).map(readRecord)) {
      const shape = readShape(child);
      const { resourceId, target, outgoing } = shape;
      this.#shapes.set(resourceId, shape);
      this.#scopes.set(resourceId, scope);
      if (isFlowNode(shape)) for (const next of outgoing) this.#sources.set(next.resourceId, shape);
      if (isFlow(shape) && target)
        this.#incoming.set(target.resourceId, [...(this.#incoming.get(target.resourceId) ?? []), shape]);
      this.#addChildren(child, isSubProcess(shape) ? shape : scope);
    }
  }
}

function readShape({ childShapes: _, target, ...shape }: JsonRecord): ModelShape {
  const readReference = (value: unknown) => ({ resourceId: readText(readRecord(value).resourceId) });
  const end = readReference(target);
  return {
    ...shape,
    resourceId: readText(shape.resourceId),
    stencil: { id: readText(readRecord(shape.stencil).id) },
    properties: readRecord(shape.properties),
    outgoing: readList(shape.outgoing).map(readReference),
    ...(end.resourceId && { target: end }),
  };
}
