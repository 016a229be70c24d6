import { createContext, use } from "react";
import { createStore, type StoreApi, useStore } from "zustand";
import { dispatchChangeEvent } from "#modelers/kit";
import { DefaultDrdModel } from "./default-drd-model.ts";
import type { DrdChange, DrdHost } from "./host.ts";
import {
  type Box,
  constructedModel,
  type Drd,
  type DrdEdge,
  type DrdJson,
  type DrdNode,
  getNodeById,
  isDecision,
  type ModelerProperties,
  type Point,
  sections,
} from "./model/drd-json.ts";
import * as edits from "./model/edits.ts";
import { type Corner, resizeSections } from "./model/resize.ts";

export interface EditorState extends Drd {
  readonly modelerProperties: ModelerProperties;
  /** Counts the imports. Views that start over with each model use it as their key. */
  readonly generation: number;
  /** Set by a resize and cleared by the next node click or drop. While it is set, each step of a drag is reported. */
  readonly isNodeChanged?: boolean;
  readonly isDragging?: boolean;
  /** The edge that was clicked after the last node was selected. */
  readonly clickedEdgeId?: string | undefined;
  /** The decision that the panel showed when the pointer was last pressed. A click on an edge leaves it there. */
  readonly panelDecisionId?: string | undefined;
  /** The decision whose label editor is open. */
  readonly editedId?: string | undefined;
  /** The node that a palette item is dragged over. */
  readonly dropTargetId?: string | undefined;
  /** A requirement that is being drawn from the selected decision. */
  readonly connection?: { readonly by: "pointer" | "keyboard"; readonly targetId?: string } | undefined;
  /** A new object asks the node's view to take the focus. */
  readonly focusRequest?: { readonly id: string } | undefined;
  /** The sections on which a resize has started. */
  readonly resizedIds: readonly string[];
}

type ViewState = Omit<EditorState, keyof Drd | "modelerProperties" | "generation">;

export interface DecisionProperties {
  readonly name?: string;
  readonly decisiondecisiontablereference?: string;
}

/** The decision that the inline actions work on. */
export const selectedNode = ({ nodes }: EditorState): DrdNode | undefined =>
  nodes.find(edits.isSelectedDecision);

/** The decision that the panel works on. */
export function panelDecision(state: EditorState): DrdNode | undefined {
  const isEdgeClicked = state.edges.some(({ id, selected }) => selected && id === state.clickedEdgeId);
  const kept = isEdgeClicked ? state.nodes.find(({ id }) => id === state.panelDecisionId) : undefined;
  return selectedNode(state) ?? kept;
}

/** What the Delete key acts on, together with the other selected elements of its kind. */
export const selectedElement = (state: EditorState): DrdNode | DrdEdge | undefined =>
  state.edges.find(({ id, selected }) => selected && id === state.clickedEdgeId) ??
  selectedNode(state) ??
  state.edges.find(({ selected }) => selected);

export const isEdge = (element: DrdNode | DrdEdge): element is DrdEdge => "source" in element;

/** The state of one mounted canvas. It carries out each edit, writes the model back to the host and reports it. */
export class DrdEditor {
  readonly host: DrdHost;
  readonly store: StoreApi<EditorState>;

  constructor(host: DrdHost) {
    this.host = host;
    const model = host.drdModel || DefaultDrdModel.getdefaultModel();
    const { nodes, edges = [] } = { ...DefaultDrdModel.getdefaultModel().drd, ...model.drd };
    const modelerProperties = propertiesOf(model);
    this.store = createStore(() => ({ nodes, edges, modelerProperties, generation: 0, resizedIds: [] }));
    this.#writeBack({});
  }

  get state(): EditorState {
    return this.store.getState();
  }

  /** The host's model with the canvas's lists. If the host has cleared it, the rest comes from the default model. */
  get model(): DrdJson {
    const { nodes, edges, modelerProperties } = this.state;
    const model = this.host.drdModel || { ...DefaultDrdModel.getdefaultModel(), ...modelerProperties };
    return { ...model, drd: { nodes, edges } };
  }

  /** Changes what isn't part of the model. */
  setView(view: Partial<ViewState>): void {
    this.store.setState(view);
  }

  importModel(model: DrdJson): void {
    this.host.drdModel = model;
    this.#changeNodes(constructedModel(model), {
      edges: model.drd.edges,
      modelerProperties: propertiesOf(model),
      generation: this.state.generation + 1,
      focusRequest: undefined,
    });
  }

  setModelProperty(
    key: keyof ModelerProperties,
    value: string,
    change: "modeler properties" | "namespace",
  ): void {
    this.host.drdModel = { ...this.model, [key]: value };
    this.#writeBack(
      { modelerProperties: { ...this.state.modelerProperties, [key]: value } },
      { change, value },
    );
  }

  selectNodes(selection: ReadonlyMap<string, boolean>): void {
    if ([...selection.values()].includes(true)) this.setView({ clickedEdgeId: undefined });
    this.#writeBack({ nodes: withSelection(this.state.nodes, selection) });
  }

  selectEdges(selection: ReadonlyMap<string, boolean>): void {
    this.#writeBack({ edges: withSelection(this.state.edges, selection) });
  }

  /** Tells whether anything was selected. */
  deselect(): boolean {
    const { nodes, edges } = this.state;
    const selected = [...nodes, ...edges].filter((element) => element.selected);
    const selection = new Map(selected.map(({ id }) => [id, false]));
    if (selected.length > 0)
      this.#writeBack({ nodes: withSelection(nodes, selection), edges: withSelection(edges, selection) });
    return selected.length > 0;
  }

  dropDecision(position: Point, droppedOn: string): void {
    const { nodes, edges } = edits.addDecision(this.state, position, droppedOn);
    const focusRequest = { id: nodes.at(-1)?.id ?? "" };
    this.#changeNodes(nodes, { edges, isNodeChanged: false, focusRequest });
  }

  /** Adds a decision to the selected section, or that of the selected decision, or else the output section. */
  addDecision(): void {
    const { nodes } = this.state;
    const { id } = sections.encapsulated;
    const isBelow = nodes.some((node) => node.selected && (node.id === id || node.parent === id));
    const section = getNodeById(isBelow ? id : sections.output.id, nodes);
    if (section) this.dropDecision(edits.freePosition(nodes, section), section.id);
  }

  /** One step of a move, which `endMove` accepts or undoes. Sections don't move. */
  moveDecisions(positions: ReadonlyMap<string, Point>, isDragging: boolean): void {
    const nodes = this.state.nodes.map((node) => {
      const position = positions.get(node.id);
      return position && isDecision(node) ? edits.moveDecision(node, position) : node;
    });
    if (isDragging && this.state.isNodeChanged) this.#changeNodes(nodes, { isDragging });
    else this.#writeBack({ nodes, isDragging });
  }

  endMove(ids: readonly string[]): void {
    const { nodes } = this.state;
    const moved = nodes.filter((node) => ids.includes(node.id) && edits.hasMoved(node));
    const settled = moved.map((node) => edits.settleDecision(node, nodes));
    if (settled.length > 0) this.#changeNodes(edits.raise(nodes, settled));
  }

  onResizeStart(sectionId: string): void {
    this.setView({ resizedIds: [...new Set(this.state.resizedIds).add(sectionId)] });
  }

  /** Runs at every step of a resize. */
  onResizeEnd(corner: Corner, originalDimensions: Box, proposal: Box): void {
    const nodes = resizeSections(this.state.nodes, corner, originalDimensions, proposal);
    if (nodes) this.#changeNodes(nodes, { isNodeChanged: true });
  }

  /** Marks a decision as the target of the requirement that is being drawn. Other nodes leave the mark where it is. */
  aimConnection(targetId: string): void {
    const { connection } = this.state;
    const isTarget = isDecision({ id: targetId }) && targetId !== selectedNode(this.state)?.id;
    if (connection && isTarget && connection.targetId !== targetId) {
      this.setView({ connection: { ...connection, targetId } });
    }
  }

  /** Ends the drawing of a requirement, and adds it if the target may be joined. */
  endConnection(targetId?: string): void {
    this.setView({ connection: undefined });
    const source = selectedNode(this.state);
    const target = getNodeById(targetId, this.state.nodes);
    const drd = source && target && edits.connect(this.state, source, target);
    if (drd) this.#writeBack(drd, { change: "edges", value: drd.edges });
  }

  updateSelectedNodeProps({ name, decisiondecisiontablereference: resourceId }: DecisionProperties): void {
    const node = panelDecision(this.state);
    if (!node || (name === undefined && resourceId === undefined)) return;
    const changed: DrdNode = {
      ...node,
      ...(name !== undefined && { data: { ...node.data, label: name }, displayName: name }),
      ...(resourceId !== undefined && { resourceId }),
      isNewNode: false,
    };
    this.#changeNodes(edits.replaceNode(this.state.nodes, changed));
  }

  openEditLabel(id: string): void {
    if (isDecision({ id })) this.setView({ editedId: id });
  }

  /** Closes the label editor. */
  commitLabel(id: string, label: string): void {
    this.setView({ editedId: undefined });
    const node = getNodeById(id, this.state.nodes);
    if (!node || label === (node.data.label ?? "")) return;
    const changed = { ...node, data: { label, id }, displayName: label, isNewNode: false };
    const nodes = edits.raise(this.state.nodes, [changed]);
    this.#writeBack({ nodes }, { change: "node label update", value: label });
  }

  deleteDecisions(): void {
    const { nodes, edges } = edits.deleteSelectedDecisions(this.state);
    this.#changeNodes(nodes, { edges, ...this.#afterDeletion() });
  }

  deleteEdges(): void {
    const drd = edits.deleteSelectedEdges(this.state);
    this.#writeBack({ ...drd, ...this.#afterDeletion() }, { change: "edges", value: drd.edges });
  }

  /** The Delete key, which reports the deleted element instead of the remaining ones. */
  deleteSelection(): void {
    const value = selectedElement(this.state);
    if (!value) return;
    const remove = isEdge(value) ? edits.deleteSelectedEdges : edits.deleteSelectedDecisions;
    this.#writeBack({ ...remove(this.state), ...this.#afterDeletion() }, { change: "elements", value });
  }

  /** The focus passes from a decision to its section, and from an edge to its source. */
  #afterDeletion(): Partial<ViewState> {
    const deleted = selectedElement(this.state);
    const id = deleted && (isEdge(deleted) ? deleted.source : deleted.parent);
    return { connection: undefined, focusRequest: { id: id ?? sections.output.id } };
  }

  #changeNodes(nodes: readonly DrdNode[], rest?: Partial<EditorState>): void {
    this.#writeBack({ ...rest, nodes }, { change: "nodes", value: nodes });
  }

  /** Every change of the model passes through here. */
  #writeBack(update: Partial<EditorState>, report?: DrdChange): void {
    this.store.setState(update);
    this.host.drdModel = this.model;
    if (report) dispatchChangeEvent(this.host, report);
  }
}

export const EditorContext = createContext<DrdEditor | undefined>(undefined);

export function useEditor(): DrdEditor {
  const editor = use(EditorContext);
  if (!editor) throw new Error("The view is outside a modeler.");
  return editor;
}

export const useEditorState = <Value>(select: (state: EditorState) => Value): Value =>
  useStore(useEditor().store, select);

const propertiesOf = ({ name, namespace, key, description }: DrdJson): ModelerProperties => ({
  name,
  namespace,
  key,
  description,
});

const withSelection = <Record extends DrdNode | DrdEdge>(
  records: readonly Record[],
  selection: ReadonlyMap<string, boolean>,
): Record[] =>
  records.map((record) =>
    selection.has(record.id) ? { ...record, selected: selection.get(record.id) } : record,
  );
