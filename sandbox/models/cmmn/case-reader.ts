/*
 * Turns one case of a parsed CMMN document into the JSON of a diagram. Nodes are made first,
 * namely the plan model, the plan items with their criteria, stage by stage, and the annotations.
 * On-parts, start triggers and the remaining artifacts follow, since they look up their ends among
 * the finished nodes. An element without drawn bounds gets no node, and an edge that needs it is
 * dropped. The steps share the maps of nodes and pieces, the ids in use and `taken`, from which
 * the importer later tells what was lost.
 */
import {
  aimOf,
  type DiagramJson,
  holds,
  isRecord,
  type Point,
  type Properties,
  readPoint,
  recordOf,
  textOf,
} from "#sandbox/models/bpmn";
import { assembleCase, type CaseEdge, type CaseNode } from "./assemble.ts";
import { type Element, extensionType } from "./metamodel.ts";
import {
  onlySet,
  readControl,
  readDefinition,
  readDescription,
  readPeople,
  readReference,
} from "./standard-properties.ts";
import { isContainer, planItemTypes } from "./stencils.ts";

/** Reads one case of a document as a model. */
export class CaseReader {
  /** The elements that the model holds, as shapes or as their properties. */
  readonly taken = new Set<Element>();
  readonly #definitions: Element;
  readonly #depictions: Element[];
  /**
   * Keyed by the drawn element, which is the plan item and not its definition, so two items can
   * share one definition. The order of insertion matters to the search for an annotation's
   * container.
   */
  readonly #nodes = new Map<Element, CaseNode>();
  /** With the index of each one's depiction, which gives the order of drawing. */
  readonly #pieces = new Map<CaseNode | CaseEdge, number>();
  readonly #ids = new Set<string>();

  constructor(definitions: Element) {
    this.#definitions = definitions;
    // All diagrams form one list, whose index also gives the order of drawing. Without diagram
    // data it is empty, so no node can be made and `read` gives undefined.
    this.#depictions =
      definitions.CMMNDI?.diagrams?.flatMap(({ diagramElements = [] }) => diagramElements) ?? [];
  }

  /** Undefined if the document has no diagram of the case. */
  read(theCase: Element): DiagramJson | undefined {
    const stage = theCase.casePlanModel;
    const planModel = stage && this.#addNode(stage, "CasePlanModel", readDefinition(stage), undefined);
    if (!planModel) return undefined;
    this.taken.add(theCase);
    this.#readStage(stage, planModel);
    this.#readCriteria(stage, planModel);
    const { artifacts = [], targetNamespace } = this.#definitions;
    for (const artifact of artifacts) this.#readAnnotation(artifact);
    // All nodes exist by now, so an on-part may name an item that was read after its criterion.
    for (const [element, node] of this.#nodes) {
      for (const onPart of element.sentryRef?.onParts ?? []) this.#readOnPart(onPart, element);
      this.#readStartTrigger(element.definitionRef?.timerStart, node);
    }
    // Text annotations pass through here as well, but without a source and a target they make no
    // edge.
    for (const artifact of artifacts) this.#addEdge(artifact, artifact.sourceRef, artifact.targetRef, {});
    const { properties, ...canvas } = extensionOf(theCase);
    // That of another tool's file is none of the platform. An export gives it back.
    const others = canvas.resourceId ? {} : onlySet({ othernamespace: targetNamespace });
    // The sort is stable, so edges without a depiction, which share the index after the last one,
    // stay in the order of reading.
    const pieces = [...this.#pieces].sort(([, one], [, other]) => one - other).map(([piece]) => piece);
    const own = { case_id: theCase.id ?? "", ...others, ...properties, ...readDescription(theCase) };
    return assembleCase({ ...canvas, properties: own }, pieces);
  }

  #readStage({ planItems = [] }: Element, parent: CaseNode): void {
    const { processes = [], decisions = [] } = this.#definitions;
    for (const item of planItems) {
      const definition = item.definitionRef;
      const kind = definition && stencilOf(definition, extensionOf(item));
      // The plan items of a stage can be drawn only once.
      if (!kind || (kind === "Stage" && this.taken.has(definition))) continue;
      // Later spreads win: what is read from the plan item replaces what its definition says. The
      // item's own control is used instead of the default one, not merged with it.
      const properties = {
        ...readDefinition(definition),
        ...readPeople(definition),
        ...readControl(item.itemControl ?? definition.defaultControl),
        ...readDescription(item),
      };
      const node = this.#addNode(item, kind, properties, parent);
      if (!node) continue;
      // Marked before the recursion below, so that a stage whose plan items lead back to it isn't
      // entered again. The stage of the plan model is marked when its node is made.
      this.taken.add(definition);
      // Spread first, so the reference only fills in what the node's properties don't have yet.
      node.properties = { ...readReference(definition, [...processes, ...decisions]), ...node.properties };
      this.#readCriteria(item, node);
      if (kind === "Stage") this.#readStage(definition, node);
    }
  }

  #readCriteria({ entryCriteria = [], exitCriteria = [] }: Element, host: CaseNode): void {
    for (const criterion of [...entryCriteria, ...exitCriteria]) {
      const condition = criterion.sentryRef?.ifPart?.condition?.body;
      const properties = { ...readDescription(criterion), ...onlySet({ condition }) };
      // A criterion shares the parent of its host rather than lying in it, so those of the plan
      // model have none. The type "cmmn:EntryCriterion" gives the kind "EntryCriterion".
      const node = this.#addNode(criterion, criterion.$type.replace("cmmn:", ""), properties, host.parent);
      if (node) node.host = host;
    }
  }

  #readOnPart(onPart: Element, criterion: Element): void {
    const { exitCriterionRef, sourceRef, standardEvent } = onPart;
    // An edge from an exit criterion already says which event it waits for, so the standard event
    // is kept only for other sources.
    const properties = exitCriterionRef ? {} : onlySet({ standardevent: standardEvent?.trim() });
    this.#addEdge(onPart, exitCriterionRef ?? sourceRef, criterion, properties);
  }

  #readStartTrigger(trigger: Element | undefined, timer: CaseNode): void {
    const source = trigger?.sourceRef && this.#nodes.get(trigger.sourceRef);
    if (!source) return;
    this.taken.add(trigger);
    const starttrigger = { id: source.id, name: textOf(source.properties, "name") };
    // Properties that the timer already has win over those of the trigger. A trigger without an
    // event counts as "complete".
    timer.properties = {
      starttrigger,
      standardevent: trigger.standardEvent?.trim() ?? "complete",
      ...timer.properties,
    };
  }

  /** An annotation belongs to the innermost container that it lies in. */
  #readAnnotation(artifact: Element): void {
    if (artifact.$type !== "cmmn:TextAnnotation") return;
    const node = this.#addNode(artifact, "TextAnnotation", onlySet({ text: artifact.text }), undefined);
    if (!node) return;
    // A stage enters the map before its contents, so among nested containers around the box the
    // last match is the innermost.
    node.parent = [...this.#nodes.values()].findLast(
      ({ kind, box }) => isContainer(kind) && holds(box, node.box),
    );
  }

  #addNode(element: Element, kind: string, standard: Properties, parent: CaseNode | undefined) {
    // An element that isn't drawn gives -1, hence no bounds and no node. If it is drawn twice, the
    // first depiction counts.
    const index = this.#depictions.findIndex(({ cmmnElementRef }) => cmmnElementRef === element);
    const bounds = this.#depictions[index]?.bounds;
    if (!bounds) return undefined;
    const { x, y, width, height } = bounds;
    const box = { x, y, width, height };
    const node: CaseNode = {
      ...this.#take(element, standard),
      kind,
      box,
      parent,
      exported: exportedPlace(element),
    };
    this.#nodes.set(element, node);
    this.#pieces.set(node, index);
    return node;
  }

  #addEdge(element: Element, from: Element | undefined, to: Element | undefined, standard: Properties): void {
    const [source, target] = [from, to].map((end) => end && this.#nodes.get(end));
    if (!source || !target) return;
    // Criteria can share a sentry, whose on-parts then have an edge to each.
    const index = this.#depictions.findIndex(
      ({ cmmnElementRef, targetCMMNElementRef = to }) =>
        cmmnElementRef === element && targetCMMNElementRef === to,
    );
    const line = (this.#depictions[index]?.waypoint ?? []).map(({ x, y }) => ({ x, y }));
    const ends = storedEnds(extensionOf(element).dockers) ?? endsOf(line, source, target);
    // Only the inner points are bends: a line of four points has two, and an edge that isn't drawn
    // has none.
    const edge = { ...this.#take(element, standard), source, target, ends, bends: line.slice(1, -1) };
    this.#pieces.set(edge, index < 0 ? this.#depictions.length : index);
  }

  #take(element: Element, standard: Properties): Pick<CaseNode, "id" | "properties" | "labels"> {
    const extension = extensionOf(element);
    let id = textOf(extension, "resourceId") || element.id || "shape";
    // An on-part of a shared sentry is read once for each drawn criterion, so its id can come
    // again: "s", then "s_", then "s__".
    while (this.#ids.has(id)) id += "_";
    this.#ids.add(id);
    this.taken.add(element);
    const { labels, properties } = extension;
    // What the standard members say wins over the stored properties, so a change that another tool
    // made there isn't undone by the extension.
    return { id, properties: { ...properties, ...standard }, ...(Array.isArray(labels) && { labels }) };
  }
}

type Extension = Properties & { properties: Properties };

function extensionOf({ extensionElements }: Element): Extension {
  const value = recordOf(extensionElements?.values?.find(({ $type }) => $type === extensionType)?.body);
  const record = isRecord(value) ? value : {};
  return { ...record, properties: isRecord(record.properties) ? record.properties : {} };
}

/** Several of our tasks are plain tasks in CMMN; the extension tells them apart. */
function stencilOf({ $type }: Element, { stencil }: Extension): string | undefined {
  // The stored stencil counts only if its type is that of the definition. Otherwise the first
  // stencil of the type is taken, so the order of `planItemTypes` matters.
  const named = isRecord(stencil) ? textOf(stencil, "id") : "";
  return planItemTypes.get(named) === $type
    ? named
    : [...planItemTypes].find(([, type]) => type === $type)?.[0];
}

function exportedPlace(element: Element): CaseNode["exported"] {
  const { bounds, dockers } = extensionOf(element);
  const pointOf = (value: unknown) => (isRecord(value) ? readPoint(value) : undefined);
  const { upperLeft, lowerRight } = isRecord(bounds) ? bounds : {};
  return {
    upperLeft: pointOf(upperLeft),
    lowerRight: pointOf(lowerRight),
    docker: Array.isArray(dockers) ? pointOf(dockers[0]) : undefined,
  };
}

function storedEnds(value: unknown): CaseEdge["ends"] {
  const [from, to] = Array.isArray(value) ? [value[0], value.at(-1)].map(readPoint) : [];
  return from && to && [from, to];
}

function endsOf(line: readonly Point[], source: CaseNode, target: CaseNode): CaseEdge["ends"] {
  // Each end is worked out from its outermost point and the next one inward. With only two points,
  // the second serves as `last` and the first as `beforeLast`; with fewer there are no ends.
  const [first, second, beforeLast, last] = [line[0], line[1], line.at(-2), line.at(-1)];
  if (!first || !second || !beforeLast || !last) return undefined;
  return [aimOf(source.box, first, second), aimOf(target.box, last, beforeLast)];
}
