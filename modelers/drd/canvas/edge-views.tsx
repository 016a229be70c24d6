import { type ConnectionLineComponentProps, type EdgeProps, useInternalNode } from "@xyflow/react";
import type { Box } from "../model/drd-json.ts";
import { getEdgeParams } from "../model/edge-geometry.ts";

/** An information requirement: a straight arrow between the borders of its decisions, wherever they are. */
export function FloatingEdge({ id, source, target, markerEnd, style }: EdgeProps) {
  const [from, to] = [useNodeBox(source), useNodeBox(target)];
  if (!from || !to) return null;
  const { sx, sy, tx, ty } = getEdgeParams(from, to);
  const line = `M ${sx},${sy} L ${tx},${ty}`;
  return (
    <>
      <path className="edge-hit-area" d={line} />
      <path id={id} className="react-flow__edge-path" d={line} markerEnd={markerEnd} style={style} />
      <circle className="edge-end" cx={sx} cy={sy} r={1.75} />
      <circle className="edge-end" cx={tx} cy={ty} r={1.75} />
    </>
  );
}

/** The line that the library draws while a connection is dragged from a handle. */
export const CustomConnectionLine = (line: ConnectionLineComponentProps) => (
  <g>
    <path
      d={`M ${line.fromX},${line.fromY} L ${line.toX},${line.toY}`}
      fill="none"
      style={line.connectionLineStyle}
    />
    <circle cx={line.toX} cy={line.toY} r={3} fill="black" stroke="black" strokeWidth={1.5} />
  </g>
);

function useNodeBox(id: string): Box | undefined {
  const node = useInternalNode(id);
  return node && { ...node.position, width: node.width ?? 0, height: node.height ?? 0 };
}
