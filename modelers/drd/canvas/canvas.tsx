/*
 * Connects the React Flow diagram to the editor, which owns the state. State flows down as
 * converted nodes and edges, and the library's changes and the browser's drag, key and pointer
 * events flow back as calls on the editor. Drops serve two gestures, a new decision from the
 * palette and a connection dragged by pointer. Node ids are read from the DOM, since drag and key
 * events carry none.
 */
import {
  type EdgeChange,
  type NodeChange,
  ReactFlow,
  type ReactFlowProps,
  useReactFlow,
} from "@xyflow/react";
import { type DragEvent, type KeyboardEvent, useEffect, useMemo, useState } from "react";
import { characterOf } from "#base/keys";
import { type DrdEditor, panelDecision, useEditor, useEditorState } from "../editor.ts";
import { decisionSize, type Point } from "../model/drd-json.ts";
import { paletteDragType } from "../palette.tsx";
import { CustomConnectionLine, FloatingEdge } from "./edge-views.tsx";
import { createNodeConverter, type FlowNode, toFlowEdge } from "./flow-records.ts";
import { InlineActions } from "./inline-actions.tsx";
import { handleDeleteKey, handleNodeKey } from "./keyboard.ts";
import { CustomNode, ParentCustomNode } from "./node-views.tsx";

/**
 * Kept outside the component so that nodeTypes and edgeTypes stay the same objects, as React Flow
 * expects. Its own delete key is off because handleDeleteKey does that work.
 */
const settings: ReactFlowProps<FlowNode> = {
  nodeTypes: { custom: CustomNode, parent: ParentCustomNode },
  edgeTypes: { floating: FloatingEdge },
  connectionLineComponent: CustomConnectionLine,
  defaultViewport: { x: 50, y: 40, zoom: 2 },
  minZoom: 1,
  maxZoom: 2,
  zoomOnScroll: false,
  panOnScroll: true,
  deleteKeyCode: null,
  defaultMarkerColor: null,
  zIndexMode: "manual",
  proOptions: { hideAttribution: true },
};

/** The diagram, with the gestures that edit it. */
export function Canvas({ onInlineDelete }: { onInlineDelete(): void }) {
  const editor = useEditor();
  const state = useEditorState((all) => all);
  const { screenToFlowPosition } = useReactFlow();
  // React calls createNodeConverter when the canvas mounts and keeps the function it returns, so
  // later renders use the same converter.
  const [toFlowNodes] = useState(createNodeConverter);
  const edges = useMemo(() => state.edges.map(toFlowEdge), [state.edges]);
  // With new callbacks, the library would draw every node again.
  const callbacks = useMemo(() => flowCallbacks(editor), [editor]);
  // Listens on the document, so the key also arrives when the focus is outside the diagram.
  useEffect(() => {
    const listener = (event: globalThis.KeyboardEvent) => handleDeleteKey(editor, event);
    document.addEventListener("keydown", listener);
    return () => document.removeEventListener("keydown", listener);
  }, [editor]);

  const onDragOver = (event: DragEvent) => {
    // Without this the browser would refuse the drop.
    event.preventDefault();
    event.dataTransfer.dropEffect = "move";
    const id = nodeIdAt(event);
    if (state.connection && id) editor.aimConnection(id);
    // During dragover the browser reveals the types of the data but not its content, so getData
    // has to wait for the drop.
    const isFromPalette = event.dataTransfer.types.includes(paletteDragType);
    // Dragover fires repeatedly even at rest, so the view is set just when the target changes.
    // Leaving a node for empty canvas gives undefined and clears the mark.
    if (isFromPalette && id !== state.dropTargetId) editor.setView({ dropTargetId: id });
  };
  const onDrop = (event: DragEvent) => {
    event.preventDefault();
    const id = nodeIdAt(event);
    editor.setView({ dropTargetId: undefined, connection: undefined });
    if (state.connection?.by === "pointer") {
      event.stopPropagation();
      editor.endConnection(id);
    } else if (id && event.dataTransfer.getData(paletteDragType)) {
      // At the initial zoom of 2, this centers the decision under the pointer.
      const corner = { x: event.clientX - decisionSize.width, y: event.clientY - decisionSize.height };
      editor.dropDecision(screenToFlowPosition(corner), id);
    }
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // Leaves shortcuts with Ctrl or Cmd to the browser and the host.
    if (event.ctrlKey || event.metaKey) return;
    const { target } = event;
    const key = event.key.length === 1 ? characterOf(event) : event.key;
    const id = nodeIdOf(target);
    // There are three outcomes. A key that handleNodeKey takes ends here, and so does Escape on a
    // node or an edge, whether or not something was deselected. Any other key returns before
    // stopPropagation and goes on to the library and to the document listener.
    if (id && handleNodeKey(editor, id, key)) event.preventDefault();
    else if (key !== "Escape" || !isDiagramElement(target)) return;
    // The library would take the focus from a selected element, and select any other.
    else if (editor.deselect()) event.preventDefault();
    event.stopPropagation();
  };

  return (
    <>
      <ReactFlow
        {...settings}
        {...callbacks}
        nodes={toFlowNodes(state)}
        edges={edges}
        aria-label="Decision requirements diagram"
        onDragOver={onDragOver}
        onDragLeave={() => state.dropTargetId && editor.setView({ dropTargetId: undefined })}
        onDrop={onDrop}
        onKeyDownCapture={onKeyDown}
        onPointerDownCapture={() => {
          if (state.connection) editor.endConnection();
          // Runs in the capture phase, before the library reacts to the press, so the id comes
          // from the state before any new selection.
          editor.setView({ panelDecisionId: panelDecision(state)?.id });
        }}
        onFocus={({ target }) => {
          const id = nodeIdOf(target);
          // Moving the focus with Tab thus aims a connection that was started from the keyboard.
          if (id) editor.aimConnection(id);
        }}
      />
      <InlineActions onDelete={onInlineDelete} />
      <p className="drd-hint" role="status">
        {state.connection?.by === "keyboard" &&
          "Tab to the decision that requires this one and press Enter. Escape cancels."}
      </p>
    </>
  );
}

const flowCallbacks = (editor: DrdEditor): ReactFlowProps<FlowNode> => ({
  onNodesChange: (changeset) => {
    const changes = [...changeset];
    const selection = selectionOf(changes);
    if (selection.size > 0) editor.selectNodes(selection);
    const positions = new Map<string, Point>();
    // The changes of one drag step come together, so two selected decisions make one call of
    // moveDecisions with two positions. The last step reports dragging as false; it is moved first
    // and then ended, so that endMove follows the final position.
    let isDragging = false;
    for (const change of changes) {
      // A resize reports positions too, without `dragging`.
      if (change.type !== "position" || !change.position || change.dragging === undefined) continue;
      positions.set(change.id, change.position);
      isDragging = change.dragging;
    }
    if (positions.size === 0) return;
    editor.moveDecisions(positions, isDragging);
    if (!isDragging) editor.endMove([...positions.keys()]);
  },
  onEdgesChange: (changeset) => {
    const selection = selectionOf([...changeset]);
    if (selection.size > 0) editor.selectEdges(selection);
  },
  onNodeClick: () => editor.setView({ isNodeChanged: false }),
  onNodeDoubleClick: (_event, { id }) => editor.openEditLabel(id),
  onEdgeClick: (_event, { id }) => editor.setView({ clickedEdgeId: id }),
});

/**
 * Keeps deselections too: selecting b in place of a gives a → false and b → true. An empty map
 * means that the changes don't concern the selection.
 */
const selectionOf = (changes: readonly (NodeChange<FlowNode> | EdgeChange)[]) =>
  new Map(
    changes.flatMap((change) => (change.type === "select" ? [[change.id, change.selected] as const] : [])),
  );

/**
 * Matches the node element itself and not its descendants, so a key typed in a field inside a node
 * gives no id.
 */
const nodeIdOf = (target: EventTarget): string | undefined =>
  target instanceof HTMLElement && target.matches(".react-flow__node") ? target.dataset.id : undefined;

const isDiagramElement = (target: EventTarget): boolean =>
  target instanceof Element && target.matches(".react-flow__node, .react-flow__edge");

/** The topmost node under the pointer, also where an edge covers it. */
function nodeIdAt({ currentTarget, clientX, clientY }: DragEvent): string | undefined {
  // Asked from the shadow root, because the document's own elementsFromPoint doesn't look inside
  // the host. The list runs from the top down, and edges are SVG elements, which nodeIdOf skips.
  const root = currentTarget.getRootNode() as ShadowRoot;
  return root.elementsFromPoint(clientX, clientY).map(nodeIdOf).find(Boolean);
}
