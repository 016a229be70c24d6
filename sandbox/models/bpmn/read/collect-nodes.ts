import type { BpmnFile } from "../language/bpmn-file.ts";
import { isOwn } from "../language/process-slots.ts";
import type { NodePiece } from "../layout/piece.ts";
import { isEdge } from "../model/stencils.ts";
import { XmlElement } from "../xml/index.ts";
import type { Drawn } from "./drawing.ts";
import { joinLinkEvents } from "./link-events.ts";
import { mainProcess, type ShownProcess } from "./processes.ts";
import { stencilOf } from "./stencil-of.ts";

export class NodeCollector {
  readonly nodes: NodePiece[] = [];
  /** What can hold lines: processes, sub-processes and collaborations. */
  readonly scopes: XmlElement[] = [];
  /** Our own files have exactly the pools and lanes of the model. */
  readonly #isOwn: boolean;

  constructor(
    readonly file: BpmnFile,
    readonly drawings: ReadonlyMap<string, Drawn>,
  ) {
    const main = mainProcess(file);
    this.#isOwn = main !== undefined && isOwn(main);
  }

  addProcess({ pool, process }: ShownProcess): void {
    const holder = pool && this.#add(pool, "Pool", undefined);
    if (process) this.#addScope(process, holder);
  }

  /** Notes and groups that belong to no process. */
  addNotes(collaboration: XmlElement): void {
    this.scopes.push(collaboration);
    for (const name of ["textAnnotation", "group"]) {
      for (const element of collaboration.all(name)) this.addNode(element, undefined);
    }
  }

  addNode(element: XmlElement, parent: NodePiece | undefined): void {
    const stencil = stencilOf(element, this.file)?.stencil;
    if (!stencil || isEdge(stencil) || !this.#isShown(element)) return;
    const node = this.#add(element, stencil, parent);
    if (/SubProcess$/.test(stencil)) this.#addScope(element, node);
  }

  #addScope(scope: XmlElement, holder: NodePiece | undefined): void {
    this.scopes.push(scope);
    joinLinkEvents(scope, this.file);
    const byStep = new Map<XmlElement | undefined, NodePiece>();
    let first = holder;
    // Sub-processes have no lanes in models.
    if (holder?.kind === "Pool" || this.#isOwn) {
      const sets = scope.all("laneSet").filter((set) => set.child("lane"));
      if (sets.length > 0 || this.#isOwn) this.#addLanes(sets, holder, byStep);
      else first = this.#addOnlyLane(scope, holder);
    }
    const data = scope.child("ioSpecification")?.children ?? [];
    for (const element of [...scope.children, ...data]) this.addNode(element, byStep.get(element) ?? first);
  }

  #addLanes(
    sets: readonly XmlElement[],
    holder: NodePiece | undefined,
    byStep: Map<XmlElement | undefined, NodePiece>,
  ): void {
    for (const element of sets.flatMap((set) => set.all("lane"))) {
      const lane = this.#add(element, "Lane", holder);
      for (const { text } of element.all("flowNodeRef")) byStep.set(this.file.find(text), lane);
      // An outer lane also lists the nodes of its inner lanes.
      this.#addLanes(element.all("childLaneSet"), lane, byStep);
    }
  }

  /** A pool without lanes gets one, because models allow nodes only in lanes. */
  #addOnlyLane(scope: XmlElement, pool: NodePiece | undefined): NodePiece {
    const id = this.file.claimId(`${scope.id}_lane`);
    return this.#add(this.file.register(new XmlElement("lane", { id })), "Lane", pool);
  }

  #add(element: XmlElement, kind: string, parent: NodePiece | undefined): NodePiece {
    const node: NodePiece = { isNode: true, element, kind, parent, order: this.nodes.length };
    this.file.ensureId(element);
    this.nodes.push(node);
    return node;
  }

  /** Diagrams show references to data. The data itself counts if a file draws that. */
  #isShown({ name, id = "" }: XmlElement): boolean {
    return !/^data(Object|Input|Output|Store)$/.test(name) || this.drawings.has(id);
  }
}
