import { useViewport } from "@xyflow/react";
import type { CSSProperties } from "react";
import { isEdge, selectedElement, useEditor, useEditorState } from "../editor.ts";
import { boxOf, type DrdEdge, type DrdNode, getNodeById, type Point } from "../model/drd-json.ts";
import { getEdgeParams } from "../model/edge-geometry.ts";
import { dragByTouch } from "../touch-drag.ts";

interface Props {
  /** Called after the bar's delete icon has deleted decisions. */
  onDelete(): void;
}

/** Screen pixels between an element and its actions. */
const gap = 12;

/** The actions of the selected decision or edge. They follow it, and keep their size at every zoom. */
export function InlineActions({ onDelete }: Props) {
  const element = useEditorState((state) => (state.isDragging ? undefined : selectedElement(state)));
  if (!element) return null;
  return isEdge(element) ? (
    <EdgeActions edge={element} />
  ) : (
    <DecisionActions node={element} onDelete={onDelete} />
  );
}

function DecisionActions({ node, onDelete }: Props & { readonly node: DrdNode }) {
  const editor = useEditor();
  const style = usePlacement({ x: node.position.x + node.width, y: node.position.y });
  return (
    <div className="decision-inline-actions" style={style}>
      {/* Out of the tab order, since both actions have a key on the decision itself. */}
      <i
        role="img"
        className="qv-icons qv-icon-sequenceflow inline_actions"
        aria-label="Connect"
        data-tooltip={"Drag to the decision that requires this one\nC"}
        draggable
        onPointerDown={dragByTouch}
        onDragStart={(event) => {
          event.stopPropagation();
          event.dataTransfer.effectAllowed = "move";
          editor.setView({ connection: { by: "pointer" } });
        }}
        onDragEnd={() => editor.endConnection()}
      />
      <DeleteAction
        className="inline_actions"
        onClick={() => {
          editor.deleteDecisions();
          onDelete();
        }}
      />
    </div>
  );
}

function EdgeActions({ edge }: { readonly edge: DrdEdge }) {
  const editor = useEditor();
  const nodes = useEditorState((state) => state.nodes);
  const [source, target] = [getNodeById(edge.source, nodes), getNodeById(edge.target, nodes)];
  const {
    sx = 0,
    sy = 0,
    tx = 0,
    ty = 0,
  } = source && target ? getEdgeParams(boxOf(source), boxOf(target)) : {};
  const style = usePlacement({ x: (sx + tx) / 2, y: (sy + ty) / 2 });
  return (
    <DeleteAction className="edge-actions delete_icon" style={style} onClick={() => editor.deleteEdges()} />
  );
}

const DeleteAction = ({
  className,
  ...props
}: {
  className: string;
  style?: CSSProperties;
  onClick(): void;
}) => (
  <button
    type="button"
    className={`qv-icons qv-icon-action_delete ${className}`}
    aria-label="Delete"
    data-tooltip={"Delete\nDel"}
    tabIndex={-1}
    {...props}
  />
);

/** Places a box below and to the right of a point of the canvas. */
function usePlacement(point: Point) {
  const { x, y, zoom } = useViewport();
  return { left: point.x * zoom + x + gap, top: point.y * zoom + y + gap };
}
