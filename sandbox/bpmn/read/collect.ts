/*
 * Turns a parsed file into pieces, keyed by the element they come from: nodes with the node that
 * holds them, edges with the pieces at their ends. Nodes come first, because edges are looked for
 * in the scopes gathered on the way and their ends are looked up among the finished pieces. What
 * can't be imported is listed as an obstacle, and the walk goes on. Positions aren't filled in
 * here: aims stay at 0, 0.
 */
import type { BpmnFile } from "../language/bpmn-file.ts";
import { isEdge, isFlowNode } from "../language/stencils.ts";
import type { Point } from "../model/geometry.ts";
import { XmlElement } from "../xml/index.ts";
import type { Drawn } from "./drawing.ts";
import type { EdgePiece, End, NodePiece, Piece } from "./piece.ts";
import { calledProcess, isOwn, mainProcess, type ShownProcess, shownProcesses } from "./processes.ts";
import { stencilOf } from "./stencil-of.ts";

/** An element that can't come into the model. */
export interface Obstacle {
  readonly element: XmlElement;
  readonly reason: string;
}

export interface Collection {
  readonly pieces: Map<XmlElement, Piece>;
  readonly obstacles: Obstacle[];
}

/** Finds everything in a file that the model shows, and what belongs in what. */
export function collect(file: BpmnFile, drawings: Map<string, Drawn>): Collection {
  const collector = new Collector(file, drawings);
  for (const shown of shownProcesses(file, drawings)) collector.addProcess(shown);
  for (const collaboration of file.roots("collaboration")) collector.addArtifacts(collaboration);
  for (const store of file.roots("dataStore"))
    if (drawings.has(store.id ?? "")) collector.addNode(store, undefined);
  collector.addEdges();
  return collector;
}

class Collector implements Collection {
  readonly pieces = new Map<XmlElement, Piece>();
  readonly obstacles: Obstacle[] = [];
  /**
   * The elements in which addEdges looks for flows: collaborations, processes and sub-processes. A
   * scope left out here would keep its nodes but lose its flows.
   */
  readonly #scopes: XmlElement[] = [];
  /** What stands in the diagram for data. */
  readonly #references = new Map<XmlElement | undefined, NodePiece>();
  /**
   * Decided once for the whole file. If true, lanes are read outside pools too, and a pool without
   * lanes isn't given one.
   */
  readonly #isOwn: boolean;

  constructor(
    readonly file: BpmnFile,
    readonly drawings: Map<string, Drawn>,
  ) {
    const main = mainProcess(file);
    this.#isOwn = main !== undefined && isOwn(main);
  }

  addProcess({ pool, process }: ShownProcess): void {
    const holder = pool && this.#add(pool, "Pool", undefined);
    if (process) this.#addScope(process, holder);
  }

  addArtifacts(collaboration: XmlElement): void {
    this.#scopes.push(collaboration);
    for (const name of ["textAnnotation", "group"]) {
      for (const element of collaboration.all(name)) this.addNode(element, undefined);
    }
  }

  /**
   * An obstacle's children aren't visited, and elements without a stencil or with that of an edge
   * are passed over. Sub-processes lead back here through #addScope, so nesting goes as deep as
   * the file.
   */
  addNode(element: XmlElement, parent: NodePiece | undefined): void {
    const stencil = stencilOf(element, this.file);
    if (typeof stencil === "object") this.obstacles.push({ element, ...stencil });
    else if (stencil && !isEdge(stencil) && this.#isShown(element)) {
      const called = stencil === "CallActivity" ? this.#shownInside(element) : undefined;
      // An expanded call shows steps, which only a sub-process can hold.
      const piece = this.#add(element, called ? "SubProcess" : stencil, parent);
      // Tests the stencil, not the kind of the piece: an expanded call has the kind SubProcess,
      // but its steps are in the called process and not among its own children. EventSubProcess
      // matches too.
      if (/SubProcess$/.test(stencil)) this.#addScope(element, piece);
      if (called) this.#addScope(called, piece);
    }
  }

  addEdges(): void {
    for (const scope of this.#scopes) {
      for (const name of ["sequenceFlow", "messageFlow", "association"]) {
        for (const element of scope.all(name)) {
          this.#addEdge(element, element.get("sourceRef"), element.get("targetRef"));
        }
      }
    }
    // The copy is needed because each association adds an edge to pieces, and a Map also visits
    // entries added during its loop.
    for (const piece of [...this.pieces.values()]) this.#addDataAssociations(piece.element);
    this.#connectEdges();
  }

  #addScope(scope: XmlElement, holder: NodePiece | undefined): void {
    this.#scopes.push(scope);
    const lanes = new Map<string, NodePiece>();
    // Sub-processes have no lanes in models.
    if (holder?.kind === "Pool" || this.#isOwn) this.#addLanes(scope.all("laneSet"), holder, lanes);
    const first =
      lanes.size === 0 && holder?.kind === "Pool" && !this.#isOwn ? this.#onlyLane(holder) : undefined;
    // A step goes into the lane that names it, else into the made lane, else to the holder. In a
    // pool with lanes, a step that none of them names stays in the pool itself.
    for (const element of scope.children) {
      this.addNode(element, lanes.get(element.id ?? "") ?? first ?? holder);
    }
    for (const data of scope.child("ioSpecification")?.children ?? []) this.addNode(data, first ?? holder);
  }

  /**
   * Inner lanes are entered after the outer one, so they win: a step named by lane A and its inner
   * lane A1 ends up in A1.
   */
  #addLanes(sets: readonly XmlElement[], holder: NodePiece | undefined, lanes: Map<string, NodePiece>): void {
    for (const element of sets.flatMap((set) => set.all("lane"))) {
      const lane = this.#add(element, "Lane", holder);
      for (const { text } of element.all("flowNodeRef")) {
        const step = this.file.find(text);
        if (step?.id) lanes.set(step.id, lane);
      }
      // What stands in an inner lane is named by the outer one too.
      this.#addLanes(element.all("childLaneSet"), lane, lanes);
    }
  }

  /** Steps stand in lanes, also in a pool that isn't divided. */
  #onlyLane(pool: NodePiece): NodePiece {
    const id = this.file.claimId(`${pool.element.id}_lane`);
    return this.#add(this.file.register(new XmlElement("lane", { id })), "Lane", pool);
  }

  #add(element: XmlElement, kind: string, parent: NodePiece | undefined): NodePiece {
    this.#nameIt(element);
    const piece: NodePiece = { isNode: true, element, kind, parent, order: this.pieces.size };
    this.pieces.set(element, piece);
    // An association may name the data itself. With several references to it, the first one stands
    // for it; the others are pieces all the same.
    const data = this.file.find(element.get("dataObjectRef") ?? element.get("dataStoreRef"));
    if (data && !this.#references.has(data)) this.#references.set(data, piece);
    return piece;
  }

  /** Data counts as far as it is drawn itself; the references to it are what diagrams show. */
  #isShown({ name, id = "" }: XmlElement): boolean {
    // dataObjectReference doesn't match, as the pattern ends after Object, so references count
    // without a look at the drawings.
    return /^data(Object|Input|Output|Store)$/.test(name) ? this.drawings.has(id) : true;
  }

  #shownInside(call: XmlElement): XmlElement | undefined {
    const process = this.file.find(calledProcess(call));
    const drawn = this.drawings.get(call.id ?? "");
    // An undrawn call and an undrawn step have equal planes, both undefined, so isExpanded has to
    // be asked before this.
    const isInside = ({ id = "" }: XmlElement) => this.drawings.get(id)?.plane === drawn?.plane;
    return process?.name === "process" && drawn?.isExpanded && process.children.some(isInside)
      ? process
      : undefined;
  }

  /** The data side of an association is a reference, or what the reference means. */
  #addDataAssociations(step: XmlElement): void {
    const owner = (element: XmlElement | undefined) =>
      this.#pieceOf(element) ?? this.#references.get(element);
    for (const element of step.children) {
      const isInput = element.name === "dataInputAssociation";
      if (!isInput && element.name !== "dataOutputAssociation") continue;
      const data = element.all(isInput ? "sourceRef" : "targetRef").map(({ text }) => this.file.find(text));
      const shown = data.map(owner).find((piece) => piece !== undefined);
      // Of several sources the first that has a piece is taken. If none has, no edge is made.
      if (!shown) continue;
      this.#addEdge(
        element,
        ...(isInput ? ([shown.element.id, step.id] as const) : ([step.id, shown.element.id] as const)),
      );
    }
  }

  readonly #ends = new Map<EdgePiece, [string | undefined, string | undefined]>();

  #addEdge(element: XmlElement, source: string | undefined, target: string | undefined): void {
    const kind = stencilOf(element, this.file);
    if (typeof kind !== "string") return;
    this.#nameIt(element);
    const nowhere: End = { aim: { x: 0, y: 0 } };
    const piece: EdgePiece = {
      isNode: false,
      element,
      kind,
      source: nowhere,
      target: nowhere,
      bends: [],
      isDrawn: false,
      order: this.pieces.size,
    };
    this.pieces.set(element, piece);
    this.#ends.set(piece, [source, target]);
  }

  /** Only now, since an association may lead to an edge further on. */
  #connectEdges(): void {
    // The ends share this one point, so changing it in place would move them all. An end that
    // leads to no piece keeps just the aim, and the edge stays.
    const aim: Point = { x: 0, y: 0 };
    for (const [edge, [source, target]] of this.#ends) {
      const [from, to] = [this.#pieceOf(this.file.find(source)), this.#pieceOf(this.file.find(target))];
      edge.source = from ? { piece: from, aim } : { aim };
      edge.target = to ? { piece: to, aim } : { aim };
    }
    // What is attached to a step, such as a boundary event, takes the parent of its host, whatever
    // lane named it before. Hosts that aren't flow nodes are ignored.
    for (const piece of this.pieces.values()) {
      const host = this.#pieceOf(this.file.find(piece.element.get("attachedToRef")));
      if (!piece.isNode || !host?.isNode || !isFlowNode(host.kind)) continue;
      piece.host = host;
      piece.parent = host.parent;
    }
  }

  /** Ids are optional in BPMN, but not in models. */
  #nameIt(element: XmlElement): void {
    if (!element.id) element.set("id", this.file.claimId(element.name));
  }

  #pieceOf(element: XmlElement | undefined): Piece | undefined {
    return element && this.pieces.get(element);
  }
}
